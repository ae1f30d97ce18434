/*
 * Turns event payloads into bytes for the network and back, and into text for logs. An incoming
 * event enters through CommonDeserialize, which picks a payload class by the range of its id and
 * lets that object fill itself; damage ends in a warning and null. Payloads with fixed fields walk
 * their tuple in order through PutField and TakeField. Both follow the FORMAT of the class, so a
 * change to one needs the same change in the other. EventInfo_U uses the engine's value encoding
 * instead, with its items wrapped in one list.
 */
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

/// How a payload class looks in a log and on the network.
struct Format {
    // {n} stands for the field at position n of the tuple. A text without placeholders logs just
    // the class name.
    std::string_view text;
    // Holds for ints and for bools sent as ints. Doubles and vectors are little-endian whatever
    // this says.
    std::endian intOrder = LittleEndian;
    bool areBoolsInts = false;  // or single bytes
};
// clang-format off
template <class Info> constexpr Format FORMAT;
template <> constexpr Format FORMAT<EventInfo_SimpleEvent> = {"EventInfo_SimpleEvent"};
template <> constexpr Format FORMAT<EventInfo_I> = {"EventInfo_I: int1 = {0}"};
template <> constexpr Format FORMAT<EventInfo_II> = {"EventInfo_II: int1 = {0}, int2 = {1}", BigEndian};
template <> constexpr Format FORMAT<EventInfo_III> = {"EventInfo_III: int1 = {0}, int2 = {1}, int3 = {2} ", BigEndian};
template <> constexpr Format FORMAT<EventInfo_IIII> = {"EventInfo_IIII: int1 = {0}, int2 = {1}, int3 = {2}, int4 = {3}", BigEndian};
template <> constexpr Format FORMAT<EventInfo_B> = {"EventInfo_B: bool1 = {0}"};
// The bool takes four bytes here: 5 and true become 00 00 00 05 00 00 00 01.
template <> constexpr Format FORMAT<EventInfo_IB> = {"EventInfo_IB: int1 = {0}, bool1 = {1}", BigEndian, true};
// Unlike in EventInfo_IB the bool is a single byte, so 1, 2 and true take 4 + 4 + 1 = 9 bytes.
template <> constexpr Format FORMAT<EventInfo_IIB> = {"EventInfo_IIB: int1 = {0}, int2 = {1}, bool1 = {2}", BigEndian};
template <> constexpr Format FORMAT<EventInfo_IID> = {"EventInfo_IID", BigEndian};
template <> constexpr Format FORMAT<EventInfo_BIIII> = {"EventInfo_BIIII", LittleEndian, true};
template <> constexpr Format FORMAT<EventInfo_IV> = {"EventInfo_IV"};
template <> constexpr Format FORMAT<EventInfo_IIV> = {"EventInfo_IIV"};
template <> constexpr Format FORMAT<EventInfo_IIIV> = {"EventInfo_IIIV"};
template <> constexpr Format FORMAT<EventInfo_IIIIV> = {"EventInfo_IIIIV"};
template <> constexpr Format FORMAT<EventInfo_S> = {"EventInfo_S"};
// clang-format on

template <class T>
void PutField(Bytes& bytes, const T& value, const Format& format) {
    if constexpr (std::is_same_v<T, std::string>) {
        // SerializeString doesn't grow its buffer, so the room is made first: "hi" needs 4 bytes
        // for the length and 2 for the text.
        std::size_t index = bytes.size();
        bytes.resize(index + sizeof(int) + value.size());
        EventInfo::SerializeString(value, bytes, index);
    } else if constexpr (std::is_same_v<T, int>) {
        Put(bytes, value, format.intOrder);
    } else if constexpr (std::is_same_v<T, bool>) {
        format.areBoolsInts ? Put(bytes, int{value}, format.intOrder) : Put(bytes, value);
    } else {
        Put(bytes, value, LittleEndian);
    }
}

