// The options of a command line: --name, --name VALUE or --name=VALUE.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Options {
public:
    /// `value` names what stands after the option; empty for one that is only there or not.
    void Add(std::string_view name, std::string_view value, std::string_view help);
    /// Throws for an option that wasn't added, and for a value that is missing or too much.
    void Read(int count, const char* const* arguments);

    bool Has(std::string_view name) const;
    std::string Get(std::string_view name, std::string_view fallback = {}) const;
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
