#include "engine/system/Settings.h"

#include <charconv>
#include <cstdlib>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

const Value& SettingsFile() {
    static std::string known;
    static Value settings;
    const char* given = std::getenv("VELLOA_SETTINGS");
    const std::string file = given ? given : JoinPath(DataFolder(), "settings.json");
    if (file != known) {
        known = file;
        settings = Value();
        try {
            if (given || FileExists(file)) settings = ParseJson(ReadFile(file), file);
        } catch (...) {
            LogCurrentException("reading the settings");
        }
    }
    return settings;
}

}  // namespace

std::string Setting(std::string_view name, std::string_view fallback) {
    std::string variable = "VELLOA_";
    for (const char c : name)
        variable += c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
    if (const char* value = std::getenv(variable.c_str())) return value;

    const Value& stored = SettingsFile()[name];
    if (stored.IsNone()) return std::string(fallback);
    return stored.IsText() ? std::string(stored.ToText()) : WriteJson(stored);
}

int Setting(std::string_view name, int fallback) {
    const std::string text = Setting(name);
    if (text.empty()) return fallback;
    int number = 0;
    const auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (failure == std::errc() && end == text.data() + text.size()) return number;
    LogError("the setting {0} is no whole number", name);
    return fallback;
}

}  // namespace engine
