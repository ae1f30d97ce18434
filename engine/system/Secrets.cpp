#include "engine/system/Secrets.h"

#include <algorithm>

#include "engine/base/Text.h"

namespace engine {
namespace {

constexpr std::string_view kSecrets[] = {
    "token", "password",
    "device",  // the device identifier opens its player's account like a password
    // Of social networks and the push service
    "authToken", "access_token", "session_key", "auth_key", "auth_sig", "sig", "signature",
    "params",     // signed launch parameters, with the session key among them
    "uploadUrl",  // a signed URL
    "hash"};
constexpr std::string_view kMask = "***";

bool IsWordCharacter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

bool IsSecret(std::string_view name) {
    return std::ranges::any_of(kSecrets, [&](std::string_view secret) {
        return name.size() == secret.size() && EqualsIgnoreCase(name, secret);
    });
}

std::size_t Skip(std::string_view text, std::size_t at, std::string_view characters) {
    return std::min(text.find_first_not_of(characters, at), text.size());
}

/// The position of the value's closing quote, which has as many backslashes before it as the opening one.
std::size_t EndOfQuoted(std::string_view text, std::size_t at, std::size_t backslashes) {
    for (std::size_t quote = text.find('"', at); quote != text.npos; quote = text.find('"', quote + 1)) {
        std::size_t before = 0;
        while (quote - before > at && text[quote - before - 1] == '\\')
            ++before;
        if (before == backslashes) return quote - before;
    }
    return text.size();
}

/// The range of the value whose name ends at `at`; empty when no value follows.
std::pair<std::size_t, std::size_t> FindValue(std::string_view text, std::size_t at) {
    const std::size_t separator = Skip(text, at, "\\\" \t\r\n");
    if (separator == text.size() || (text[separator] != ':' && text[separator] != '=')) return {at, at};
    const std::size_t value = Skip(text, separator + 1, " \t\r\n");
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
        const std::size_t word = at;
        while (at < text.size() && IsWordCharacter(text[at]))
            ++at;
        if (at == word) ++at;
        if (!IsSecret(text.substr(word, at - word))) continue;
        const auto [begin, end] = FindValue(text, at);
        if (begin == end) continue;
        masked.append(text.substr(done, begin - done)).append(kMask);
        at = done = end;
    }
    return masked.append(text.substr(done));
}

WebForm MaskSecrets(const WebForm& form) {
    WebForm masked;
    for (const auto& [name, value] : form.Fields())
        masked.Add(name, IsSecret(name) ? std::string(kMask) : MaskSecrets(value));
    return masked;
}

}  // namespace engine
