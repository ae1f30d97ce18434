// Event payloads. Code sends and reads plain structs with named fields, which say what payload carries them:
//
//     struct KillEvent {
//         int victimId = 0, killerId = 0;
//         ShellType weapon = ShellType::Usual;
//
//         using Payload = EventInfo_III;
//         auto Fields() { return std::tie(victimId, killerId, weapon); }
//     };
//     const auto kill = info->As<KillEvent>();
//
// The payload classes are named after what they carry: I an int (or an enum), B a bool, S a string, V a vector, D a double,
// U a list of values of any type.
#pragma once

#include <concepts>
#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Value.h"
#include "game/app/EventId.h"

/// A struct as above.
template <class T>
concept EventFields = requires(T event) {
    typename T::Payload;
    event.Fields();
};

class EventInfo {
public:
    virtual ~EventInfo() = default;

    /// The payload's bytes for the network; none for a payload without data.
    virtual std::vector<std::byte> Serialize() const = 0;
    /// Fills the fields from the bytes after `startIndex`. Throws when there are too few.
    virtual void Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) = 0;
    /// For logs.
    virtual std::string ToString() const = 0;
    /// The int at that position; throws when there is none.
    virtual int IntAt(std::size_t index) = 0;

    /// The named fields; throws when the payload has others.
    template <EventFields Event>
    Event As() {
        Event event;
        As<typename Event::Payload>().CopyTo(event.Fields());
        return event;
    }
    /// Downcasts the payload; throws when it has another type.
    template <std::derived_from<EventInfo> T>
    T& As() {
        if (auto* info = dynamic_cast<T*>(this)) return *info;
        ThrowWrongClass(typeid(T).name());
    }

    /// The payload that came from another client with this id: null when the id has none, when it doesn't cross
    /// the network, or when the bytes are damaged (each is logged).
    static std::unique_ptr<EventInfo> CommonDeserialize(EventId id, std::span<const std::byte> bytes,
                                                        std::size_t startIndex);

    // Payload fields that battle records use too. Reading throws past the end and for non-finite positions.
    static std::vector<std::byte> SerializeVector3(engine::Vector3 vector);
    static engine::Vector3 DeserializeVector3(std::span<const std::byte> bytes, std::size_t startIndex);
    /// Writes the byte length and the string at `index`, and advances it.
    static void SerializeString(std::string_view text, std::span<std::byte> bytes, std::size_t& index);
    static std::string DeserializeString(std::span<const std::byte> bytes, std::size_t& index);

private:
    [[noreturn]] void ThrowWrongClass(const char* wanted) const;
};

/// A payload with a fixed number of fields. EventInfo.cpp describes the bytes of each class.
template <class... Types>
class FixedEventInfo : public EventInfo {
public:
    FixedEventInfo() = default;
    explicit FixedEventInfo(Types... values)
        requires(sizeof...(Types) > 0)
        : values(std::move(values)...) {}
    template <class... Fields>
        requires(sizeof...(Fields) == sizeof...(Types))
    explicit FixedEventInfo(std::tuple<Fields&...> fields) {
        Copy(fields, values);
    }

    std::vector<std::byte> Serialize() const override;
    void Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) override;
    std::string ToString() const override;
    int IntAt(std::size_t index) override;

    template <class... Fields>
        requires(sizeof...(Fields) == sizeof...(Types))
    void CopyTo(std::tuple<Fields&...> fields) const {
        Copy(values, fields);
    }

    std::tuple<Types...> values;

private:
    template <class From, class... To>
    static void Copy(const From& from, std::tuple<To...>& to) {
        [&]<std::size_t... i>(std::index_sequence<i...>) {
            ((std::get<i>(to) = static_cast<std::remove_reference_t<To>>(std::get<i>(from))), ...);
        }(std::index_sequence_for<To...>());
    }
};

using EventInfo_SimpleEvent = FixedEventInfo<>;
using EventInfo_I = FixedEventInfo<int>;
using EventInfo_II = FixedEventInfo<int, int>;
using EventInfo_III = FixedEventInfo<int, int, int>;
using EventInfo_IIII = FixedEventInfo<int, int, int, int>;
using EventInfo_B = FixedEventInfo<bool>;
using EventInfo_IB = FixedEventInfo<int, bool>;
using EventInfo_IIB = FixedEventInfo<int, int, bool>;
using EventInfo_IID = FixedEventInfo<int, int, double>;
using EventInfo_BIIII = FixedEventInfo<bool, int, int, int, int>;
using EventInfo_IV = FixedEventInfo<int, engine::Vector3>;
using EventInfo_IIV = FixedEventInfo<int, int, engine::Vector3>;
using EventInfo_IIIV = FixedEventInfo<int, int, int, engine::Vector3>;
using EventInfo_IIIIV = FixedEventInfo<int, int, int, int, engine::Vector3>;
using EventInfo_S = FixedEventInfo<std::string>;

class EventInfo_U : public EventInfo {
public:
    EventInfo_U() = default;
    explicit EventInfo_U(std::vector<engine::Value> objects) : objects(std::move(objects)) {}
    template <class... Fields>
    explicit EventInfo_U(std::tuple<Fields&...> fields) {
        std::apply([&](const auto&... field) { objects = {ToValue(field)...}; }, fields);
    }

    std::vector<std::byte> Serialize() const override;
    void Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) override;
    std::string ToString() const override;
    int IntAt(std::size_t index) override;

    /// Throws past the end.
    engine::Value& Item(std::size_t index);

    /// The first items; there may be more. Throws for an item of another type.
    template <class... Fields>
    void CopyTo(std::tuple<Fields&...> fields) {
        std::size_t index = 0;
        std::apply([&](auto&... field) { (FromValue(Item(index++), field), ...); }, fields);
    }

    std::vector<engine::Value> objects;

private:
    template <class Field>
    static engine::Value ToValue(const Field& field) {
        if constexpr (std::is_enum_v<Field>)
            return static_cast<int>(field);
        else
            return field;
    }
    template <class Field>
    static void FromValue(const engine::Value& value, Field& field) {
        if constexpr (std::is_same_v<Field, engine::Value>)
            field = value;
        else if constexpr (std::is_enum_v<Field>)
            field = static_cast<Field>(value.As<int>());
        else
            field = value.As<Field>();
    }
};
