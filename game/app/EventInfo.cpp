#include "game/app/EventInfo.h"

#include <cstring>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/rooms/Encoding.h"
#include "game/util/RealtimeBytes.h"

using Bytes = std::vector<std::byte>;
using namespace RealtimeBytes;

namespace {

constexpr std::endian LittleEndian = std::endian::little, BigEndian = std::endian::big;

// Only the byte order of ints depends on the payload class.
template <std::endian order>
void PutField(Bytes& bytes, int value) {
    Put(bytes, value, order);
}
template <std::endian, class T>
void PutField(Bytes& bytes, const T& value) {
    Put(bytes, value, LittleEndian);
}
template <std::endian order, class T>
void TakeField(std::span<const std::byte> bytes, std::size_t& index, T& value) {
    if constexpr (std::is_same_v<T, bool>)
        value = Take<std::uint8_t>(bytes, index) != 0;
    else
        value = Take<T>(bytes, index, std::is_same_v<T, int> ? order : LittleEndian);
    if constexpr (std::is_same_v<T, engine::Vector3>) CheckNumber(value.x + value.y + value.z);
}

template <std::endian order, class... Fields>
Bytes Write(const Fields&... fields) {
    Bytes bytes;
    (PutField<order>(bytes, fields), ...);
    return bytes;
}
template <std::endian order, class... Fields>
void Read(std::span<const std::byte> bytes, std::size_t index, Fields&... fields) {
    (TakeField<order>(bytes, index, fields), ...);
}

/// The class of payload that crosses the network with this id; null when there is none.
std::unique_ptr<EventInfo> PayloadFor(int id) {
    if (id >= 10 && id < 100) return std::make_unique<EventInfo_SimpleEvent>();
    // Carries an effect, unlike the other ids in its range.
    if (id == static_cast<int>(EventId::VehicleEffectRequest)) return std::make_unique<EventInfo_U>();
    if (id < 200) return std::make_unique<EventInfo_I>();
    if (id < 300) return std::make_unique<EventInfo_II>();
    if (id < 400) return std::make_unique<EventInfo_IIV>();
    if (id < 500) return std::make_unique<EventInfo_IV>();
    if (id < 600) return std::make_unique<EventInfo_III>();
    if (id < 700) return std::make_unique<EventInfo_IIIV>();
    if (id < 800) return std::make_unique<EventInfo_S>();
    if (id < 900) return std::make_unique<EventInfo_IIII>();
    if (id < 1000) return std::make_unique<EventInfo_B>();
    if (id < 1100) return std::make_unique<EventInfo_IID>();
    if (id < 1300) return std::make_unique<EventInfo_IB>();
    if (id < 1400) return std::make_unique<EventInfo_IIIIV>();
    if (id < 1500) return std::make_unique<EventInfo_BIIII>();
    if (id < 1700) return std::make_unique<EventInfo_U>();
    if (id < 1800) return std::make_unique<EventInfo_IIB>();
    return nullptr;
}

}  // namespace

std::unique_ptr<EventInfo> EventInfo::CommonDeserialize(EventId id, std::span<const std::byte> bytes,
                                                        std::size_t startIndex) {
    std::unique_ptr<EventInfo> info = PayloadFor(static_cast<int>(id));
    if (!info) {
        engine::LogError("Dispatcher: unknown event id ({0})", static_cast<int>(id));
        return nullptr;
    }
    try {
        info->Deserialize(bytes, startIndex);
    } catch (const engine::Error& error) {
        engine::LogWarning("Event {0} came damaged: {1}", id, error.what());
        return nullptr;
    }
    return info;
}

void EventInfo::ThrowWrongClass(const char* wanted) const {
    throw engine::Error(engine::Format("the payload is {0}, not {1}", typeid(*this).name(), wanted));
}

Bytes EventInfo::SerializeVector3(engine::Vector3 vector) {
    return Write<LittleEndian>(vector);
}
engine::Vector3 EventInfo::DeserializeVector3(std::span<const std::byte> bytes, std::size_t startIndex) {
    engine::Vector3 vector;
    Read<LittleEndian>(bytes, startIndex, vector);
    return vector;
}

void EventInfo::SerializeString(std::string_view text, std::span<std::byte> bytes, std::size_t& index) {
    const int length = static_cast<int>(text.size());
    if (index > bytes.size() || bytes.size() - index < sizeof(length) + text.size())
        throw engine::Error("no room for a text");
    std::memcpy(bytes.data() + index, &length, sizeof(length));
    std::memcpy(bytes.data() + index + sizeof(length), text.data(), text.size());
    index += sizeof(length) + text.size();
}
std::string EventInfo::DeserializeString(std::span<const std::byte> bytes, std::size_t& index) {
    const auto length = Take<std::uint32_t>(bytes, index, LittleEndian);
    if (length > bytes.size() - index) throw engine::Error("a text is longer than its event");
    const std::string text(reinterpret_cast<const char*>(bytes.data()) + index, length);
    if (engine::FindInvalidUtf8(text) != text.npos) throw engine::Error("an event string is not valid UTF-8");
    index += length;
    return text;
}

Bytes EventInfo_SimpleEvent::Serialize() const {
    return {};
}
void EventInfo_SimpleEvent::Deserialize(std::span<const std::byte>, std::size_t) {}
std::string EventInfo_SimpleEvent::ToString() const {
    return "EventInfo_SimpleEvent";
}

Bytes EventInfo_I::Serialize() const {
    return Write<LittleEndian>(int1);
}
void EventInfo_I::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    Read<LittleEndian>(bytes, startIndex, int1);
}
std::string EventInfo_I::ToString() const {
    return engine::Format("EventInfo_I: int1 = {0}", int1);
}

