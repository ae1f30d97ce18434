// The fields of a request. All that a client sends is validated here, once: what passes can be stored and read back.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/base/Value.h"
#include "engine/system/WebRequest.h"

class Form {
public:
    /// Refuses a form with too many fields, or with a field that is not UTF-8.
    explicit Form(std::string_view encoded);

    /// Empty when the field is missing.
    std::string_view operator[](std::string_view name) const;
    /// 0 when the field is missing or no integer.
    std::int64_t Number(std::string_view name) const;
    std::vector<std::string_view> All(std::string_view name) const;
    /// Refuses what is no JSON object, or is too long or too deeply nested.
    engine::Value Json(std::string_view name) const { return ParseObject((*this)[name]); }
    static engine::Value ParseObject(std::string_view json);
    /// The same for any JSON value.
    static engine::Value Parse(std::string_view json);
    /// Percent-decodes; refuses what is not UTF-8 then.
    static std::string Decode(std::string_view encoded);
    const engine::WebForm& Fields() const { return form; }

private:
    engine::WebForm form;
};
