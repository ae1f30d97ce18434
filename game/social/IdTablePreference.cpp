/*
 * Turns an id table into a JSON object and back, and keeps that text in a preference. SaveIdTable
 * and its comparison with what is stored both rest on the text from ToJson.
 */
#include "game/social/IdTablePreference.h"

#include "engine/base/Json.h"
#include "engine/base/Object.h"
#include "engine/system/Preferences.h"
#include "game/util/Conversion.h"

using engine::Preferences;
using engine::Value;

IdTable LoadIdTable(std::string_view key) {
    IdTable table;
    const Value stored = engine::ParseJson(Preferences::Current().GetText(key, "{}"), key);
    for (const auto& [name, value] : stored.Members()) {
        const std::optional<int> from = ConvertTo<int>(name), to = ConvertTo<int>(value);
        // One bad entry rejects the whole table, so a caller doesn't get a part of it.
        if (!from || !to) throw engine::Error(std::string(key) + " holds something that is no id");
        table[*from] = *to;
    }
    return table;
}

void SaveIdTable(std::string_view key, const IdTable& table) {
    const std::string json = ToJson(table);
    if (Preferences::Current().GetText(key) == json) return;  // the chat saves with every poll
    Preferences::Current().SetText(key, json);
    Preferences::Current().TryFlush();
}

std::string ToJson(const IdTable& table) {
    Value json = Value::Table();
    // A std::map is walked in key order, so equal tables are built in the same order and their
    // texts can be compared.
    for (const auto& [from, to] : table)
        json.Set(std::to_string(from), to);
    return engine::WriteJson(json);
}
