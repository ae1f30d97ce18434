/*
 * Holds the options that a program declares and fills them from its command line. Add declares an
 * option, Read matches the arguments against the declared ones, and the queries look the result
 * up. The calls must come in that order: an option added after Read is unknown to it, and a query
 * for an undeclared name throws.
 */
#include "engine/system/Options.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Object.h"
#include "engine/base/Text.h"

namespace engine {

void Options::Add(std::string_view name, std::string_view value, std::string_view help) {
    options.push_back({std::string(name), std::string(value), std::string(help)});
}

void Options::Read(int count, const char* const* arguments) {
    for (int i = 1; i < count; ++i) {
        const std::string_view argument = arguments[i];
        // Where the argument has no '=', npos becomes its length, so the name is all that follows
        // the dashes. For --port=80 equals is 6, and substr(2, 4) gives port.
        const std::size_t equals = std::min(argument.find('='), argument.size());
        const auto option = std::find_if(options.begin(), options.end(), [&](const Option& known) {
            return argument.starts_with("--") && argument.substr(2, equals - 2) == known.name;
        });
        if (option == options.end()) throw Error(Format("there is no option {0}", argument));
        option->isGiven = true;
        if (equals < argument.size()) {
            if (option->value.empty()) throw Error(Format("--{0} takes no value", option->name));
            option->given = argument.substr(equals + 1);
        } else if (!option->value.empty()) {
            // Takes the next argument as it is, even one that begins with dashes.
            if (++i == count) throw Error(Format("--{0} needs {1}", option->name, option->value));
            option->given = arguments[i];
        }
        if (!option->value.empty() && option->given.empty())  // often an unset shell variable
            throw Error(Format("--{0} needs {1}, not an empty text", option->name, option->value));
    }
}

const Options::Option& Options::Find(std::string_view name) const {
    for (const Option& option : options) {
        if (option.name == name) return option;
    }
    throw Error(Format("the program has no option {0}", name));
}

bool Options::Has(std::string_view name) const {
    return Find(name).isGiven;
}

std::string Options::Get(std::string_view name, std::string_view fallback) const {
    const Option& option = Find(name);
    // A flag that was given returns an empty text here and not the fallback.
    return option.isGiven ? option.given : std::string(fallback);
}

int Options::GetPort(std::string_view name, int fallback) const {
    if (!Has(name)) return fallback;
    const auto port = ParseInteger(Get(name));
    if (!port || *port < 0 || *port > 65535) throw Error(Format("--{0} needs a number up to 65535", name));
    return static_cast<int>(*port);
}

std::string Options::Help() const {
    std::string text;
    for (const Option& option : options) {
        std::string usage = "  --" + option.name;
        if (!option.value.empty()) usage += " " + option.value;
        // Pads to 24 characters but leaves at least two spaces: a usage of 13 characters grows to
        // 24, one of 30 to 32.
        usage.resize(std::max<std::size_t>(usage.size() + 2, 24), ' ');
        text += usage + option.help + "\n";
    }
    return text;
}

}  // namespace engine
