#include "engine/base/Format.h"

#include <charconv>

namespace engine {

std::string FormatInvariant(std::string_view pattern, std::initializer_list<FormatArg> args) {
    std::string out;
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        const char c = pattern[i];
        if (c != '{' || i + 1 >= pattern.size() || pattern[i + 1] == '{') {
            if (c == '{' || c == '}') ++i;
            out += c;
            continue;
        }
        const std::size_t index = static_cast<std::size_t>(pattern[i + 1] - '0');
        i = pattern.find('}', i);
        if (index >= args.size() || i == pattern.npos) return {};
        const FormatArg& arg = args.begin()[index];
        char text[64];
        char* end = text;
        switch (arg.kind) {
            case FormatArg::Kind::Bool:
                out += arg.integer ? "True" : "False";
                break;
            case FormatArg::Kind::Text:
                out += arg.text;
                break;
            case FormatArg::Kind::Int:
                end = std::to_chars(text, text + 64, arg.integer).ptr;
                break;
            case FormatArg::Kind::Unsigned:
                end = std::to_chars(text, text + 64, static_cast<unsigned long long>(arg.integer)).ptr;
                break;
            case FormatArg::Kind::Float:
                end = std::to_chars(text, text + 64, static_cast<float>(arg.real)).ptr;
                break;
            case FormatArg::Kind::Double:
                end = std::to_chars(text, text + 64, arg.real).ptr;
                break;
        }
        out.append(text, end);
    }
    return out;
}

}  // namespace engine
