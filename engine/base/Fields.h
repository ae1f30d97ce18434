// How stored fields are read from content and written back, for every type that a field may have: bool, the
// numbers, text, enumerations, vectors, colours, lists, records, handles to scene objects and components, and
// assets. A new kind of field is one more ReadField and WriteField beside its type.
#pragma once

#include <string>
#include <string_view>
#include <type_traits>
#include <typeindex>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "engine/base/Value.h"

namespace engine {

class Asset;
class ClassInfo;

/// Finds what references in stored fields name. Content loading implements it, and packing does to check
/// them.
class FieldReader {
public:
    virtual ~FieldReader() = default;
    /// The scene object or component that the reference names, as that class; null for an empty reference. An
    /// Error when it names nothing.
    virtual Object* FindObject(const Value& reference, std::type_index type) = 0;
    /// The asset of that name, which the loader can make as that class.
    virtual std::shared_ptr<Asset> FindAsset(std::string_view name, std::type_index type) = 0;
};

/// Reads and writes one C++ type.
struct FieldType {
    std::string_view name;
    std::type_index type;
    std::size_t size, alignment;
    void (*construct)(void* at);
    void (*destroy)(void* at);
    void (*copy)(const void* from, void* to);
    /// An Error says what is wrong with the stored value.
    void (*read)(const Value& stored, void* field, FieldReader& reader);
    Value (*write)(const void* field);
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
void ReadField(const Value& stored, Value& field, FieldReader&);  // as it stands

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
}
&&!std::is_base_of_v<Object, T>;
template <Record T>
void ReadField(const Value& stored, T& field, FieldReader& reader) {
    ReadRecord(stored, &field, T::Class(), reader);
}
template <Record T>
Value WriteField(const T& field) {
    return WriteRecord(&field, T::Class());
}

/// "Body/Turret" names an object of the same tree, "Body/Turret:Gun" its component.
template <class T>
void ReadField(const Value& stored, Handle<T>& field, FieldReader& reader) {
    field = dynamic_cast<T*>(reader.FindObject(stored, typeid(T)));
}
Value WriteReference(const Object* object);
template <class T>
Value WriteField(const Handle<T>& field) {
    return WriteReference(dynamic_cast<const Object*>(field.Get()));
}

/// An asset by its name in the content.
Value WriteAsset(const Asset* asset);
template <class T>
void ReadField(const Value& stored, std::shared_ptr<T>& field, FieldReader& reader) {
    const std::string_view name = stored.ToText();
    field = name.empty() ? nullptr : std::dynamic_pointer_cast<T>(reader.FindAsset(name, typeid(T)));
}
template <class T>
Value WriteField(const std::shared_ptr<T>& field) {
    return WriteAsset(field.get());
}

[[noreturn]] void RaiseWrongField(const Value& stored, std::string_view wanted);
template <class T>
void ReadField(const Value& stored, std::vector<T>& field, FieldReader& reader) {
    if (!stored.IsList() && !stored.IsNone()) RaiseWrongField(stored, "a list");
    field.clear();
    for (const Value& item : stored.Items()) {
        T value{};
        ReadField(item, value, reader);
        field.push_back(std::move(value));
    }
}
template <class T>
Value WriteField(const std::vector<T>& field) {
    Value list = Value::List();
    for (const T& item : field)
        list.Add(WriteField(item));
    return list;
}

template <class F>
const FieldType& FieldTypeOf() {
    static const FieldType type = {
        typeid(F).name(),
        typeid(F),
        sizeof(F),
        alignof(F),
        [](void* at) { new (at) F(); },
        [](void* at) { static_cast<F*>(at)->~F(); },
        [](const void* from, void* to) { *static_cast<F*>(to) = *static_cast<const F*>(from); },
        [](const Value& stored, void* field, FieldReader& reader) {
            ReadField(stored, *static_cast<F*>(field), reader);
        },
        [](const void* field) { return WriteField(*static_cast<const F*>(field)); },
    };
    return type;
}

}  // namespace engine