Bytes EventInfo_II::Serialize() const {
    return Write<BigEndian>(int1, int2);
}
void EventInfo_II::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    Read<BigEndian>(bytes, startIndex, int1, int2);
}
std::string EventInfo_II::ToString() const {
    return engine::Format("EventInfo_II: int1 = {0}, int2 = {1}", int1, int2);
}

Bytes EventInfo_III::Serialize() const {
    return Write<BigEndian>(int1, int2, int3);
}
void EventInfo_III::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    Read<BigEndian>(bytes, startIndex, int1, int2, int3);
}
std::string EventInfo_III::ToString() const {
    return engine::Format("EventInfo_III: int1 = {0}, int2 = {1}, int3 = {2} ", int1, int2, int3);
}

Bytes EventInfo_IIII::Serialize() const {
    return Write<BigEndian>(int1, int2, int3, int4);
}
void EventInfo_IIII::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    Read<BigEndian>(bytes, startIndex, int1, int2, int3, int4);
}
std::string EventInfo_IIII::ToString() const {
    return engine::Format("EventInfo_IIII: int1 = {0}, int2 = {1}, int3 = {2}, int4 = {3}", int1, int2, int3,
                          int4);
}

Bytes EventInfo_B::Serialize() const {
    return Write<LittleEndian>(bool1);
}
void EventInfo_B::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    Read<LittleEndian>(bytes, startIndex, bool1);
}
std::string EventInfo_B::ToString() const {
    return engine::Format("EventInfo_B: bool1 = {0}", bool1);
}

Bytes EventInfo_IB::Serialize() const {
    return Write<BigEndian>(int1, int{bool1});
}
void EventInfo_IB::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    int flag = 0;
    Read<BigEndian>(bytes, startIndex, int1, flag);
    bool1 = flag != 0;
}
std::string EventInfo_IB::ToString() const {
    return engine::Format("EventInfo_IB: int1 = {0}, bool1 = {1}", int1, bool1);
}

Bytes EventInfo_IIB::Serialize() const {
    return Write<BigEndian>(int1, int2, bool1);
}
void EventInfo_IIB::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    Read<BigEndian>(bytes, startIndex, int1, int2, bool1);
}
std::string EventInfo_IIB::ToString() const {
    return engine::Format("EventInfo_IIB: int1 = {0}, int2 = {1}, bool1 = {2}", int1, int2, bool1);
}

Bytes EventInfo_IID::Serialize() const {
    return Write<BigEndian>(int1, int2, dbl1);
}
void EventInfo_IID::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    Read<BigEndian>(bytes, startIndex, int1, int2, dbl1);
}
std::string EventInfo_IID::ToString() const {
    return "EventInfo_IID";
}

Bytes EventInfo_BIIII::Serialize() const {
    return Write<LittleEndian>(int{bool1}, int1, int2, int3, int4);
}
void EventInfo_BIIII::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    int flag = 0;
    Read<LittleEndian>(bytes, startIndex, flag, int1, int2, int3, int4);
    bool1 = flag != 0;
}
std::string EventInfo_BIIII::ToString() const {
    return "EventInfo_BIIII";
}

Bytes EventInfo_IV::Serialize() const {
    return Write<LittleEndian>(int1, vector);
}
void EventInfo_IV::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    Read<LittleEndian>(bytes, startIndex, int1, vector);
}
std::string EventInfo_IV::ToString() const {
    return "EventInfo_IV";
}

Bytes EventInfo_IIV::Serialize() const {
    return Write<LittleEndian>(int1, int2, vector);
}
void EventInfo_IIV::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    Read<LittleEndian>(bytes, startIndex, int1, int2, vector);
}
std::string EventInfo_IIV::ToString() const {
    return "EventInfo_IIV";
}

Bytes EventInfo_IIIV::Serialize() const {
    return Write<LittleEndian>(int1, int2, int3, vector);
}
void EventInfo_IIIV::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    Read<LittleEndian>(bytes, startIndex, int1, int2, int3, vector);
}
std::string EventInfo_IIIV::ToString() const {
    return "EventInfo_IIIV";
}

Bytes EventInfo_IIIIV::Serialize() const {
    return Write<LittleEndian>(int1, int2, int3, int4, vector);
}
void EventInfo_IIIIV::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    Read<LittleEndian>(bytes, startIndex, int1, int2, int3, int4, vector);
}
std::string EventInfo_IIIIV::ToString() const {
    return "EventInfo_IIIIV";
}

Bytes EventInfo_S::Serialize() const {
    Bytes bytes(sizeof(int) + str1.size());
    std::size_t index = 0;
    SerializeString(str1, bytes, index);
    return bytes;
}
void EventInfo_S::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    str1 = DeserializeString(bytes, startIndex);
}
std::string EventInfo_S::ToString() const {
    return "EventInfo_S";
}

Bytes EventInfo_U::Serialize() const {
    engine::Value list = engine::Value::List();
    for (const engine::Value& object : objects)
        list.Add(object);
    return engine::EncodeValue(list);
}
void EventInfo_U::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    const engine::Value list = engine::DecodeValue(bytes.subspan(std::min(startIndex, bytes.size())));
    if (!list.IsList()) throw engine::Error("the payload is not a list");
    objects.assign(list.Items().begin(), list.Items().end());
}
std::string EventInfo_U::ToString() const {
    return "EventInfo_U";
}
engine::Value& EventInfo_U::Item(std::size_t index) {
    if (index >= objects.size()) throw engine::Error(engine::Format("the payload has no item {0}", index));
    return objects[index];
}
