/*
 * Stores shader values under small integer ids instead of strings. PropertyName interns each text
 * once in a process-wide table, and Properties keeps its entries sorted by that id, so that Find
 * and Make can use a binary search. The setters go through Make, which finds or inserts the entry,
 * and the numeric getters share the Vector4 storage. ReadField and WriteField translate between
 * these entries and the stored table, going back from ids to texts.
 */
#include "engine/graphics/Properties.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <string>
#include <unordered_map>

#include "engine/graphics/Texture.h"

namespace engine {
namespace {

// A text's id is its index in the deque. Appending to a deque leaves references to its elements
// valid, whereas a growing vector would move short strings together with their characters and
// leave the map's keys dangling.
struct Names {
    std::deque<std::string> texts;  // by id; never moves, so the map may borrow them
    std::unordered_map<std::string_view, int> ids;
};
// Created on first use, so that PropertyName constants in any file can be initialised in any
// order, and never deleted, so that ids still resolve while static objects are destroyed.
Names& AllNames() {
    static Names& names = *new Names;  // used by objects with static lifetime
    return names;
}

}  // namespace

PropertyName::PropertyName(std::string_view name) {
    Names& names = AllNames();
    if (const auto known = names.ids.find(name); known != names.ids.end()) {
        id = known->second;
        return;
    }
    // The size before appending is the index of the new text: with three names known, the fourth
    // gets id 3. The map key views the deque's copy, because the caller's text may be temporary.
    id = static_cast<int>(names.texts.size());
    names.ids.emplace(names.texts.emplace_back(name), id);
}

std::string_view PropertyName::Text() const {
    return AllNames().texts[id];
}

// The search stops at the first id that is not smaller, so equality must still be checked: among
// 2, 5 and 9, looking for 6 lands on 9 and gives null. The pointer is valid only until an entry is
// inserted or removed.
const Properties::Entry* Properties::Find(int name) const {
    const auto at = std::lower_bound(entries.begin(), entries.end(), name,
                                     [](const Entry& entry, int id) { return entry.name < id; });
    return at != entries.end() && at->name == name ? &*at : nullptr;
}

// Inserts at the position found, which keeps the order that Find depends on. An existing entry is
// reused and takes on the new kind and length. The returned reference must be used before the next
// insertion or removal.
Properties::Entry& Properties::Make(PropertyName name, Kind kind, std::size_t size) {
    auto at = std::lower_bound(entries.begin(), entries.end(), name.Id(),
                               [](const Entry& entry, int id) { return entry.name < id; });
    if (at == entries.end() || at->name != name.Id()) at = entries.insert(at, Entry{name.Id(), kind, {}, {}});
    at->kind = kind;
    at->values.resize(size);
    return *at;
}

float Properties::GetFloat(PropertyName name) const {
    return GetVector(name).x;
}
int Properties::GetInt(PropertyName name) const {
    return static_cast<int>(GetVector(name).x);
}
// Texture entries and empty arrays have no values and read as a default vector, like missing
// names; of an array, this gives the first element.
Vector4 Properties::GetVector(PropertyName name) const {
    const Entry* entry = Find(name.Id());
    return entry && !entry->values.empty() ? entry->values[0] : Vector4();
}
Color Properties::GetColor(PropertyName name) const {
    const Vector4 value = GetVector(name);
    return {value.x, value.y, value.z, value.w};
}
Matrix4 Properties::GetMatrix(PropertyName name) const {
    const Entry* entry = Find(name.Id());
    Matrix4 matrix;
    // Only an entry of exactly four vectors fills the whole matrix; copying from a shorter one
    // would read past its end.
    if (entry && entry->values.size() == 4) std::memcpy(matrix.m, entry->values.data(), sizeof(matrix.m));
    return matrix;
}
std::shared_ptr<Texture> Properties::GetTexture(PropertyName name) const {
    const Entry* entry = Find(name.Id());
    return entry ? entry->texture : nullptr;
}
void Properties::SetFloat(PropertyName name, float value) {
    Make(name, Kind::Float, 1).values[0] = {value, 0, 0, 0};
}
void Properties::SetInt(PropertyName name, int value) {
    // Integers are stored as floats, which are exact up to 16777216 in magnitude; larger ones may
    // be rounded.
    Make(name, Kind::Int, 1).values[0] = {static_cast<float>(value), 0, 0, 0};
}
void Properties::SetVector(PropertyName name, const Vector4& value) {
    Make(name, Kind::Vector, 1).values[0] = value;
}
void Properties::SetColor(PropertyName name, Color value) {
    Make(name, Kind::Color, 1).values[0] = {value.r, value.g, value.b, value.a};
}
void Properties::SetMatrix(PropertyName name, const Matrix4& value) {
    std::memcpy(Make(name, Kind::Matrix, 4).values.data(), value.m, sizeof(value.m));
}
void Properties::SetTexture(PropertyName name, std::shared_ptr<Texture> value) {
    // A null texture still leaves an entry, so Has reports true until Remove is called.
    Make(name, Kind::Texture, 0).texture = std::move(value);
}
void Properties::SetVectors(PropertyName name, std::span<const Vector4> values) {
    std::copy(values.begin(), values.end(), Make(name, Kind::Vector, values.size()).values.begin());
}
void Properties::Remove(PropertyName name) {
    if (const Entry* entry = Find(name.Id())) {
        // Find returns a pointer, so its distance from the start of the data is turned into the
        // iterator that erase needs.
        entries.erase(entries.begin() + (entry - entries.data()));
    }
}
void Properties::Clear() {
    entries.clear();
}

void ReadField(const Value& stored, Properties& field, FieldReader& reader) {
    // Checked before clearing, so a value of the wrong type leaves the field as it was, while an
    // absent one empties it.
    if (!stored.IsTable() && !stored.IsNone()) ThrowWrongField(stored, "a table of shader values");
    field.Clear();
    for (const auto& [key, value] : stored.Members()) {
        const PropertyName name(key);
        // The stored type selects the kind: a number becomes a float, text a colour, a list a
        // vector and a table a texture.
        if (value.IsNumber()) {
            field.SetFloat(name, value.ToFloat());
        } else if (value.IsText()) {
            Color color;
            ReadField(value, color, reader);
            field.SetColor(name, color);
        } else if (value.IsList()) {
            Vector4 vector;
            ReadField(value, vector, reader);
            field.SetVector(name, vector);
        } else if (value.IsTable()) {
            std::shared_ptr<Texture> texture;
            ReadField(value["texture"], texture, reader);
            field.SetTexture(name, std::move(texture));
            Vector2 scale = {1, 1}, offset;
            if (value.Has("scale")) ReadField(value["scale"], scale, reader);
            if (value.Has("offset")) ReadField(value["offset"], offset, reader);
            // Tiling becomes a vector property of its own, and only if it differs from the
            // default: "_BaseMap" with scale [2, 2] and no offset adds "_BaseMap_ST" as (2, 2, 0,
            // 0).
            if (scale != Vector2{1, 1} || offset != Vector2())
                field.SetVector(PropertyName(key + "_ST"), {scale.x, scale.y, offset.x, offset.y});
        } else {
            ThrowWrongField(value, "a shader value");
        }
    }
}

Value WriteField(const Properties& field) {
    Value table = Value::Table();
    for (const Properties::Entry& entry : field.Entries()) {
        const std::string name = std::string(AllNames().texts[entry.name]);
        // Only the texture is written here. Its tiling is a separate "_ST" entry, which is written
        // as a list and read back as a plain vector.
        if (entry.kind == Properties::Kind::Texture) {
            table.Set(name, Value::Table({{"texture", WriteField(entry.texture)}}));
        } else if (!entry.values.empty()) {
            const Vector4& value = entry.values[0];
            table.Set(name, entry.kind == Properties::Kind::Float || entry.kind == Properties::Kind::Int
                                ? Value(value.x)
                            : entry.kind == Properties::Kind::Color
                                ? WriteField(Color{value.x, value.y, value.z, value.w})
                                : WriteField(value));
        }
    }
    return table;
}

}  // namespace engine
