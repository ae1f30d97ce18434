/*
 * Turns objects into tables and back through their ClassInfo: the writer stores the class name
 * beside the fields, and the reader looks that name up to choose the type it creates.
 */
#include "engine/base/Inline.h"

namespace engine {

std::unique_ptr<Object> ReadInline(const Value& stored, const ClassInfo& family, FieldReader& reader) {
    if (stored.IsNone()) return nullptr;
    const std::string_view name = stored["class"].ToText();
    const ClassInfo* const info = ClassInfo::Find(name);
    // ReadField casts the result to its T without another test, so this check must come before the
    // object is made.
    if (!info || !info->Is(family) || !info->make)
        ThrowWrongField(stored, "a " + family.name + " with its \"class\"");
    std::unique_ptr<Object> object = info->make();
    ReadRecord(stored, object.get(), *info, reader);
    return object;
}

Value WriteInline(const Object* object) {
    if (!object) return {};
    Value table = Value::Table({{"class", object->GetClass().name}});
    const Value fields = WriteRecord(object, object->GetClass());
    for (const auto& [key, value] : fields.Members())
        table.Set(key, value);
    return table;
}

std::unique_ptr<Object> CopyInline(const Object* object) {
    if (!object) return nullptr;
    std::unique_ptr<Object> copy = object->GetClass().make();
    CopyFields(object, copy.get(), object->GetClass());
    return copy;
}

}  // namespace engine
