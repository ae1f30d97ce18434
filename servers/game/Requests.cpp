#include "servers/game/Requests.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/base/Object.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Text.h"

namespace {

/// Made by the first feature that asks, whichever it is.
engine::OrderedMap<std::string, Request>& Known() {
    static engine::OrderedMap<std::string, Request> known;
    return known;
}

}  // namespace

Form::Form(std::string_view encoded) {
    if (encoded.empty()) return;
    for (const std::string_view field : engine::Split(encoded, '&')) {
        const std::size_t mark = std::min(field.find('='), field.size());
        form.Add(engine::DecodeFromAddress(field.substr(0, mark)),
                 engine::DecodeFromAddress(field.substr(std::min(mark + 1, field.size()))));
    }
}
std::string_view Form::operator[](std::string_view name) const {
    for (const auto& [key, value] : form.Fields()) {
        if (key == name) return value;
    }
    return {};
}
std::int64_t Form::Number(std::string_view name) const {
    return engine::ParseWhole((*this)[name]).value_or(0);
}
std::vector<std::string_view> Form::All(std::string_view name) const {
    std::vector<std::string_view> values;
    for (const auto& [key, value] : form.Fields()) {
        if (key == name) values.push_back(value);
    }
    return values;
}
engine::Value Form::Json(std::string_view name) const {
    return ToTable((*this)[name]);
}
engine::Value Form::ToTable(std::string_view json) {
    engine::Value value;
    try {
        value = engine::ParseJson(json);
    } catch (const engine::Error&) {
        throw Refusal{Http::Error::InternalInvalidParameters};
    }
    if (!value.IsTable()) throw Refusal{Http::Error::InternalInvalidParameters};
    return value;
}

Requests::Requests(std::initializer_list<Request> requests) {
    for (const Request& request : requests) {
        if (Known().Has(request.path))
            throw engine::Error("two features answer to " + std::string(request.path));
        Known().Set(request.path, request);
    }
}
const Request* Requests::Find(std::string_view path) {
    return Known().Find(path);
}
