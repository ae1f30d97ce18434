/*
 * LaunchOrOpenStore is a chain of attempts in which each step is reached only when the one before
 * has failed. TryStart makes that possible by turning a missing intent and an exception alike into
 * false. DesktopActivity puts installed desktop packages behind the same interface, so the chain
 * needs no separate path for them.
 */
#include "game/services/promotion/AppLauncher.h"

#include "engine/base/Log.h"
#include "engine/system/Device.h"
#include "engine/system/WebRequest.h"
#include "game/app/HelpTools.h"

namespace {

constexpr const char* kStorePackage = "com.android.vending";
constexpr const char* kStoreActivity = "com.google.android.finsky.activities.LaunchUrlHandlerActivity";

/// False when there is no such intent, or it fails.
bool TryStart(IAndroidActivity& activity, const char* logLine, const auto& findIntent) {
    try {
        // The lookup runs inside the try block too, so an exception from it also moves the caller
        // on to the next attempt.
        const std::optional<Intent> intent = findIntent();
        if (!intent) return false;
        engine::LogInfo("{0}", logLine);
        activity.startActivity(*intent);
        return true;
    } catch (const std::exception& failure) {
        engine::LogWarning("Exception: {0}", failure.what());
        return false;
    }
}

}  // namespace

std::optional<Intent> DesktopActivity::getLaunchIntentForPackage(std::string_view package) {
    if (!engine::IsInstalled(package)) return {};
    return Intent{std::string(package)};
}

void DesktopActivity::startActivity(const Intent& intent) {
    // Failure has to be an exception: the method returns nothing, and TryStart would otherwise
    // report a success and end the chain.
    if (!engine::StartPackage(intent.package)) throw engine::Error("can't launch " + intent.package);
}

void LaunchOrOpenStore(IAndroidActivity& activity, std::string_view package, bool isAmazonEdition) {
    const auto launchIntent = [&] { return activity.getLaunchIntentForPackage(package); };
    if (TryStart(activity, "Intent was found, launching activity", launchIntent)) return;
    engine::LogInfo("Launch Intent not found. Sending user to market");
    // The Amazon edition leaves here, so the Play Store steps below don't run for it.
    if (isAmazonEdition) return HelpTools::OpenURL("amzn://apps/android?p=" + engine::UrlEncode(package));

    const std::string marketUri = "market://details?id=" + engine::UrlEncode(package);
    const auto storeIntent = [&]() -> std::optional<Intent> {
        // The store's own launch intent just proves that the store is installed. The intent
        // returned instead names the activity and carries the title's page.
        if (!activity.getLaunchIntentForPackage(kStorePackage)) return {};
        return Intent{kStorePackage, kStoreActivity, marketUri};
    };
    if (TryStart(activity, "Play Store Intent was found, opening Play Store activity", storeIntent)) return;
    const auto marketIntent = [&] { return activity.CreateIntent(marketUri); };
    if (TryStart(activity, "Play Store wasn't started, launching market Intent", marketIntent)) return;
    HelpTools::OpenURL(marketUri);
}
