#include "game/util/StoredRecord.h"

#include "engine/base/Members.h"
#include "engine/system/Preferences.h"
#include "game/util/Conversion.h"
#include "game/util/JsonPrefs.h"

using engine::FieldMember;
using engine::Preferences;

namespace {

template <class T>
T* As(const FieldMember& field, void* record) {
    return field.type->type == typeid(T) ? static_cast<T*>(field.In(record)) : nullptr;
}
template <class T>
const T* As(const FieldMember& field, const void* record) {
    return field.type->type == typeid(T) ? static_cast<const T*>(field.In(record)) : nullptr;
}

/// By its name in any case, or by its number.
void LoadEnum(const engine::Value& stored, const engine::EnumNames& names, void* value) {
    const std::string text = ToText(stored);
    const auto number = names.Value(text, true);
    const int found = number ? *number : ConvertTo<int>(stored).value_or(-1);
    if (!names.Name(found).empty()) *static_cast<int*>(value) = found;
}

}  // namespace

void LoadRecord(const JsonPrefs& data, void* record, const engine::ClassInfo& info) {
    for (const FieldMember& field : info.fields) {
        if (!data.Contains(field.name)) continue;
        if (auto* yesOrNo = As<bool>(field, record))
            *yesOrNo = data.ValueBool(field.name, *yesOrNo);
        else if (auto* number = As<int>(field, record))
            *number = data.ValueInt(field.name, *number);
        else if (auto* fraction = As<float>(field, record))
            *fraction = data.ValueFloat(field.name, *fraction);
        else
            LoadEnum(data.Value(field.name), *field.type->enumNames, field.In(record));
    }
}

void LoadPreferences(void* record, const engine::ClassInfo& info) {
    const Preferences& stored = Preferences::Current();
    for (const FieldMember& field : info.fields) {
        if (auto* yesOrNo = As<bool>(field, record)) *yesOrNo = stored.GetInt(field.name, *yesOrNo) != 0;
        if (auto* number = As<int>(field, record)) *number = stored.GetInt(field.name, *number);
        if (auto* fraction = As<float>(field, record)) *fraction = stored.GetFloat(field.name, *fraction);
    }
}

void StorePreferences(const void* record, const engine::ClassInfo& info) {
    Preferences& stored = Preferences::Current();
    for (const FieldMember& field : info.fields) {
        if (const auto* yesOrNo = As<bool>(field, record)) stored.SetInt(field.name, *yesOrNo);
        if (const auto* number = As<int>(field, record)) stored.SetInt(field.name, *number);
        if (const auto* fraction = As<float>(field, record)) stored.SetFloat(field.name, *fraction);
    }
    stored.TryFlush();
}
