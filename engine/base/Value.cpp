/*
 * Keeps booleans and numbers inline in one 64-bit field, while text, vectors, lists, tables and
 * objects live in a heap block with a reference count. Copies share the block, and the last Value
 * to let go destroys it by the type its kind implies, so kind and block must always agree. Lenient
 * readers give a fallback or an empty result for the wrong kind; As, ObjectOf and the mutators
 * throw instead. Mutators write into the shared block without a lock, so a list or table must not
 * be changed on one thread while another uses it.
 */
#include "engine/base/Value.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <limits>
#include <string>
#include <vector>

#include "engine/base/Object.h"
#include "engine/base/OrderedMap.h"

namespace engine {

// The reference count is atomic: values are parsed on worker threads and then handed over, and share their
// strings.
struct Value::Block {
    // Starts at one for the Value that creates the block, which therefore does not call Share.
    std::atomic<int> references{1};
};

namespace {

// The kind that As demands for a C++ type; a type without a specialization below maps to None.
template <class T>
constexpr Value::Kind kKindOf = Value::Kind::None;
template <>
constexpr Value::Kind kKindOf<bool> = Value::Kind::Bool;
template <>
constexpr Value::Kind kKindOf<std::uint8_t> = Value::Kind::Byte;
template <>
constexpr Value::Kind kKindOf<std::int32_t> = Value::Kind::Int;
template <>
constexpr Value::Kind kKindOf<std::int64_t> = Value::Kind::Long;
template <>
constexpr Value::Kind kKindOf<float> = Value::Kind::Float;
template <>
constexpr Value::Kind kKindOf<double> = Value::Kind::Double;
template <>
constexpr Value::Kind kKindOf<std::string_view> = Value::Kind::Text;
template <>
constexpr Value::Kind kKindOf<Vector2> = Value::Kind::Vector2;
template <>
constexpr Value::Kind kKindOf<Vector3> = Value::Kind::Vector3;
template <>
constexpr Value::Kind kKindOf<Quaternion> = Value::Kind::Quaternion;

// Casting a double that is out of range is undefined, so the limits are handled first: 1e300 gives
// the maximum, and -2.9 is truncated to -2.
template <class To>
To Saturate(double value) {
    // NaN fails both comparisons below and would otherwise reach the cast.
    if (std::isnan(value)) return 0;
    // INT64_MAX is not representable as a double; it rounds up.
    if (value >= static_cast<double>(std::numeric_limits<To>::max())) return std::numeric_limits<To>::max();
    if (value <= static_cast<double>(std::numeric_limits<To>::min())) return std::numeric_limits<To>::min();
    return static_cast<To>(value);
}

}  // namespace

// The characters have no terminator; size alone marks their end.
struct Value::TextBlock : Block {
    std::size_t size;
    char* Text() { return reinterpret_cast<char*>(this + 1); }  // behind the block, in the same memory
};
// Serves all three vector kinds. Shorter vectors leave the remaining parts zero, which lets
// equality compare all four.
struct Value::VectorBlock : Block {
    explicit VectorBlock(engine::Quaternion parts) : parts(parts) {}
    engine::Quaternion parts;
};
struct Value::ListBlock : Block {
    std::vector<Value> items;
};
struct Value::TableBlock : Block {
    OrderedMap<std::string, Value> members;
};
// The pointer is untyped, so the type is kept beside it to check every cast back.
struct Value::ObjectBlock : Block {
    ObjectBlock(std::shared_ptr<void> object, std::type_index type) : object(std::move(object)), type(type) {}
    std::shared_ptr<void> object;
    std::type_index type;
};

Value::Value(std::string_view text) : kind(Kind::Text) {
    // One raw allocation holds the block and its characters, so Release must pair it with a plain
    // operator delete.
    auto* made = new (::operator new(sizeof(TextBlock) + text.size())) TextBlock();
    made->size = text.size();
    // An empty view may hold a null pointer, which memcpy does not accept even for zero bytes.
    if (!text.empty()) std::memcpy(made->Text(), text.data(), text.size());
    block = made;
}
Value::Value(engine::Vector2 v) : kind(Kind::Vector2) {
    block = new VectorBlock({v.x, v.y, 0, 0});
}
Value::Value(engine::Vector3 v) : kind(Kind::Vector3) {
    block = new VectorBlock({v.x, v.y, v.z, 0});
}
Value::Value(engine::Quaternion q) : kind(Kind::Quaternion) {
    block = new VectorBlock(q);
}
Value::Value(std::shared_ptr<void> object, std::type_index type) {
    // A null pointer leaves the value None, so a value of kind Object has a non-null pointer.
    if (!object) return;
    block = new ObjectBlock(std::move(object), type);
    kind = Kind::Object;
}

Value Value::List(std::initializer_list<Value> items) {
    Value list;
    // The kind changes only once the block exists: if the allocation throws, the list is still
    // None and its destructor has nothing to release.
    auto* made = new ListBlock;
    list.block = made;
    list.kind = Kind::List;
    made->items.assign(items);
    return list;
}
Value Value::Table(std::initializer_list<Member> members) {
    Value table;
    table.block = new TableBlock;
    table.kind = Kind::Table;
    // Going through Set means that a repeated key keeps its first position and takes the last
    // value.
    for (const auto& [key, value] : members)
        table.Set(key, value);
    return table;
}

// Relaxed order is enough, because the caller already holds a reference and the block cannot
// vanish meanwhile.
void Value::Share() const {
    block->references.fetch_add(1, std::memory_order_relaxed);
}

// Requires a kind that has a block, and leaves kind and block as they were, so it suits only a
// value that is itself going away. The acquire order makes writes by owners that let go earlier
// visible before the content is destroyed.
void Value::Release() {
    // A sole owner, the usual case, can skip the atomic decrement.
    if (block->references.load(std::memory_order_acquire) != 1 &&
        block->references.fetch_sub(1, std::memory_order_acq_rel) != 1)
        return;
    // Block has no virtual destructor, so the kind has to select the real type.
    switch (kind) {
        case Kind::Text:
            static_cast<TextBlock*>(block)->~TextBlock();
            ::operator delete(block);
            break;
        case Kind::List:
            delete static_cast<ListBlock*>(block);
            break;
        case Kind::Table:
            delete static_cast<TableBlock*>(block);
            break;
        case Kind::Object:
            delete static_cast<ObjectBlock*>(block);
            break;
        default:
            delete static_cast<VectorBlock*>(block);
            break;
    }
}

template <class T>
T Value::As() const {
    if (kind != kKindOf<T>)
        throw Error("a value is " + std::string(NameOf(kind)) + ", not " + std::string(NameOf(kKindOf<T>)));
    // A Float is stored widened to double, so narrowing it here restores the original value.
    if constexpr (std::is_floating_point_v<T>)
        return static_cast<T>(real);
    else if constexpr (std::is_integral_v<T>)
        return static_cast<T>(integer);
    else if constexpr (std::is_same_v<T, std::string_view>)
        return ToText();
    else {
        const engine::Quaternion& parts = static_cast<VectorBlock*>(block)->parts;
        if constexpr (std::is_same_v<T, engine::Vector2>)
            return {parts.x, parts.y};
        else if constexpr (std::is_same_v<T, engine::Vector3>)
            return {parts.x, parts.y, parts.z};
        else
            return parts;
    }
}
// The template's body is visible only here, so other sources link against these instantiations. T
// is deduced from the return type.
template bool Value::As() const;
template std::uint8_t Value::As() const;
template std::int32_t Value::As() const;
template std::int64_t Value::As() const;
template float Value::As() const;
template double Value::As() const;
template std::string_view Value::As() const;
template Vector2 Value::As() const;
template Vector3 Value::As() const;
template Quaternion Value::As() const;

// The class must match exactly, even for a base class: a void pointer carries no information for
// adjusting it to a base.
std::shared_ptr<void> Value::ObjectOf(std::type_index type) const {
    if (kind != Kind::Object) throw Error("a value is " + std::string(NameOf(kind)) + ", not an object");
    const auto& held = *static_cast<ObjectBlock*>(block);
    if (held.type != type) throw Error("a value holds an object of another class");
    return held.object;
}
bool Value::HoldsObject(std::type_index type) const {
    return kind == Kind::Object && static_cast<ObjectBlock*>(block)->type == type;
}

// A Bool is not a number and gives the fallback. A Long beyond 2^53 may be rounded.
double Value::ToDouble(double fallback) const {
    switch (kind) {
        case Kind::Byte:
        case Kind::Int:
        case Kind::Long:
            return static_cast<double>(integer);
        case Kind::Float:
        case Kind::Double:
            return real;
        default:
            return fallback;
    }
}
float Value::ToFloat(float fallback) const {
    return IsNumber() ? static_cast<float>(ToDouble()) : fallback;
}
std::int64_t Value::ToLong(std::int64_t fallback) const {
    if (!IsNumber()) return fallback;
    // The kinds up to Long hold integers, which are returned directly; a detour through double
    // would lose digits beyond 2^53.
    return kind <= Kind::Long ? integer : Saturate<std::int64_t>(ToDouble());
}
std::int32_t Value::ToInt(std::int32_t fallback) const {
    using Limits = std::numeric_limits<std::int32_t>;
    if (!IsNumber()) return fallback;
    // Clamps after widening, so a Double of 3e9 becomes the Long 3000000000 and then 2147483647.
    return static_cast<std::int32_t>(std::clamp<std::int64_t>(ToLong(), Limits::min(), Limits::max()));
}
// Numbers are not taken for truth values: an Int of 1 gives the fallback.
bool Value::ToBool(bool fallback) const {
    return kind == Kind::Bool ? integer != 0 : fallback;
}
std::string_view Value::ToText(std::string_view fallback) const {
    if (kind != Kind::Text) return fallback;
    auto* text = static_cast<TextBlock*>(block);
    return {text->Text(), text->size};
}

std::span<const Value> Value::Items() const {
    if (kind != Kind::List) return {};
    return static_cast<ListBlock*>(block)->items;
}
std::span<const Value::Member> Value::Members() const {
    if (kind != Kind::Table) return {};
    return static_cast<TableBlock*>(block)->members.Items();
}
std::size_t Value::Size() const {
    return kind == Kind::Table ? Members().size() : Items().size();
}

// Returns a reference, so a miss needs a lasting empty value. This also lets look-ups be chained
// through a missing member. A negative int index wraps to a huge one and ends here too.
const Value& Value::operator[](std::size_t index) const {
    static const Value none = {};
    if (index >= Size()) return none;
    return kind == Kind::Table ? Members()[index].second : Items()[index];
}
const Value& Value::operator[](std::string_view key) const {
    static const Value none{};
    const Value* found = kind == Kind::Table ? static_cast<TableBlock*>(block)->members.Find(key) : nullptr;
    return found ? *found : none;
}
bool Value::Has(std::string_view key) const {
    return kind == Kind::Table && static_cast<TableBlock*>(block)->members.Has(key);
}
// A list has no members, so it gives an empty key for every index.
std::string_view Value::KeyAt(std::size_t index) const {
    return index < Members().size() ? std::string_view(Members()[index].first) : std::string_view();
}

// Returns the shared block itself and not a private copy, which is how a change reaches every
// Value that shares it.
Value::ListBlock& Value::OwnList() {
    if (kind != Kind::List) throw Error("a value is " + std::string(NameOf(kind)) + ", not a list");
    return *static_cast<ListBlock*>(block);
}
Value::TableBlock& Value::OwnTable() {
    if (kind != Kind::Table) throw Error("a value is " + std::string(NameOf(kind)) + ", not a table");
    return *static_cast<TableBlock*>(block);
}
void Value::CheckIndex(std::size_t index, std::size_t size) {
    if (index >= size) throw Error("index " + std::to_string(index) + " is out of range");
}

void Value::Add(Value item) {
    OwnList().items.push_back(std::move(item));
}
void Value::Insert(std::size_t index, Value item) {
    auto& items = OwnList().items;
    // One more than the size admits the end as a position: with three items, index 3 appends and 4
    // throws.
    CheckIndex(index, items.size() + 1);
    items.insert(items.begin() + static_cast<std::ptrdiff_t>(index), std::move(item));
}
// In a table this replaces the value at that position and keeps its key. Kinds other than list and
// table throw in OwnList.
void Value::SetAt(std::size_t index, Value item) {
    if (kind == Kind::Table) {
        CheckIndex(index, Size());
        OwnTable().members.begin()[static_cast<std::ptrdiff_t>(index)].second = std::move(item);
    } else {
        auto& items = OwnList().items;
        CheckIndex(index, items.size());
        items[index] = std::move(item);
    }
}
void Value::RemoveAt(std::size_t index) {
    // Kinds without items have size 0, so they already throw here, with the message about the
    // index.
    CheckIndex(index, Size());
    if (kind == Kind::Table) {
        OwnTable().members.RemoveAt(index);
    } else {
        auto& items = OwnList().items;
        items.erase(items.begin() + static_cast<std::ptrdiff_t>(index));
    }
}
void Value::Set(std::string_view key, Value member) {
    OwnTable().members.Set(key, std::move(member));
}
bool Value::Remove(std::string_view key) {
    return OwnTable().members.Remove(key);
}
void Value::Clear() {
    if (kind == Kind::Table)
        OwnTable().members.Clear();
    else
        OwnList().items.clear();
}

// Recurses into nested lists and tables, so a container must not contain itself, directly or
// through others.
Value Value::Copy() const {
    if (kind == Kind::List) {
        Value copy = List();
        for (const Value& item : Items())
            copy.Add(item.Copy());
        return copy;
    }
    if (kind == Kind::Table) {
        Value copy = Table();
        for (const auto& [key, value] : Members())
            copy.Set(key, value.Copy());
        return copy;
    }
    // Numbers are copied inline. The remaining blocks are shared, which goes unnoticed because no
    // mutator changes a text, a vector or which object is held.
    return *this;
}

// Kinds are compared first, so an Int of 1 differs from a Long of 1. Lists and tables recurse
// through their elements, and tables with the same members in another order differ.
bool operator==(const Value& a, const Value& b) {
    using Kind = Value::Kind;
    if (a.kind != b.kind) return false;
    switch (a.kind) {
        case Kind::None:
            return true;
        case Kind::Bool:
        case Kind::Byte:
        case Kind::Int:
        case Kind::Long:
            return a.integer == b.integer;
        case Kind::Float:
        case Kind::Double:
            // A NaN is unequal even to itself, and so is a list that contains one.
            return a.real == b.real;
        case Kind::Text:
            return a.ToText() == b.ToText();
        case Kind::List:
            return std::ranges::equal(a.Items(), b.Items());
        case Kind::Table:
            return std::ranges::equal(a.Members(), b.Members());
        case Kind::Object:
            // Objects are equal by identity; their content is not looked at.
            return static_cast<Value::ObjectBlock*>(a.block)->object ==
                   static_cast<Value::ObjectBlock*>(b.block)->object;
        default:
            return static_cast<Value::VectorBlock*>(a.block)->parts ==
                   static_cast<Value::VectorBlock*>(b.block)->parts;
    }
}

}  // namespace engine
