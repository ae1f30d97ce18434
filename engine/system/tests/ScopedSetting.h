#pragma once

#include <cstdlib>
#include <string>

/// Overrides a setting, by its environment variable, for as long as it lives.
class ScopedSetting {
public:
    ScopedSetting(const char* variable, const std::string& value) : variable(variable) {
        setenv(variable, value.c_str(), 1);
    }
    ScopedSetting(const ScopedSetting&) = delete;
    ~ScopedSetting() { unsetenv(variable); }

private:
    const char* variable;
};
