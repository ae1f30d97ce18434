// Values that shaders read by name: of a material, of one renderer, or of the whole game.
#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/base/Fields.h"

namespace engine {

class Texture;

/// An interned shader property name. Look it up once:
///     static const PropertyName kColor("_Color");
class PropertyName {
public:
    explicit PropertyName(std::string_view name);
    std::string_view Text() const;
    int Id() const { return id; }
    friend bool operator==(PropertyName, PropertyName) = default;

private:
    int id;
};

/// A small map of property values. Missing properties read as zero.
class Properties {
public:
    enum class Kind : std::uint8_t { Float, Int, Vector, Color, Matrix, Texture };

    bool Has(PropertyName name) const { return Find(name.Id()) != nullptr; }
    float GetFloat(PropertyName name) const;
    int GetInt(PropertyName name) const;
    Vector4 GetVector(PropertyName name) const;
    Color GetColor(PropertyName name) const;
    Matrix4 GetMatrix(PropertyName name) const;
    std::shared_ptr<Texture> GetTexture(PropertyName name) const;

    void SetFloat(PropertyName name, float value);
    void SetInt(PropertyName name, int value);
    void SetVector(PropertyName name, const Vector4& value);
    void SetColor(PropertyName name, Color value);
    void SetMatrix(PropertyName name, const Matrix4& value);
    void SetTexture(PropertyName name, std::shared_ptr<Texture> value);
    void SetVectors(PropertyName name, std::span<const Vector4> values);
    void Remove(PropertyName name);
    void Clear();
    bool IsEmpty() const { return entries.empty(); }

    struct Entry {
        int name;
        Kind kind;
        std::vector<Vector4> values;  // one, a matrix's four columns, or an array
        std::shared_ptr<Texture> texture;
    };
    std::span<const Entry> Entries() const { return entries; }
    /// By property id; null when there is none.
    const Entry* Find(int name) const;

private:
    Entry& Make(PropertyName name, Kind kind, std::size_t size);

    std::vector<Entry> entries;  // by name
};

/// As stored: {"_Glow": 2, "_BaseColor": "#5B7F4A", "_Wind": [0, 0, 1, 0.5],
/// "_BaseMap": {"texture": "masks/star", "scale": [2, 2], "offset": [0, 0]}}
void ReadField(const Value& stored, Properties& field, FieldReader& reader);
Value WriteField(const Properties& field);

}  // namespace engine
