// Helpers for the JSON records of the catalogue and of players. Tables are shared, so the results can be changed in place.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/base/Value.h"

/// The record of a list whose member `key` is `id`; none when there is none.
const engine::Value& FindRecord(const engine::Value& list, std::int64_t id, std::string_view key = "id");

/// The table under that key, which is added when it is missing.
engine::Value Section(engine::Value table, std::string_view key);

/// The table itself, or a new one in place of any other value.
engine::Value TableOrEmpty(const engine::Value& value);

/// {"currency": "Gold", "value": 10}, as Player::Pay and Player::Earn take it.
engine::Value Price(std::string_view currency, std::int64_t amount);
