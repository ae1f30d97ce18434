// The wire format of values in the room service. It preserves their exact types.
#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/base/TypeKey.h"
#include "engine/base/Value.h"

namespace engine {

class ByteReader;
class ByteWriter;

/// Serializes a value, including lists and tables. Throws for an object of an unregistered class and for
/// non-finite numbers.
std::vector<std::byte> EncodeValue(const Value& value);
/// Bytes come from other players: throws when they are damaged, or when some are left over.
Value DecodeValue(std::span<const std::byte> bytes);

void WriteValue(ByteWriter& out, const Value& value);
Value ReadValue(ByteReader& in);

/// For those who only pass values on: throws when the next one is damaged.
void SkipValue(ByteReader& in);
/// Calls `take` with the key and the encoded value of each member, in their order. Throws when it is no
/// table.
void ReadMembers(std::span<const std::byte> table,
                 const std::function<void(std::string_view key, std::span<const std::byte> value)>& take);

using ObjectToBytes = std::function<std::vector<std::byte>(const Value& object)>;
using BytesToObject = std::function<Value(std::span<const std::byte> bytes)>;
void RegisterObjects(char code, std::string_view className, bool (*holds)(const Value&),
                     ObjectToBytes toBytes, BytesToObject fromBytes);

/// From now on objects of class T (`Value(std::shared_ptr<T>)`) can be sent: every client must know them
/// under the same code. `fromBytes` gives null, or throws an Error, for what can't be read: it arrives as
/// none.
template <class T, class ToBytes, class FromBytes>
void RegisterObjectType(char code, ToBytes toBytes, FromBytes fromBytes) {
    RegisterObjects(
        code, TypeKey::Of<T>().Name(), [](const Value& value) { return value.HoldsObject<T>(); },
        [toBytes](const Value& value) { return toBytes(*value.AsObject<T>()); },
        [fromBytes](std::span<const std::byte> bytes) {
            std::shared_ptr<T> object = fromBytes(bytes);
            return object ? Value(std::move(object)) : Value();
        });
}

}  // namespace engine
