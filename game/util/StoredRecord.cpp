/*
 * Moves values between a record in memory and JSON or the device's preferences, guided by the
 * field list in the record's ClassInfo. For each field, As finds out the type and gives a typed
 * pointer into the record, through which the value is read or written. The record's current values
 * serve as defaults, so it must be initialized before loading.
 */
#include "game/util/StoredRecord.h"

#include "engine/base/Members.h"
#include "engine/system/Preferences.h"
#include "game/util/Conversion.h"
#include "game/util/JsonPrefs.h"

using engine::FieldMember;
using engine::Preferences;

namespace {

/// The field of a record, which may be const; null when it has another type.
template <class T, class Record>
auto* As(const FieldMember& field, Record* record) {
    using Value = std::conditional_t<std::is_const_v<Record>, const T, T>;
    // The type must match exactly, since the cast itself checks nothing.
    return field.type->type == typeid(T) ? static_cast<Value*>(field.In(record)) : nullptr;
}

/// By its name in any case, or by its number.
void LoadEnum(const engine::Value& stored, const engine::EnumNames& names, void* value) {
    const std::string text = ToText(stored);
    const auto number = names.Value(text, true);
    // The name is tried first, then the number. Unreadable input becomes -1, and the field changes
    // only if the number found belongs to an enumerator.
    const int found = number ? *number : ConvertTo<int>(stored).value_or(-1);
    if (!names.Name(found).empty()) *static_cast<int*>(value) = found;
}

}  // namespace

void LoadRecord(const JsonPrefs& data, void* record, const engine::ClassInfo& info) {
    for (const FieldMember& field : info.fields) {
        // A null counts as present, so it sets a number to 0 and a flag to false.
        if (!data.Contains(field.name)) continue;
        if (auto* flag = As<bool>(field, record))
            *flag = data.ValueBool(field.name, *flag);
        else if (auto* number = As<int>(field, record))
            *number = data.ValueInt(field.name, *number);
        else if (auto* real = As<float>(field, record))
            *real = data.ValueFloat(field.name, *real);
        else
            LoadEnum(data.Value(field.name), *field.type->enumNames, field.In(record));
    }
}

void LoadPreferences(void* record, const engine::ClassInfo& info) {
    const Preferences& stored = Preferences::OfDevice();
    for (const FieldMember& field : info.fields) {
        // Flags are kept as integers, and any number but 0 reads as true.
        if (auto* flag = As<bool>(field, record)) *flag = stored.GetInt(field.name, *flag) != 0;
        if (auto* number = As<int>(field, record)) *number = stored.GetInt(field.name, *number);
        if (auto* real = As<float>(field, record)) *real = stored.GetFloat(field.name, *real);
    }
}

void StorePreferences(const void* record, const engine::ClassInfo& info) {
    Preferences& stored = Preferences::OfDevice();
    for (const FieldMember& field : info.fields) {
        if (const auto* flag = As<bool>(field, record)) stored.SetInt(field.name, *flag);
        if (const auto* number = As<int>(field, record)) stored.SetInt(field.name, *number);
        if (const auto* real = As<float>(field, record)) stored.SetFloat(field.name, *real);
    }
    // Flushed once, after all fields are set.
    stored.TryFlush();
}
