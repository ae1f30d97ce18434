#include "engine/base/Json.h"

#include <charconv>
#include <cmath>

#include "engine/base/Object.h"

namespace engine {
namespace {

constexpr int kMaxDepth = 500;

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
                out += "null";  // JSON has no word for it
                return;
            }
        }
        char text[32];
        const char* end = std::to_chars(text, text + sizeof(text), number).ptr;
        const std::string_view digits(text, end);
        out += digits;
        // A whole number stays recognisable as a fraction, so it is read back as what it was.
        if (std::is_floating_point_v<N> && digits.find_first_of(".e") == digits.npos) out += ".0";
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
        if (indented && !first) Line();
        first = false;
        out += bracket;
    }
    void Line() {
        out += '\n';
        out.append(static_cast<std::size_t>(depth) * 2, ' ');
    }

    bool indented;
    bool first = true;  // no member of the innermost list or table was written yet
    int depth = 0;
};

}  // namespace

std::string WriteJson(const Value& value, JsonStyle style) {
    Writer writer(style);
    writer.Write(value);
    return std::move(writer.out);
}

}  // namespace engine
