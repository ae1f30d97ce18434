#pragma once

#include <cstdlib>
#include <optional>
#include <string>

/// Overrides a setting, by its environment variable, for as long as it lives.
class ScopedSetting {
public:
    ScopedSetting(const char* variable, const std::string& value) : variable(variable) {
        if (const char* old = getenv(variable)) previous = old;
        setenv(variable, value.c_str(), 1);
    }
    ScopedSetting(const ScopedSetting&) = delete;
    ~ScopedSetting() { previous ? setenv(variable, previous->c_str(), 1) : unsetenv(variable); }

private:
    const char* variable;
    std::optional<std::string> previous;
};
