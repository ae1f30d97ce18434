/*
 * Finds, adds and builds records in shared JSON tables.
 */
#include "servers/game/Records.h"

using engine::Value;

const Value& FindRecord(const Value& list, std::int64_t id, std::string_view key) {
    // Static, because a reference to it is returned.
    static const Value none{};
    for (const Value& record : list.Items()) {
        if (record[key].ToLong() == id) return record;
    }
    return none;
}

Value Section(Value table, std::string_view key) {
    // Replaces any other value too. `table` is a handle to the caller's own table, so the new
    // section appears there.
    if (!table[key].IsTable()) table.Set(key, Value::Table());
    return table[key];
}

Value TableOrEmpty(const Value& value) {
    return value.IsTable() ? value : Value::Table();
}

Value Price(std::string_view currency, std::int64_t amount) {
    return Value::Table({{"currency", currency}, {"value", amount}});
}
