/*
 * Converts between JSON text and Value trees. For reading, ParseJson checks the encoding, then
 * lets the parser work in a private copy and report to Builder, which keeps the unfinished
 * containers on a stack and attaches each to its parent when it closes. Errors from the parser and
 * from Builder both end in Fail, which finds the line and column in the untouched original. For
 * writing, Writer walks the tree recursively and appends to one string, with a depth and a comma
 * flag as its only layout state.
 */
#include "engine/base/Json.h"

#ifdef __SSE2__
#define RAPIDJSON_SSE2
#endif
#include <algorithm>
#include <charconv>
#include <cmath>
#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>
#include <vector>

#include "engine/base/Object.h"
#include "engine/base/Text.h"

namespace engine {
namespace {

// Holds for both directions, so the writer produces no nesting that ParseJson would refuse. It
// also bounds the recursion of Writer::Write.
constexpr std::size_t kMaxDepth = 500;

// A SAX handler that builds the values. Strings and keys point into the buffer being parsed.
class Builder : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Builder> {
public:
    bool Null() { return Take({}); }
    bool Bool(bool value) { return Take(value); }
    // Receives the digits as text, so the spelling decides the type: 12 is an integer and 12.0 a
    // real. An integer beyond 64 bits, such as 9223372036854775808, falls through and becomes a
    // real.
    bool RawNumber(const char* digits, unsigned length, bool) {
        const char* end = digits + length;
        if (std::find_if(digits, end, [](char c) { return c == '.' || c == 'e' || c == 'E'; }) == end) {
            std::int64_t integer = 0;
            if (std::from_chars(digits, end, integer).ec == std::errc()) return Take(integer);
        }
        double real = 0;
        // from_chars reports the same error for both directions, and strtod tells them apart:
        // 1e-999 gives 0 and is taken, 1e999 gives infinity and is refused. The string copy
        // supplies the terminating zero that strtod needs.
        if (std::from_chars(digits, end, real).ec != std::errc()) {
            // Underflow or overflow.
            if (std::abs(real = std::strtod(std::string(digits, end).c_str(), nullptr)) > 1)
                return Refuse("The number is too large.");
        }
        return Take(real);
    }
    bool String(const char* text, unsigned length, bool) {
        return HasNoLoneSurrogate({text, length}) && Take(std::string_view(text, length));
    }
    bool Key(const char* text, unsigned length, bool) {
        open.back().key = {text, length};
        return HasNoLoneSurrogate(open.back().key);
    }
    bool StartArray() { return Open(Value::List()); }
    bool EndArray(unsigned) { return Close(); }
    bool StartObject() { return Open(Value::Table()); }
    bool EndObject(unsigned) { return Close(); }

    Value result;
    const char* refusal = nullptr;

private:
    struct Container {
        Value value;
        std::string_view key;  // of the member that comes next
    };

    // Puts a finished value where it belongs: the result at the top level, otherwise the innermost
    // open container. Each container holds its own pending key, so a parent's key survives while a
    // nested object is read.
    bool Take(Value value) {
        if (open.empty())
            result = std::move(value);
        else if (open.back().value.IsList())
            open.back().value.Add(std::move(value));
        else
            open.back().value.Set(open.back().key, std::move(value));  // of equal keys the last one counts
        return true;
    }
    bool Open(Value container) {
        if (open.size() == kMaxDepth) return Refuse("Lists and objects are nested too deeply.");
        open.push_back({std::move(container), {}});
        return true;
    }
    bool Close() {
        // The container must leave the stack before Take runs, or it would be added to itself
        // instead of its parent.
        Value container = std::move(open.back().value);
        open.pop_back();
        return Take(std::move(container));
    }
    // The library accepts a lone low surrogate ("\udc00"), which is not valid UTF-8.
    bool HasNoLoneSurrogate(std::string_view text) {
        // The source was checked before parsing, so only an escape can bring in bad bytes. Encoded
        // surrogates start with 0xED, but so do valid characters such as many Korean syllables,
        // hence the full check after the quick one.
        if (text.find('\xED') == text.npos || FindInvalidUtf8(text) == text.npos) return true;
        return Refuse("The surrogate pair in string is invalid.");
    }
    // Returning false stops the parser, and ParseJson then prefers this reason to the parser's own
    // message.
    bool Refuse(const char* why) {
        refusal = why;
        return false;
    }

    std::vector<Container> open;
};

[[noreturn]] void Fail(std::string_view name, std::string_view text, std::size_t offset,
                       std::string_view why) {
    const std::string_view before = text.substr(0, offset);
    const std::size_t lineStart = before.rfind('\n') + 1;  // 0 when there is none
    const auto line = 1 + std::ranges::count(before, '\n');
    // Skips UTF-8 continuation bytes, so a two-byte letter counts as one column. Columns and lines
    // both start at 1.
    const auto column =
        1 + std::ranges::count_if(before.substr(lineStart), [](char c) { return (c & 0xC0) != 0x80; });
    throw Error(std::string(name) + ":" + std::to_string(line) + ":" + std::to_string(column) + ": " +
                std::string(why));
}

class Writer {
public:
    explicit Writer(JsonStyle style) : indented(style == JsonStyle::Indented) {}

