// The options of a command line: --name, --name VALUE or --name=VALUE.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Options {
public:
    /// `value` names the option's argument; empty for a flag.
    void Add(std::string_view name, std::string_view value, std::string_view help);
    /// Throws for an unknown option, and for a missing, empty or unexpected value.
    void Read(int count, const char* const* arguments);

    bool Has(std::string_view name) const;
    std::string Get(std::string_view name, std::string_view fallback = {}) const;
    /// Throws unless it is a number from 0 to 65535.
    int GetPort(std::string_view name, int fallback) const;
    /// A line for each option.
    std::string Help() const;

private:
    struct Option {
        std::string name, value, help;
        bool isGiven = false;
        std::string given = {};
    };
    const Option& Find(std::string_view name) const;
    std::vector<Option> options;
};

}  // namespace engine
