#include "engine/system/Secrets.h"

#include <algorithm>

#include "engine/base/Text.h"

namespace engine {
namespace {

// The device's name opens its player's account like a password.
constexpr std::string_view kSecrets[] = {"token", "password", "device", "authToken"};
constexpr std::string_view kMask = "***";

bool IsLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}
std::size_t Skip(std::string_view text, std::size_t at, std::string_view marks) {
    return std::min(text.find_first_not_of(marks, at), text.size());
}

/// The place behind the value's closing quote, which has as many backslashes before it as the opening one.
std::size_t EndOfQuoted(std::string_view text, std::size_t at, std::size_t backslashes) {
    for (std::size_t quote = text.find('"', at); quote != text.npos; quote = text.find('"', quote + 1)) {
        std::size_t before = 0;
        while (quote - before > at && text[quote - before - 1] == '\\')
            ++before;
        if (before == backslashes) return quote - before;
    }
    return text.size();
}

/// Where the value of the secret begins and ends, whose name ends at `at`; nothing when no value follows.
std::pair<std::size_t, std::size_t> FindValue(std::string_view text, std::size_t at) {
    const std::size_t mark = Skip(text, at, "\\\" \t\r\n");
    if (mark == text.size() || (text[mark] != ':' && text[mark] != '=')) return {at, at};
    const std::size_t value = Skip(text, mark + 1, " \t\r\n");
    const std::size_t quote = Skip(text, value, "\\");
    if (quote < text.size() && text[quote] == '"')
        return {quote + 1, EndOfQuoted(text, quote + 1, quote - value)};
    return {value, std::min(text.find_first_of("&,}] \t\r\n\"\\", value), text.size())};
}

}  // namespace

std::string MaskSecrets(std::string_view text) {
    std::string masked;
    std::size_t done = 0;
    for (std::size_t at = 0; at < text.size();) {
        // Every name begins with one of four letters, which is quickly looked for.
        at = text.find_first_of("tTpPdDaA", at);
        if (at == text.npos) break;
        const auto secret = std::find_if(std::begin(kSecrets), std::end(kSecrets), [&](auto name) {
            return EqualsIgnoreCase(text.substr(at, name.size()), name);
        });
        if (secret == std::end(kSecrets) || (at > 0 && IsLetter(text[at - 1]))) {
            ++at;
            continue;
        }
        at += secret->size();
        const auto [begin, end] = FindValue(text, at);
        if (begin == end) continue;
        masked.append(text.substr(done, begin - done)).append(kMask);
        at = done = end;
    }
    return masked.append(text.substr(done));
}

WebForm MaskSecrets(const WebForm& form) {
    WebForm masked;
    for (const auto& [name, value] : form.Fields()) {
        const bool isSecret = std::find(std::begin(kSecrets), std::end(kSecrets), name) != std::end(kSecrets);
        masked.Add(name, isSecret ? std::string(kMask) : MaskSecrets(value));
    }
    return masked;
}

}  // namespace engine
