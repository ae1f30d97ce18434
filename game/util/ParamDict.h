#pragma once

#include "engine/base/Value.h"

/// Named parameters, added in a chain: `ParamDict().Add("map", 1401).Add("team", true)`.
class ParamDict {
public:
    /// Without `overrideValue` a key that exists keeps its value.
    ParamDict& Add(std::string_view key, engine::Value value, bool overrideValue = true) {
        if (overrideValue || !values.Has(key)) values.Set(key, std::move(value));
        return *this;
    }
    /// Null for a missing key.
    const engine::Value& GetValue(std::string_view key) const { return values[key]; }

private:
    engine::Value values = engine::Value::Table();
};
