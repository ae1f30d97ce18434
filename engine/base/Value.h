// Dynamically typed values, as carried by JSON, content, preferences and the network.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeindex>
#include <utility>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"

namespace engine {

/// A variant: none, a number that keeps its width, a string, a vector, a list, a table or a game object.
/// Lists and tables have reference semantics: copies of a Value share them. Tables keep insertion order.
/// Strings are UTF-8 and immutable.
class Value {
public:
    ENGINE_NESTED_ENUM(Kind, None, Bool, Byte, Int, Long, Float, Double, Text, Vector2, Vector3, Quaternion,
                       List, Table, Object)
    using Member = std::pair<std::string, Value>;

    Value() = default;
    Value(std::nullptr_t) {}
    Value(std::same_as<bool> auto value) : kind(Kind::Bool), integer(value) {}  // and never a pointer
    Value(std::uint8_t value) : kind(Kind::Byte), integer(value) {}
    Value(std::int32_t value) : kind(Kind::Int), integer(value) {}
    Value(std::int64_t value) : kind(Kind::Long), integer(value) {}
    Value(float value) : kind(Kind::Float), real(value) {}
    Value(double value) : kind(Kind::Double), real(value) {}
    Value(std::string_view text);
    Value(const std::string& text) : Value(std::string_view(text)) {}
    Value(const char* text) : Value(std::string_view(text)) {}
    Value(engine::Vector2 value);
    Value(engine::Vector3 value);
    Value(engine::Quaternion value);
    /// An object of the game, shared; the network sends it by its registered type.
    template <class T>
    Value(std::shared_ptr<T> object) : Value(std::shared_ptr<void>(std::move(object)), typeid(T)) {}

    /// A new empty list or table, or one with this content.
    static Value List(std::initializer_list<Value> items = {});
    static Value Table(std::initializer_list<Member> members = {});

    Value(const Value& other) : kind(other.kind), integer(other.integer) {
        if (kind >= Kind::Text) Share();
    }
    Value(Value&& other) noexcept : kind(std::exchange(other.kind, Kind::None)), integer(other.integer) {}
    Value& operator=(Value other) noexcept {
        std::swap(kind, other.kind);
        std::swap(integer, other.integer);
        return *this;
    }
    ~Value() {
        if (kind >= Kind::Text) Release();
    }

    Kind GetKind() const { return kind; }
    bool IsNone() const { return kind == Kind::None; }
    bool IsNumber() const { return kind >= Kind::Byte && kind <= Kind::Double; }
    bool IsText() const { return kind == Kind::Text; }
    bool IsList() const { return kind == Kind::List; }
    bool IsTable() const { return kind == Kind::Table; }

    /// The content, which must have exactly that type: throws otherwise. T is bool, std::uint8_t,
    /// std::int32_t, std::int64_t, float, double, std::string_view, a vector or Quaternion.
    template <class T>
    T As() const;
    /// The object, which must have exactly this class.
    template <class T>
    std::shared_ptr<T> AsObject() const {
        return std::static_pointer_cast<T>(ObjectOf(typeid(T)));
    }
    template <class T>
    bool HoldsObject() const {
        return HoldsObject(typeid(T));
    }

    /// Converts any number to the requested type, saturating and truncating; `fallback` when it is not a
    /// number.
    std::int32_t ToInt(std::int32_t fallback = 0) const;
    std::int64_t ToLong(std::int64_t fallback = 0) const;
    float ToFloat(float fallback = 0) const;
    double ToDouble(double fallback = 0) const;
    bool ToBool(bool fallback = false) const;
    /// The string, or `fallback` for other kinds. The view lives as long as this value.
    std::string_view ToText(std::string_view fallback = {}) const;

    /// Lists and tables; every other kind has size 0 and no members.
    std::size_t Size() const;
    /// The item or member at an index; none beyond the end.
    const Value& operator[](std::size_t index) const;
    const Value& operator[](int index) const { return (*this)[static_cast<std::size_t>(index)]; }
    /// The member with that key; none when there is none.
    const Value& operator[](std::string_view key) const;
    const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    bool Has(std::string_view key) const;
    std::string_view KeyAt(std::size_t index) const;

    /// Mutators of a list or table, visible to all who share it. They throw for other kinds.
    void Add(Value item);
    void Insert(std::size_t index, Value item);
    void SetAt(std::size_t index, Value item);
    void RemoveAt(std::size_t index);
    /// Replaces the member in its place, or adds it at the end.
    void Set(std::string_view key, Value member);
    /// Returns whether the key existed.
    bool Remove(std::string_view key);
    void Clear();

    /// `for (const Value& item : list.Items())`, `for (const auto& [key, value] : table.Members())`; empty
    /// for every other kind. Do not modify the container while iterating.
    std::span<const Value> Items() const;
    std::span<const Member> Members() const;

    /// A deep copy; only strings and game objects stay shared.
    Value Copy() const;
    /// The same kind and content, members in the same order.
    friend bool operator==(const Value& a, const Value& b);

private:
    struct Block;  // the reference-counted content of a text, vector, list, table or object
    struct TextBlock;
    struct VectorBlock;
    struct ListBlock;
    struct TableBlock;
    struct ObjectBlock;
    Value(std::shared_ptr<void> object, std::type_index type);
    std::shared_ptr<void> ObjectOf(std::type_index type) const;
    bool HoldsObject(std::type_index type) const;
    void Share() const;
    void Release();
    ListBlock& OwnList();
    TableBlock& OwnTable();
    static void CheckIndex(std::size_t index, std::size_t size);

    Kind kind = Kind::None;
    union {                        // copied and moved as the integer, which is as wide as the others
        std::int64_t integer = 0;  // also of Bool
        double real;               // also of Float
        Block* block;
    };
};

}  // namespace engine