template <class T>
void TakeField(std::span<const std::byte> bytes, std::size_t& index, T& value, const Format& format) {
    if constexpr (std::is_same_v<T, std::string>) {
        value = EventInfo::DeserializeString(bytes, index);
    } else if constexpr (std::is_same_v<T, bool>) {
        // No byte order is needed for the int form, since an int that isn't zero stays so in
        // either order.
        value = (format.areBoolsInts ? Take<int>(bytes, index) : Take<std::uint8_t>(bytes, index)) != 0;
    } else if constexpr (std::is_same_v<T, engine::Vector3>) {
        // DeserializeVector3 gets a copy of the index, so the step past the vector has to be made
        // here.
        value = EventInfo::DeserializeVector3(bytes, index);
        index += sizeof(value);
    } else {
        value = Take<T>(bytes, index, std::is_same_v<T, int> ? format.intOrder : LittleEndian);
    }
}

/// The class of payload that crosses the network with this id; null when there is none.
std::unique_ptr<EventInfo> PayloadFor(int id) {
    // The tests run upwards, so each bound relies on the ones before it: 50 is a simple event, 150
    // falls through to EventInfo_I and 250 to EventInfo_II. Ids below 10 end up at EventInfo_I
    // too. The test for VehicleEffectRequest has to stay ahead of the range that would otherwise
    // claim it.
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
        engine::LogWarning("Dispatcher: unknown event id ({0})", static_cast<int>(id));
        return nullptr;
    }
    // Only engine::Error counts as damage; other exceptions pass to the caller. A payload that was
    // filled halfway is destroyed on the way out, so nobody sees it.
    try {
        info->Deserialize(bytes, startIndex);
    } catch (const engine::Error& error) {
        engine::LogWarning("Event {0} came damaged: {1}", id, error.what());
        return nullptr;
    }
    return info;
}

void EventInfo::ThrowWrongClass(const char* wanted) const {
    // EventInfo has virtual methods, so typeid gives the class of the actual object and not
    // EventInfo.
    throw engine::Error(engine::Format("the payload is {0}, not {1}", typeid(*this).name(), wanted));
}

Bytes EventInfo::SerializeVector3(engine::Vector3 vector) {
    Bytes bytes;
    Put(bytes, vector, LittleEndian);
    return bytes;
}
engine::Vector3 EventInfo::DeserializeVector3(std::span<const std::byte> bytes, std::size_t startIndex) {
    const auto vector = Take<engine::Vector3>(bytes, startIndex, LittleEndian);
    // One check does for three components: a NaN or an infinity in one of them carries into the
    // sum, and opposite infinities add up to NaN.
    CheckNumber(vector.x + vector.y + vector.z);
    return vector;
}

void EventInfo::SerializeString(std::string_view text, std::span<std::byte> bytes, std::size_t& index) {
    const int length = static_cast<int>(text.size());
    // The index is compared first because the unsigned subtraction would wrap if it lay past the
    // end. With 10 bytes and index 4 there are 6 left, just enough for "hi". Nothing is written
    // before this test has passed.
    if (index > bytes.size() || bytes.size() - index < sizeof(length) + text.size())
        throw engine::Error("no room for a text");
    std::memcpy(bytes.data() + index, &length, sizeof(length));
    std::memcpy(bytes.data() + index + sizeof(length), text.data(), text.size());
    index += sizeof(length) + text.size();
}
std::string EventInfo::DeserializeString(std::span<const std::byte> bytes, std::size_t& index) {
    const auto length = Take<std::uint32_t>(bytes, index, LittleEndian);
    // Take has already moved the index past the length, so the subtraction gives the bytes that
    // remain. In a span of 10 read from 0, a length of 6 fits and 7 throws. A negative length
    // reads as a huge unsigned one and fails here as well.
    if (length > bytes.size() - index) throw engine::Error("a text is longer than its event");
    const std::string text(reinterpret_cast<const char*>(bytes.data()) + index, length);
    if (engine::FindInvalidUtf8(text) != text.npos) throw engine::Error("an event string is not valid UTF-8");
    index += length;
    return text;
}

