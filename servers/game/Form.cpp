/*
 * Turns an encoded form or a JSON text into checked values, and refuses what breaks a limit. The
 * constructor splits and decodes the fields once; lookups then go through them in order, so the
 * first of several equal names wins, except in All, which collects them. Parse checks the size
 * before the syntax and the depth last.
 */
#include "servers/game/Form.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/base/Object.h"
#include "engine/base/Text.h"
#include "servers/game/Refusal.h"

using engine::Value;

namespace {

constexpr std::ptrdiff_t kMaxFields = 4096;
constexpr std::size_t kMaxJsonBytes = 128 * 1024;
constexpr int kMaxJsonDepth = 16;  // far below the parser's limit, since it gets nested in stored documents

// A value inside 16 tables arrives with depth 0 and still passes; inside a 17th it gets -1 and
// fails.
bool FitsDepth(const Value& value, int depth) {
    if (depth < 0) return false;
    return std::ranges::all_of(value.Items(),
                               [=](const Value& item) { return FitsDepth(item, depth - 1); }) &&
           std::ranges::all_of(value.Members(),
                               [=](const auto& member) { return FitsDepth(member.second, depth - 1); });
}

}  // namespace

Form::Form(std::string_view encoded) {
    if (encoded.empty()) return;
    // 4095 separators make 4096 fields, so the strict comparison admits the full number.
    Require(std::ranges::count(encoded, '&') < kMaxFields);
    for (const std::string_view field : engine::Split(encoded, '&')) {
        // Without "=", as in "a", npos is cut to the size 1: the name is "a" and the value is
        // empty. Uncut, npos + 1 would wrap to 0 and repeat the name as the value.
        const std::size_t separator = std::min(field.find('='), field.size());
        form.Add(Decode(field.substr(0, separator)),
                 Decode(field.substr(std::min(separator + 1, field.size()))));
    }
}

std::string Form::Decode(std::string_view encoded) {
    std::string text = engine::UrlDecode(encoded);
    Require(engine::FindInvalidUtf8(text) == text.npos);
    return text;
}

std::string_view Form::operator[](std::string_view name) const {
    for (const auto& [key, value] : form.Fields()) {
        if (key == name) return value;
    }
    return {};
}

std::int64_t Form::Number(std::string_view name) const {
    return engine::ParseInteger((*this)[name]).value_or(0);
}

std::vector<std::string_view> Form::All(std::string_view name) const {
    std::vector<std::string_view> values;
    for (const auto& [key, value] : form.Fields()) {
        if (key == name) values.push_back(value);
    }
    return values;
}

Value Form::Parse(std::string_view json) {
    Require(json.size() <= kMaxJsonBytes);
    Value value;
    try {
        value = engine::ParseJson(json);
    } catch (const engine::Error&) {
        throw Refusal{};
    }
    Require(FitsDepth(value, kMaxJsonDepth));
    return value;
}

Value Form::ParseObject(std::string_view json) {
    Value value = Parse(json);
    Require(value.IsTable());
    return value;
}