    void Write(const Value& value) {
        switch (value.GetKind()) {
            case Value::Kind::Bool:
                out += value.ToBool() ? "true" : "false";
                break;
            case Value::Kind::Byte:
            case Value::Kind::Int:
            case Value::Kind::Long:
                Number(value.ToLong());
                break;
            case Value::Kind::Float:
                Number(value.ToFloat());
                break;
            case Value::Kind::Double:
                Number(value.ToDouble());
                break;
            case Value::Kind::Text:
                Text(value.ToText());
                break;
            // Vectors and quaternions become plain lists of numbers, so ParseJson returns them as
            // lists.
            case Value::Kind::Vector2: {
                const auto v = value.As<Vector2>();
                Write(Value::List({v.x, v.y}));
                break;
            }
            case Value::Kind::Vector3: {
                const auto v = value.As<Vector3>();
                Write(Value::List({v.x, v.y, v.z}));
                break;
            }
            case Value::Kind::Quaternion: {
                const auto q = value.As<Quaternion>();
                Write(Value::List({q.x, q.y, q.z, q.w}));
                break;
            }
            case Value::Kind::List:
                Open('[');
                for (const Value& item : value.Items()) {
                    Next();
                    Write(item);
                }
                Close(']');
                break;
            case Value::Kind::Table:
                Open('{');
                for (const auto& [key, member] : value.Members()) {
                    Next();
                    Text(key);
                    out += indented ? ": " : ":";
                    Write(member);
                }
                Close('}');
                break;
            default:
                out += "null";
        }
    }

    std::string out;

private:
    template <class N>
    void Number(N number) {
        if constexpr (std::is_floating_point_v<N>) {
            if (!std::isfinite(number)) {
                out += "null";  // JSON has no infinity or NaN
                return;
            }
        }
        char text[32];
        // Gives the shortest text that reads back as the same number. That can be 1e+05 for
        // 100000.0, which the fixed form below replaces. A whole real such as 2.0 is written as 2
        // and so comes back as an integer.
        auto plain = std::to_chars(text, text + sizeof(text), number);
        if constexpr (std::is_floating_point_v<N>) {
            // Usual sizes go without an exponent, which simple readers take for an integer.
            if (std::abs(number) < 1e15 && std::abs(number) >= 1e-5)
                plain = std::to_chars(text, text + sizeof(text), number, std::chars_format::fixed);
        }
        out.append(text, plain.ptr);
    }
    void Text(std::string_view text) {
        out += '"';
        std::size_t plain = 0;  // where the part that needs no change begins
        for (std::size_t i = 0; i < text.size(); ++i) {
            const auto c = static_cast<unsigned char>(text[i]);
            if (c >= 0x20 && c != '"' && c != '\\') continue;
            out.append(text, plain, i - plain);
            plain = i + 1;
            out += '\\';
            switch (c) {
                case '\n':
                    out += 'n';
                    break;
                case '\r':
                    out += 'r';
                    break;
                case '\t':
                    out += 't';
                    break;
                case '"':
                case '\\':
                    out += static_cast<char>(c);
                    break;
                default:
                    out += "u00";
                    out += "01"[c >> 4];
                    out += "0123456789abcdef"[c & 15];
            }
        }
        out.append(text, plain);
        out += '"';
    }
    // A value that contains itself would recurse without end, and the depth limit is what stops
    // it.
    void Open(char bracket) {
        if (++depth > kMaxDepth) throw Error("a value is nested too deeply for JSON, or holds itself");
        out += bracket;
        first = true;
    }
    void Next() {
        if (!first) out += ',';
        first = false;
        if (indented) Line();
    }
    void Close(char bracket) {
        --depth;
        // first is still set only if the container was empty, which keeps [] on one line. It is
        // cleared afterwards because the closed container is itself a member of its parent, so the
        // next sibling needs a comma.
        if (indented && !first) Line();
        first = false;
        out += bracket;
    }
    void Line() {
        out += '\n';
        out.append(depth * 2, ' ');
    }

    bool indented;
    bool first = true;  // no member of the innermost list or table was written yet
    std::size_t depth = 0;
};

}  // namespace

Value ParseJson(std::string_view text, std::string_view name) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    if (const std::size_t offset = FindInvalidUtf8(text); offset != text.npos)
        Fail(name, text, offset, "The text is not UTF-8.");

    std::string copy(text);  // parsed in situ, which unescapes strings in place
    copy.append(16, '\0');   // the library reads 16 bytes at once
    rapidjson::InsituStringStream stream(copy.data());
    rapidjson::Reader reader;
    Builder builder;
    constexpr unsigned kFlags =
        rapidjson::kParseInsituFlag | rapidjson::kParseIterativeFlag | rapidjson::kParseNumbersAsStringsFlag;
    // The parse overwrites the copy, but its offsets count source bytes, so they fit the original
    // text that Fail measures.
    if (const auto outcome = reader.Parse<kFlags>(stream, builder); outcome.IsError())
        Fail(name, text, outcome.Offset(),
             builder.refusal ? builder.refusal : GetParseError_En(outcome.Code()));
    // The parser takes a zero byte for the end of the input. Without this test, a text with such a
    // byte after a complete value would be accepted and the rest ignored.
    if (stream.Tell() != text.size()) Fail(name, text, stream.Tell(), "Invalid value.");
    return std::move(builder.result);
}

std::string WriteJson(const Value& value, JsonStyle style) {
    Writer writer(style);
    writer.Write(value);
    return std::move(writer.out);
}

}  // namespace engine
