// Event payloads. The classes are named after their fields: I an int, B a bool, S a string, V a vector, D a double, U a
// list of values of any type.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Value.h"
#include "game/app/EventId.h"

class EventInfo {
public:
    virtual ~EventInfo() = default;

    /// The payload's bytes for the network; none for a payload without data.
    virtual std::vector<std::byte> Serialize() const = 0;
    /// Fills the fields from the bytes after `startIndex`. Throws when there are too few.
    virtual void Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) = 0;
    /// For logs.
    virtual std::string ToString() const = 0;

    /// Downcasts the payload; throws when it has another type.
    template <class T>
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

#define EVENT_INFO_OPERATIONS                                                            \
    std::vector<std::byte> Serialize() const override;                                   \
    void Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) override; \
    std::string ToString() const override;

class EventInfo_SimpleEvent : public EventInfo {
public:
    EVENT_INFO_OPERATIONS
};

class EventInfo_I : public EventInfo {
public:
    EventInfo_I() = default;
    explicit EventInfo_I(int int1) : int1(int1) {}
    EVENT_INFO_OPERATIONS

    int int1 = 0;
};

class EventInfo_II : public EventInfo {
public:
    EventInfo_II() = default;
    EventInfo_II(int int1, int int2) : int1(int1), int2(int2) {}
    EVENT_INFO_OPERATIONS

    int int1 = 0, int2 = 0;
};

class EventInfo_III : public EventInfo {
public:
    EventInfo_III() = default;
    EventInfo_III(int int1, int int2, int int3) : int1(int1), int2(int2), int3(int3) {}
    EVENT_INFO_OPERATIONS

    int int1 = 0, int2 = 0, int3 = 0;
};

class EventInfo_IIII : public EventInfo {
public:
    EventInfo_IIII() = default;
    EventInfo_IIII(int int1, int int2, int int3, int int4) : int1(int1), int2(int2), int3(int3), int4(int4) {}
    EVENT_INFO_OPERATIONS

    int int1 = 0, int2 = 0, int3 = 0, int4 = 0;
};

class EventInfo_B : public EventInfo {
public:
    EventInfo_B() = default;
    explicit EventInfo_B(bool bool1) : bool1(bool1) {}
    EVENT_INFO_OPERATIONS

    bool bool1 = false;
};

class EventInfo_IB : public EventInfo {
public:
    EventInfo_IB() = default;
    EventInfo_IB(int int1, bool bool1) : int1(int1), bool1(bool1) {}
    EVENT_INFO_OPERATIONS

    int int1 = 0;
    bool bool1 = false;
};

class EventInfo_IIB : public EventInfo {
public:
    EventInfo_IIB() = default;
    EventInfo_IIB(int int1, int int2, bool bool1) : int1(int1), int2(int2), bool1(bool1) {}
    EVENT_INFO_OPERATIONS

    int int1 = 0, int2 = 0;
    bool bool1 = false;
};

class EventInfo_IID : public EventInfo {
public:
    EventInfo_IID() = default;
    EventInfo_IID(int int1, int int2, double dbl1) : int1(int1), int2(int2), dbl1(dbl1) {}
    EVENT_INFO_OPERATIONS

    int int1 = 0, int2 = 0;
    double dbl1 = 0;
};

class EventInfo_BIIII : public EventInfo {
public:
    EventInfo_BIIII() = default;
    EventInfo_BIIII(bool bool1, int int1, int int2, int int3, int int4)
        : bool1(bool1), int1(int1), int2(int2), int3(int3), int4(int4) {}
    EVENT_INFO_OPERATIONS

    static constexpr int SIZE = 20;
    bool bool1 = false;
    int int1 = 0, int2 = 0, int3 = 0, int4 = 0;
};

class EventInfo_IV : public EventInfo {
public:
    EventInfo_IV() = default;
    EventInfo_IV(int int1, engine::Vector3 vector) : int1(int1), vector(vector) {}
    EVENT_INFO_OPERATIONS

    int int1 = 0;
    engine::Vector3 vector;
};

class EventInfo_IIV : public EventInfo {
public:
    EventInfo_IIV() = default;
    EventInfo_IIV(int int1, int int2, engine::Vector3 vector) : int1(int1), int2(int2), vector(vector) {}
    EVENT_INFO_OPERATIONS

    static constexpr int SIZE = 20;
    int int1 = 0, int2 = 0;
    engine::Vector3 vector;
};

class EventInfo_IIIV : public EventInfo {
public:
    EventInfo_IIIV() = default;
    EventInfo_IIIV(int int1, int int2, int int3, engine::Vector3 vector)
        : int1(int1), int2(int2), int3(int3), vector(vector) {}
    EVENT_INFO_OPERATIONS

    static constexpr int SIZE = 24;
    int int1 = 0, int2 = 0, int3 = 0;
    engine::Vector3 vector;
};

class EventInfo_IIIIV : public EventInfo {
public:
    EventInfo_IIIIV() = default;
    EventInfo_IIIIV(int int1, int int2, int int3, int int4, engine::Vector3 vector)
        : int1(int1), int2(int2), int3(int3), int4(int4), vector(vector) {}
    EVENT_INFO_OPERATIONS

    static constexpr int SIZE = 28;
    int int1 = 0, int2 = 0, int3 = 0, int4 = 0;
    engine::Vector3 vector;
};

class EventInfo_S : public EventInfo {
public:
    EventInfo_S() = default;
    explicit EventInfo_S(std::string str1) : str1(std::move(str1)) {}
    EVENT_INFO_OPERATIONS

    std::string str1;
};

class EventInfo_U : public EventInfo {
public:
    EventInfo_U() = default;
    explicit EventInfo_U(std::vector<engine::Value> objects) : objects(std::move(objects)) {}
    EVENT_INFO_OPERATIONS

    /// Throws past the end.
    engine::Value& Item(std::size_t index);

    std::vector<engine::Value> objects;
};

#undef EVENT_INFO_OPERATIONS
