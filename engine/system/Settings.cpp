/*
 * Looks a setting up in the environment, then in a JSON file, then takes the fallback.
 * StoredSetting keeps the parsed file in static variables behind a mutex and reads again only when
 * the path differs from the last one. The integer form parses what the text form returns.
 */
#include "engine/system/Settings.h"

#include <charconv>
#include <cstdlib>
#include <mutex>
#include <optional>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

/// Empty where there can be none: the user of a service may have no home folder.
std::string OwnSettingsFile() {
    try {
        return JoinPath(DeviceFolder(), "settings.json");
    } catch (const Error&) {
        return "";
    }
}

std::optional<std::string> StoredSetting(std::string_view name) {
    static std::mutex mutex;  // a game server in this process reads its settings on its own thread
    static std::string loadedFile;
    static Value settings;
    const std::scoped_lock lock(mutex);

    const char* given = std::getenv("VELLOA_SETTINGS");
    const std::string file = given ? given : OwnSettingsFile();
    if (file != loadedFile) {
        // Remembered before the read, so that a damaged file is reported once and not at each
        // lookup.
        loadedFile = file;
        settings = Value();
        try {
            if (given || FileExists(file)) settings = ParseJson(ReadFile(file), file);
        } catch (...) {
            LogCurrentException("reading the settings");
        }
    }
    const Value& stored = settings[name];
    if (stored.IsNone()) return {};
    // A number comes back as its JSON text, 8080 as "8080", which the integer form can parse.
    return stored.IsText() ? std::string(stored.ToText()) : WriteJson(stored);
}

}  // namespace

std::string Setting(std::string_view name, std::string_view fallback) {
    std::string variable = "VELLOA_";
    for (const char c : name)
        variable += c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
    if (const char* value = std::getenv(variable.c_str())) return value;
    return StoredSetting(name).value_or(std::string(fallback));
}

int Setting(std::string_view name, int fallback) {
    const std::string text = Setting(name);
    if (text.empty()) return fallback;
    int number = 0;
    const auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Both checks are needed: for "80x" from_chars succeeds with 80 but stops at the x.
    if (failure == std::errc() && end == text.data() + text.size()) return number;
    LogError("the setting {0} is not an integer", name);
    return fallback;
}

}  // namespace engine
