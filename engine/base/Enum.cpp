/*
 * Recovers the names and values of an enumeration from the source text of its declaration. A small
 * recursive descent parser consumes the text from the front, one method for each level of operator
 * precedence, and collects the entries that EnumNames then searches in both directions. Malformed
 * text throws while the EnumNames is being constructed.
 */
#include "engine/base/Enum.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "engine/base/Object.h"
#include "engine/base/Text.h"

namespace engine {
namespace {

bool IsNamePart(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

// The whole text must be a number that fits an int; "12x", "+5" and an empty text give nothing.
std::optional<int> ParseNumber(std::string_view text) {
    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}

// Reads the text between the braces of an enumeration, with the few operators that such values use.
class Declaration {
public:
    Declaration(std::string_view type, std::string_view text) : type(type), text(text) {}

    std::vector<EnumNames::Entry> Read() {
        // Counts on as the compiler does: "A, B = 4, C" gives 0, 4 and 5.
        int next = 0;
        while (Peek() != '\0') {
            const std::string_view name = Word();
            if (Take('=')) next = OrExpression();
            entries.push_back({name, next++});
            // A comma after the last entry is accepted, because the loop then finds the end of the
            // text.
            if (!Take(',') && Peek() != '\0') Fail();
        }
        return std::move(entries);
    }

private:
    // The loosest operator is on the outside: "1 | 1 << 2" is 1 | 4 = 5.
    int OrExpression() {
        int value = ShiftExpression();
        while (Take('|'))
            value |= ShiftExpression();
        return value;
    }
    int ShiftExpression() {
        int value = UnaryExpression();
        while (Take('<')) {
            if (!Take('<')) Fail();
            // Shifting as unsigned lets 1 << 31 reach the sign bit, which gives the lowest int.
            value = static_cast<int>(static_cast<unsigned>(value) << UnaryExpression());
        }
        return value;
    }
    int UnaryExpression() {
        if (Take('-')) return -UnaryExpression();
        if (Take('~')) return ~UnaryExpression();
        if (Take('(')) {
            const int value = OrExpression();
            if (!Take(')')) Fail();
            return value;
        }
        const std::string_view word = Word();
        // An entry is added only after its value has been read, so an expression can refer to
        // earlier names only.
        for (const auto& entry : entries) {
            if (entry.name == word) return entry.value;
        }
        const bool hex = word.starts_with("0x") || word.starts_with("0X");
        unsigned value = 0;
        // std::from_chars doesn't take the 0x prefix itself. Reading as unsigned admits
        // 0xFFFFFFFF, which becomes -1.
        const auto [end, error] =
            std::from_chars(word.data() + (hex ? 2 : 0), word.data() + word.size(), value, hex ? 16 : 10);
        const std::string_view rest(end, word.data() + word.size());
        if (error != std::errc() || (!rest.empty() && rest != "u" && rest != "U")) Fail();
        return static_cast<int>(value);
    }

    std::string_view Word() {
        Peek();
        std::size_t length = 0;
        while (length < text.size() && IsNamePart(text[length]))
            ++length;
        if (length == 0) Fail();
        const std::string_view word = text.substr(0, length);
        text.remove_prefix(length);
        return word;
    }
    // Drops blanks for good, so Word and Take start at a token; '\0' stands for the end of the
    // text.
    char Peek() {
        while (!text.empty() && (text.front() == ' ' || text.front() == '\n'))
            text.remove_prefix(1);
        return text.empty() ? '\0' : text.front();
    }
    bool Take(char wanted) {
        if (Peek() != wanted) return false;
        text.remove_prefix(1);
        return true;
    }
    [[noreturn]] void Fail() {
        throw Error("the values of enumeration " + std::string(type) +
                    " can't be read at: " + std::string(text));
    }

    // The names in the entries are views into this text too, so it must outlive them; the macros
    // in Enum.h pass string literals.
    std::string_view type, text;
    std::vector<EnumNames::Entry> entries;
};

}  // namespace

EnumNames::EnumNames(std::string_view type, std::string_view declaration)
    : type(type), entries(Declaration(type, declaration).Read()) {}

// When several names share a value, the one declared first wins.
std::string_view EnumNames::Name(int value) const {
    for (const auto& entry : entries) {
        if (entry.value == value) return entry.name;
    }
    return {};
}

std::optional<int> EnumNames::Value(std::string_view name, bool ignoreCase) const {
    for (const auto& entry : entries) {
        if (entry.name == name) return entry.value;
    }
    // Runs only after no name matched exactly, so names that differ only in case stay
    // distinguishable.
    for (const auto& entry : entries) {
        if (ignoreCase && EqualsIgnoreCase(entry.name, name)) return entry.value;
    }
    // The number need not be the value of a declared entry.
    return ParseNumber(name);
}

}  // namespace engine
