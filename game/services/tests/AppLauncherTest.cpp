/*
 * Checks the order in which LaunchOrOpenStore tries to open an application: its own launch intent,
 * the store application, an implicit market intent, and last the browser. A scripted activity
 * throws for chosen packages, so the cases show which step follows a failure.
 */
#include <gtest/gtest.h>
#include <set>

#include "engine/base/Object.h"
#include "game/services/promotion/AppLauncher.h"
#include "game/services/tests/shared/RecordingBrowser.h"

namespace {

constexpr const char* kStore = "com.android.vending";
constexpr const char* kImplicit = "";  // the package of an implicit intent

struct ScriptedActivity : IAndroidActivity {
    std::optional<Intent> getLaunchIntentForPackage(std::string_view package) override {
        return installed.contains(package) ? std::optional(Intent{std::string(package)}) : std::nullopt;
    }
    std::optional<Intent> CreateIntent(std::string_view uri) override {
        return Intent{kImplicit, "", std::string(uri)};
    }
    void startActivity(const Intent& intent) override {
        // Thrown before recording, so started holds only the intent that succeeded.
        if (failing.contains(intent.package)) throw engine::Error("activity not found");
        started += intent.package + " " + intent.dataUri;
    }

    std::set<std::string_view> installed, failing;
    std::string started;
};

TEST(AppLauncherTest, EachFailureFallsBackToTheNextWay) {
    // The & of the package must arrive as %26 in a store address, or it would split the query. The
    // isAmazonEdition case goes to the browser with its own address even though the other store is
    // installed.
    const struct {
        std::set<std::string_view> installed, failing;
        bool isAmazonEdition;
        std::string started, url;
    } cases[] = {
        {{"a&b", kStore}, {}, false, "a&b ", ""},
        {{kStore}, {}, true, "", "amzn://apps/android?p=a%26b"},
        {{"a&b", kStore}, {"a&b"}, false, "com.android.vending market://details?id=a%26b", ""},
        {{kStore}, {kStore}, false, " market://details?id=a%26b", ""},
        {{}, {kImplicit}, false, "", "market://details?id=a%26b"},
    };
    const RecordingBrowser browser;
    for (const auto& each : cases) {
        ScriptedActivity activity;
        activity.installed = each.installed;
        activity.failing = each.failing;
        LaunchOrOpenStore(activity, "a&b", each.isAmazonEdition);
        EXPECT_EQ(activity.started, each.started);
        EXPECT_EQ(each.url.empty() ? "" : browser.TakeUrl(), each.url);
    }
}

}  // namespace
