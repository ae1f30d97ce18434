// Opens another application, or its page in the store.
#pragma once

#include <optional>
#include <string>
#include <string_view>

/// A request to the system to start an activity. Empty fields are unset.
struct Intent {
    std::string package;
    std::string activityClass = {};  // with `package`, the component to start
    std::string dataUri = {};
};

/// The phone's current activity and its package manager. Each operation may throw.
class IAndroidActivity {
public:
    virtual ~IAndroidActivity() = default;
    /// None when the package is not installed.
    virtual std::optional<Intent> getLaunchIntentForPackage(std::string_view package) = 0;
    /// An implicit intent for whichever application handles the URI; none where the system has no such intents.
    virtual std::optional<Intent> CreateIntent(std::string_view dataUri) = 0;
    virtual void startActivity(const Intent& intent) = 0;
};

/// Launches installed desktop applications. It has no implicit intents, so store pages open as URLs.
class DesktopActivity : public IAndroidActivity {
public:
    std::optional<Intent> getLaunchIntentForPackage(std::string_view package) override;
    std::optional<Intent> CreateIntent(std::string_view) override { return {}; }
    void startActivity(const Intent& intent) override;
};

/// Tries in turn: the application itself, the store's application, any handler of store URIs, the browser.
void LaunchOrOpenStore(IAndroidActivity& activity, std::string_view package, bool isAmazonEdition);
