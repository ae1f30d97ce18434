/*
 * Turns values into bytes and back by recursion over their kinds. WriteValue puts down the kind
 * byte and then the content, Read rebuilds the value from them, and Skip walks the same layout
 * without building anything, so a change to the layout of a kind has to be made in all three.
 * ReadMembers uses Skip to cut an encoded table into its members. Objects go through a table of
 * types, which RegisterObjects must have filled before they are written or read.
 */
#include "engine/rooms/Encoding.h"

#include <array>
#include <cmath>

#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

// Each value begins with a byte that names its kind. Counts and lengths have 32 bits.

namespace engine {
namespace {

using Kind = Value::Kind;
using Bytes = std::span<const std::byte>;

// The outermost value has depth 0, so 17 lists within each other still pass if the innermost is
// empty; an item in that one would have depth 17 and throws. The limit keeps received bytes from
// driving the recursion arbitrarily deep.
constexpr int kMaxDepth = 16;  // lists in lists

// An entry whose `holds` is null stands for a code that nobody has registered.
struct ObjectType {
    std::string_view name;
    bool (*holds)(const Value&) = nullptr;
    ObjectToBytes toBytes;
    BytesToObject fromBytes;
};
std::array<ObjectType, 256> objectTypes;  // by code
std::vector<std::uint8_t> objectCodes;    // in the order of their registration

// A NaN or infinity would spread through physics and sums, and so would a number that overflows there. None of them is sent or
// accepted, so whoever reads a value needs no check of his own. The comparisons are written so that NaN fails them.
void CheckNumber(double number) {
    constexpr double kMaxNumber = 1e9;
    if (!(std::abs(number) <= kMaxNumber)) throw Error("a number is out of range");
}
void CheckNumber(const Vector2& v) {
    // The limit applies to the sum of the components: (6e8, 6e8) is refused with 1.2e9, although
    // each number alone would pass. A NaN in either one makes the sum NaN, which fails too.
    CheckNumber(std::abs(v.x) + std::abs(v.y));
}
void CheckNumber(const Vector3& v) {
    CheckNumber(std::abs(v.x) + std::abs(v.y) + std::abs(v.z));
}
void CheckNumber(const Quaternion& q) {
    // Lengths between 0.9 and 1.1 pass, which leaves room for rounding, so a reader may get a
    // rotation that is not exactly normalized. All zeros have the length 0 and are refused.
    const double length = std::hypot(std::hypot(q.x, q.y), q.z, q.w);
    if (!(std::abs(length - 1) < 0.1)) throw Error("a rotation is no unit quaternion");
}
template <class T>
T ReadNumber(ByteReader& in) {
    const T number = in.Read<T>();
    CheckNumber(number);
    return number;
}
template <class T>
void WriteNumber(ByteWriter& out, const Value& value) {
    const T number = value.As<T>();
    CheckNumber(number);
    out.Add(number);
}

// Asks the registered types in turn whether the value is theirs. If several would take it, the one
// registered first decides the code.
void WriteObject(ByteWriter& out, const Value& value) {
    for (const std::uint8_t code : objectCodes) {
        const ObjectType& type = objectTypes[code];
        if (!type.holds(value)) continue;
        out.Add(code);
        // The length in front of the bytes lets ReadObject and Skip get past an object without
        // understanding it.
        out.AddList(type.toBytes(value));
        return;
    }
    throw Error("an object can't be sent: its class has no code (RegisterObjectType)");
}

Value ReadObject(ByteReader& in) {
    const auto code = in.Read<std::uint8_t>();
    // The bytes are taken before the code is looked up. Whatever happens to the object afterwards,
    // the reader then stands at the next value, and the rest of the message can still be read. A
    // length that goes beyond the input is not caught here and fails the whole value.
    const Bytes bytes = in.ReadBytes(in.Read<std::uint32_t>());
    // The sender is at fault, and the server cannot detect that.
    const ObjectType& type = objectTypes[code];
    try {
        if (type.holds) return type.fromBytes(bytes);
        LogWarning("An object with the unknown code {0} was received and is left out", code);
    } catch (const Error& error) {
        LogWarning("A {0} was received and is left out: {1}", type.name, error.what());
    }
    return {};
}

std::string_view ReadValidText(ByteReader& in) {
    const std::string_view text = in.ReadText();
    if (FindInvalidUtf8(text) != text.npos) throw Error("a received text is no UTF-8");
    return text;
}

void CheckDepth(int depth) {
    if (depth > kMaxDepth) throw Error("a received value is too deep");
}

Value Read(ByteReader& in, int depth) {
    CheckDepth(depth);
    switch (static_cast<Kind>(in.Read<std::uint8_t>())) {
        case Kind::None:
            return {};
        case Kind::Bool:
            return in.ReadBool();
        case Kind::Byte:
            return in.Read<std::uint8_t>();
        case Kind::Int:
            return in.Read<std::int32_t>();
        case Kind::Long:
            return in.Read<std::int64_t>();
        case Kind::Float:
            return ReadNumber<float>(in);
        case Kind::Double:
            return ReadNumber<double>(in);
        case Kind::Text:
            return ReadValidText(in);
        case Kind::Vector2:
            return ReadNumber<Vector2>(in);
        case Kind::Vector3:
            return ReadNumber<Vector3>(in);
        case Kind::Quaternion:
            return ReadNumber<Quaternion>(in);
        case Kind::List: {
            Value list = Value::List();
            // The count is only the sender's claim, so nothing is reserved for it. Each item takes
            // at least its kind byte, so the input bounds the number of rounds.
            for (auto left = in.Read<std::uint32_t>(); left > 0; --left)
                list.Add(Read(in, depth + 1));
            return list;
        }
        case Kind::Table: {
            Value table = Value::Table();
            for (auto left = in.Read<std::uint32_t>(); left > 0; --left) {
                // The key needs a statement of its own: as arguments of one call, key and value
                // could be read in either order.
                const std::string_view key = ReadValidText(in);
                table.Set(key, Read(in, depth + 1));
            }
            return table;
        }
        case Kind::Object:
            return ReadObject(in);
    }
    // A byte that matches none of the cases ends up here. Its length is unknown, so nothing after
    // it could be read either.
    throw Error("a received value has an unknown type");
}

// Numbers, texts and depth are checked as in Read, so that a value that is only passed on does not
// fail later at its receiver for one of these reasons.
void Skip(ByteReader& in, int depth) {
    CheckDepth(depth);
    switch (static_cast<Kind>(in.Read<std::uint8_t>())) {
        case Kind::None:
            return;
        case Kind::Bool:
        case Kind::Byte:
            in.ReadBytes(1);
            return;
        case Kind::Int:
            in.ReadBytes(4);
            return;
        case Kind::Long:
            in.ReadBytes(8);
            return;
        case Kind::Float:
            ReadNumber<float>(in);
            return;
        case Kind::Double:
            ReadNumber<double>(in);
            return;
        case Kind::Vector2:
            ReadNumber<Vector2>(in);
            return;
        case Kind::Vector3:
            ReadNumber<Vector3>(in);
            return;
        case Kind::Quaternion:
            ReadNumber<Quaternion>(in);
            return;
        case Kind::Text:
            ReadValidText(in);
            return;
        case Kind::List:
            for (auto left = in.Read<std::uint32_t>(); left > 0; --left)
                Skip(in, depth + 1);
            return;
        case Kind::Table:
            for (auto left = in.Read<std::uint32_t>(); left > 0; --left) {
                ReadValidText(in);
                Skip(in, depth + 1);
            }
            return;
        case Kind::Object:
            // The code and the content are not examined: ReadObject turns an unknown or unreadable
            // object into none instead of failing.
            in.ReadBytes(1);
            in.ReadBytes(in.Read<std::uint32_t>());
            return;
    }
    throw Error("a received value has an unknown type");
}

}  // namespace

// `holds` must not be null, because it also marks the code as taken. The table keeps only a view
// of `className`, so that text has to outlive it.
void RegisterObjects(char code, std::string_view className, bool (*holds)(const Value&),
                     ObjectToBytes toBytes, BytesToObject fromBytes) {
    // A char may be signed. Without the cast, a code above 127 could become a negative index.
    const auto place = static_cast<std::uint8_t>(code);
    // This has to be tested before the entry is overwritten. Registering a code again replaces its
    // type, but the code keeps its place in the order and is not listed twice.
    if (!objectTypes[place].holds) objectCodes.push_back(place);
    objectTypes[place] = {className, holds, std::move(toBytes), std::move(fromBytes)};
}

// If a check throws, the bytes added so far stay in `out`, and the caller has to discard them.
// EncodeValue does so by having a writer of its own.
void WriteValue(ByteWriter& out, const Value& value) {
    const Kind kind = value.GetKind();
    out.Add(static_cast<std::uint8_t>(kind));
    switch (kind) {
        case Kind::None:
            break;
        case Kind::Bool:
            out.Add(value.As<bool>());
            break;
        case Kind::Byte:
            out.Add(value.As<std::uint8_t>());
            break;
        case Kind::Int:
            out.Add(value.As<std::int32_t>());
            break;
        case Kind::Long:
            out.Add(value.As<std::int64_t>());
            break;
        case Kind::Float:
            WriteNumber<float>(out, value);
            break;
        case Kind::Double:
            WriteNumber<double>(out, value);
            break;
        case Kind::Text:
            out.AddText(value.As<std::string_view>());
            break;
        case Kind::Vector2:
            WriteNumber<Vector2>(out, value);
            break;
        case Kind::Vector3:
            WriteNumber<Vector3>(out, value);
            break;
        case Kind::Quaternion:
            WriteNumber<Quaternion>(out, value);
            break;
        case Kind::List:
            // An Int takes 1 + 4 bytes, so a list of two has 1 + 4 + 2 * 5 = 15.
            out.Add(static_cast<std::uint32_t>(value.Size()));
            for (const Value& item : value.Items())
                WriteValue(out, item);
            break;
        case Kind::Table:
            out.Add(static_cast<std::uint32_t>(value.Size()));
            for (const auto& [key, member] : value.Members()) {
                out.AddText(key);
                WriteValue(out, member);
            }
            break;
        case Kind::Object:
            WriteObject(out, value);
            break;
    }
}

Value ReadValue(ByteReader& in) {
    return Read(in, 0);
}

std::vector<std::byte> EncodeValue(const Value& value) {
    ByteWriter out;
    WriteValue(out, value);
    // A member of a local variable is not moved implicitly; without the move all bytes would be
    // copied.
    return std::move(out.bytes);
}

Value DecodeValue(Bytes bytes) {
    ByteReader in(bytes);
    Value value = ReadValue(in);
    // ReadValue leaves what follows to its caller, but here the bytes must be exactly one value.
    if (in.Remaining()) throw Error("a received value is followed by more");
    return value;
}

void SkipValue(ByteReader& in) {
    Skip(in, 0);
}

// The key and the value given to `take` are views into `table`, to be copied if they are kept
// longer. Members are handed out as they are found, so `take` may already have run for some when a
// later one turns out to be damaged.
void ReadMembers(Bytes table, const std::function<void(std::string_view key, Bytes value)>& take) {
    ByteReader in(table);
    if (static_cast<Kind>(in.Read<std::uint8_t>()) != Kind::Table) throw Error("a table was expected");
    for (auto left = in.Read<std::uint32_t>(); left > 0; --left) {
        const std::string_view key = ReadValidText(in);
        const Bytes before = table.last(in.Remaining());
        // Members have depth 1, as in Read, so the same nesting is accepted both ways. The value's
        // size is what Skip consumed: with 12 bytes left before an Int and 7 after it, `take` gets
        // the first 5 of the 12.
        Skip(in, 1);
        take(key, before.first(before.size() - in.Remaining()));
    }
    if (in.Remaining()) throw Error("a table is followed by more");
}

}  // namespace engine
