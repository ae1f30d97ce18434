// Serialization of stored fields for every supported type: bool, numbers, strings, enumerations, vectors,
// colours, lists, records, handles to scene objects and components, and assets. To support a new type,
// declare a ReadField and a WriteField overload beside it.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeindex>
#include <typeinfo>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "engine/base/Value.h"

namespace engine {

class Asset;
class ClassInfo;

/// What a reference asks for: a class, or an interface that classes implement.
struct WantedType {
    std::type_index type;
    bool (*fits)(const Object& object);
};
template <class T>
WantedType Wanted() {
    return {typeid(T), [](const Object& object) {
                if constexpr (std::is_base_of_v<T, Object>)
                    return true;
                else
                    return dynamic_cast<const T*>(&object) != nullptr;
            }};
}

/// Resolves references in stored fields. Content loading implements it, and so does the packer, to validate
/// them. The packer also rewrites each reference to a number in place, so a ReadField must pass on the very
/// value it was given (or an item or member of it), never a copy.
class FieldReader {
public:
    virtual ~FieldReader() = default;
    /// The referenced scene object or component; null for an empty reference. Throws when nothing matches.
    virtual Object* FindObject(const Value& reference, const WantedType& wanted) = 0;
    /// The asset that the reference names; null for an empty reference, and while packing only checks.
    virtual std::shared_ptr<Asset> FindAsset(const Value& reference, const WantedType& wanted) = 0;
    /// Packing refuses a key that the translated texts don't have.
    virtual void CheckText(std::string_view /*key*/) {}
};

/// Maps the objects of an original tree to those of its copy.
class CopyMap {
public:
    virtual ~CopyMap() = default;
    /// The copy of that object; the object itself when it was not copied.
    virtual Object* CopyOf(Object* original) const = 0;
};

/// Reads and writes one C++ type.
struct FieldType {
    std::string_view name;
    std::type_index type;
    std::size_t size, alignment;
    void (*construct)(void* at);
    void (*destroy)(void* at);
    void (*copy)(const void* from, void* to);
    /// Throws when the stored value is invalid or the type is not serializable; `write` returns none for such
    /// a type.
    void (*read)(const Value& stored, void* field, FieldReader& reader);
    Value (*write)(const void* field);
    /// After a copy: turns references into the original into references into the copy. Null for types that
    /// can't hold any.
    void (*relink)(void* field, const CopyMap& copies);
    /// For a pointer, Handle or std::shared_ptr: the pointee's class and the object itself (may be null).
    /// Null for other types.
    const std::type_info* target;
    Object* (*object)(const void* field);
    /// Of an enumeration, whose values are stored as int. Null for other types.
    const EnumNames* enumNames = nullptr;
};

void ReadField(const Value& stored, bool& field, FieldReader&);
void ReadField(const Value& stored, std::int32_t& field, FieldReader&);
void ReadField(const Value& stored, std::uint32_t& field, FieldReader&);
void ReadField(const Value& stored, std::int64_t& field, FieldReader&);
void ReadField(const Value& stored, float& field, FieldReader&);
void ReadField(const Value& stored, double& field, FieldReader&);
void ReadField(const Value& stored, std::string& field, FieldReader&);
void ReadField(const Value& stored, Vector2& field, FieldReader&);     // [x, y]
void ReadField(const Value& stored, Vector3& field, FieldReader&);     // [x, y, z]
void ReadField(const Value& stored, Vector4& field, FieldReader&);     // [x, y, z, w]
void ReadField(const Value& stored, Quaternion& field, FieldReader&);  // Euler degrees [x, y, z]
void ReadField(const Value& stored, Color& field, FieldReader&);       // "#RRGGBB", "#RRGGBBAA", [r, g, b, a]
void ReadField(const Value& stored, Color32& field, FieldReader&);
void ReadField(const Value& stored, Rect& field, FieldReader&);   // [x, y, width, height]
void ReadField(const Value& stored, Value& field, FieldReader&);  // verbatim

Value WriteField(bool field);
Value WriteField(std::int32_t field);
Value WriteField(std::uint32_t field);
Value WriteField(std::int64_t field);
Value WriteField(float field);
Value WriteField(double field);
Value WriteField(const std::string& field);
Value WriteField(const Vector2& field);
Value WriteField(const Vector3& field);
Value WriteField(const Vector4& field);
Value WriteField(const Quaternion& field);
Value WriteField(const Color& field);
Value WriteField(const Color32& field);
Value WriteField(const Rect& field);
Value WriteField(const Value& field);

/// A name, several joined with |, or a number.
int ReadEnum(const Value& stored, const EnumNames& names);
Value WriteEnum(int value, const EnumNames& names);
template <NamedEnum E>
void ReadField(const Value& stored, E& field, FieldReader&) {
    field = static_cast<E>(ReadEnum(stored, NamesOf(E())));
}
template <NamedEnum E>
Value WriteField(const E& field) {
    return WriteEnum(static_cast<int>(field), NamesOf(E()));
}

/// A plain struct with ENGINE_RECORD is stored as a table of its fields.
void ReadRecord(const Value& stored, void* record, const ClassInfo& info, FieldReader& reader);
Value WriteRecord(const void* record, const ClassInfo& info);
template <class T>
concept Record = requires {
    { T::Class() } -> std::same_as<const ClassInfo&>;
} && !std::is_base_of_v<Object, T>;
template <Record T>
void ReadField(const Value& stored, T& field, FieldReader& reader) {
    ReadRecord(stored, &field, T::Class(), reader);
}
template <Record T>
Value WriteField(const T& field) {
    return WriteRecord(&field, T::Class());
}
void CopyFields(const void* from, void* to, const ClassInfo& info);
void RelinkRecord(void* record, const ClassInfo& info, const CopyMap& copies);
template <Record T>
void RelinkField(T& field, const CopyMap& copies) {
    RelinkRecord(&field, T::Class(), copies);
}

/// "Body/Turret" names a descendant of the object that has the field, "Body/Turret:Gun" its component,
/// "../Gun" a sibling, and "/Body" starts at the root of the file.
template <class T>
void ReadField(const Value& stored, Handle<T>& field, FieldReader& reader) {
    field = dynamic_cast<T*>(reader.FindObject(stored, Wanted<T>()));
}
Value WriteReference(const Object* object);
template <class T>
Value WriteField(const Handle<T>& field) {
    return WriteReference(dynamic_cast<const Object*>(field.Get()));
}
template <class T>
void RelinkField(Handle<T>& field, const CopyMap& copies) {
    if (T* original = field.Get()) field = dynamic_cast<T*>(copies.CopyOf(dynamic_cast<Object*>(original)));
}

/// An asset by its file without extension: "hull" beside the file that has the field, or
/// "velloa2/vehicles/hull".
template <class T>
    requires std::is_base_of_v<Object, T>
void ReadField(const Value& stored, std::shared_ptr<T>& field, FieldReader& reader) {
    field = std::dynamic_pointer_cast<T>(reader.FindAsset(stored, Wanted<T>()));
}
template <class T>
    requires std::is_base_of_v<Object, T>
Value WriteField(const std::shared_ptr<T>& field) {
    return WriteReference(field.get());
}

/// The key of a localized text: a string whose existence the packer verifies.
struct TextKey {
    std::string key;
    operator const std::string&() const { return key; }
    friend bool operator==(const TextKey&, const TextKey&) = default;
};
void ReadField(const Value& stored, TextKey& field, FieldReader& reader);
Value WriteField(const TextKey& field);

[[noreturn]] void ThrowWrongField(const Value& stored, std::string_view wanted);
template <class T>
    requires requires(const Value& stored, T& item, FieldReader& reader) { ReadField(stored, item, reader); }
void ReadField(const Value& stored, std::vector<T>& field, FieldReader& reader) {
    if (!stored.IsList() && !stored.IsNone()) ThrowWrongField(stored, "a list");
    field.clear();
    for (const Value& item : stored.Items()) {
        T value{};
        ReadField(item, value, reader);
        field.push_back(std::move(value));
    }
}
template <class T>
    requires requires(const T& item) { WriteField(item); }
Value WriteField(const std::vector<T>& field) {
    Value list = Value::List();
    for (const T& item : field)
        list.Add(WriteField(item));
    return list;
}

template <class T>
    requires requires(T& item, const CopyMap& copies) { RelinkField(item, copies); }
void RelinkField(std::vector<T>& field, const CopyMap& copies) {
    for (T& item : field)
        RelinkField(item, copies);
}

/// Types that content can hold.
template <class F>
concept Stored = requires(F& field, const F& constant, const Value& stored, FieldReader& reader) {
    ReadField(stored, field, reader);
    { WriteField(constant) } -> std::same_as<Value>;
};

/// The `read` of types that are not serializable.
[[noreturn]] void RefuseField(const Value& stored, void* field, FieldReader& reader);

template <class T>
T* PointerIn(T* field) {
    return field;
}
template <class T>
T* PointerIn(const Handle<T>& field) {
    return field.Get();
}
template <class T>
T* PointerIn(const std::shared_ptr<T>& field) {
    return field.get();
}

template <class F>
constexpr auto RelinkOf() -> void (*)(void*, const CopyMap&) {
    if constexpr (requires(F& field, const CopyMap& copies) { RelinkField(field, copies); })
        return [](void* field, const CopyMap& copies) { RelinkField(*static_cast<F*>(field), copies); };
    else
        return nullptr;
}

template <class F>
const FieldType& FieldTypeOf() {
    static const FieldType type = [] {
        FieldType made = {
            typeid(F).name(),
            typeid(F),
            sizeof(F),
            alignof(F),
            [](void* at) { new (at) F(); },
            [](void* at) { static_cast<F*>(at)->~F(); },
            [](const void* from, void* to) { *static_cast<F*>(to) = *static_cast<const F*>(from); },
            &RefuseField,
            [](const void*) { return Value(); },
            RelinkOf<F>(),
            nullptr,
            nullptr,
        };
        if constexpr (Stored<F>) {
            made.read = [](const Value& stored, void* field, FieldReader& reader) {
                ReadField(stored, *static_cast<F*>(field), reader);
            };
            made.write = [](const void* field) { return WriteField(*static_cast<const F*>(field)); };
        }
        if constexpr (NamedEnum<F>) made.enumNames = &NamesOf(F());
        if constexpr (requires(const F& field) { PointerIn(field); }) {
            using T = std::remove_pointer_t<decltype(PointerIn(std::declval<const F&>()))>;
            made.target = &typeid(T);
            made.object = [](const void* field) -> Object* {
                auto* target = const_cast<std::remove_const_t<T>*>(PointerIn(*static_cast<const F*>(field)));
                if constexpr (std::is_base_of_v<Object, T>)
                    return target;
                else
                    return dynamic_cast<Object*>(target);
            };
        }
        return made;
    }();
    return type;
}

// The common types are instantiated once, in Fields.cpp.
extern template const FieldType& FieldTypeOf<bool>();
extern template const FieldType& FieldTypeOf<std::int32_t>();
extern template const FieldType& FieldTypeOf<std::uint32_t>();
extern template const FieldType& FieldTypeOf<std::int64_t>();
extern template const FieldType& FieldTypeOf<float>();
extern template const FieldType& FieldTypeOf<double>();
extern template const FieldType& FieldTypeOf<std::string>();
extern template const FieldType& FieldTypeOf<Vector2>();
extern template const FieldType& FieldTypeOf<Vector3>();
extern template const FieldType& FieldTypeOf<Color>();
extern template const FieldType& FieldTypeOf<std::vector<std::int32_t>>();
extern template const FieldType& FieldTypeOf<std::vector<float>>();
extern template const FieldType& FieldTypeOf<std::vector<std::string>>();

}  // namespace engine