template <class... Types>
Bytes FixedEventInfo<Types...>::Serialize() const {
    Bytes bytes;
    // The comma fold runs from left to right, which puts the fields in tuple order. An empty tuple
    // gives no bytes.
    std::apply([&](const Types&... value) { (PutField(bytes, value, FORMAT<FixedEventInfo>), ...); }, values);
    return bytes;
}
template <class... Types>
void FixedEventInfo<Types...>::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    // startIndex is this method's own copy and serves as the cursor that the fields share. If a
    // field throws, those before it have already been overwritten. Bytes after the last field are
    // ignored.
    std::apply([&](Types&... value) { (TakeField(bytes, startIndex, value, FORMAT<FixedEventInfo>), ...); },
               values);
}
template <class... Types>
std::string FixedEventInfo<Types...>::ToString() const {
    // Strings and vectors turn into an empty argument, so their contents stay out of the log.
    const auto loggable = [](const auto& value) -> engine::FormatArg {
        if constexpr (std::is_arithmetic_v<std::remove_cvref_t<decltype(value)>>)
            return value;
        else
            return "";
    };
    return std::apply(
        [&](const Types&... value) {
            return engine::Format(FORMAT<FixedEventInfo>.text, loggable(value)...);
        },
        values);
}
template <class... Types>
int FixedEventInfo<Types...>::IntAt(std::size_t index) {
    // The position counts fields of every type, not just ints. An EventInfo_IIB of 4, 9 and true
    // gives 9 at 1 and throws at 2, where the bool is.
    const int* found = nullptr;
    auto look = [&, i = std::size_t(0)](const auto& value) mutable {
        // The types in a tuple are fixed at compile time but the index isn't, so the code visits
        // all fields and remembers the match. A bool doesn't pass for an int here.
        if constexpr (std::is_same_v<decltype(value), const int&>) {
            if (i == index) found = &value;
        }
        ++i;
    };
    std::apply([&](const Types&... value) { (look(value), ...); }, values);
    if (!found) throw engine::Error(engine::Format("the payload has no int at {0}", index));
    return *found;
}

// The method bodies above are visible in this source file alone, so a new combination of types
// needs a line here, and its FORMAT must be specialized before that line.
template class FixedEventInfo<>;
template class FixedEventInfo<int>;
template class FixedEventInfo<int, int>;
template class FixedEventInfo<int, int, int>;
template class FixedEventInfo<int, int, int, int>;
template class FixedEventInfo<bool>;
template class FixedEventInfo<int, bool>;
template class FixedEventInfo<int, int, bool>;
template class FixedEventInfo<int, int, double>;
template class FixedEventInfo<bool, int, int, int, int>;
template class FixedEventInfo<int, engine::Vector3>;
template class FixedEventInfo<int, int, engine::Vector3>;
template class FixedEventInfo<int, int, int, engine::Vector3>;
template class FixedEventInfo<int, int, int, int, engine::Vector3>;
template class FixedEventInfo<std::string>;

Bytes EventInfo_U::Serialize() const {
    engine::Value list = engine::Value::List();
    for (const engine::Value& object : objects)
        list.Add(object);
    return engine::EncodeValue(list);
}
void EventInfo_U::Deserialize(std::span<const std::byte> bytes, std::size_t startIndex) {
    // A subspan that starts past the end is undefined, so the start is clamped: with 5 bytes and a
    // start of 8 the decoder gets an empty span.
    const engine::Value list = engine::DecodeValue(bytes.subspan(std::min(startIndex, bytes.size())));
    // Thrown before the assignment, so the old items survive.
    if (!list.IsList()) throw engine::Error("the payload is not a list");
    objects.assign(list.Items().begin(), list.Items().end());
}
std::string EventInfo_U::ToString() const {
    return "EventInfo_U";
}
int EventInfo_U::IntAt(std::size_t index) {
    return Item(index).As<int>();
}
// The reference points into objects and goes stale when Deserialize replaces them.
engine::Value& EventInfo_U::Item(std::size_t index) {
    if (index >= objects.size()) throw engine::Error(engine::Format("the payload has no item {0}", index));
    return objects[index];
}
