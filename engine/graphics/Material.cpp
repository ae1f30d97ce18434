/*
 * Holds a shader together with the values, keywords and queue that a material sets for it. Reads
 * look in the material's own values first and then in the shader's defaults, so only what differs
 * needs storing. A material can be built from a shader, from a shader's name or from loaded
 * fields, and each way goes through SetShader. Materials made by BuiltIn and Missing are created
 * once and shared by all callers.
 */
#include "engine/graphics/Material.h"

#include <map>

#include "engine/base/Log.h"
#include "engine/content/Packing.h"
#include "engine/graphics/ShaderCode.h"
#include "engine/graphics/Texture.h"

namespace engine {
namespace {

const PropertyName kBaseMap("_BaseMap"), kMainTex("_MainTex"), kBaseColor("_BaseColor"), kColor("_Color");

const PackStep materialFiles(".material.json", Material::Class());

/// Cached, since scrolling textures set their offset every frame.
PropertyName ScaleOffsetName(PropertyName texture) {
    static auto& names = *new std::map<int, PropertyName>;
    if (const auto known = names.find(texture.Id()); known != names.end()) return known->second;
    // "_BaseMap" becomes "_BaseMap_ST", a vector with the scale in x and y and the offset in z and
    // w.
    return names.emplace(texture.Id(), std::string(texture.Text()) + "_ST").first->second;
}

}  // namespace

Material::Material() : Material("Lit") {}
Material::Material(std::shared_ptr<engine::Shader> shader) {
    SetShader(std::move(shader));
}
Material::Material(std::string_view shaderName) : Material(engine::Shader::Find(shaderName)) {
    // An unknown name leaves a usable material with the Missing shader and an error in the log,
    // whereas OnLoad throws.
    if (shader == Missing()->shader && shaderName != "Missing")
        LogError("there is no shader {0}", shaderName);
}

std::shared_ptr<Material> Material::Copy() const {
    auto copy = std::make_shared<Material>(shader);
    copy->SetPath(Path());
    copy->values = values;
    copy->keywords = keywords;
    copy->queue = queue;
    return copy;
}

void Material::SetShader(std::shared_ptr<engine::Shader> value) {
    // Keeps shader from being null, since Has and the getters use it without a check.
    shader = value ? std::move(value) : engine::Shader::Find("Missing");
}

bool Material::Has(PropertyName name) const {
    return shader->Has(name);
}

// A value that is not set is the shader's own.
#define ENGINE_MATERIAL_VALUE(Type, Get)                                   \
    Type Material::Get(PropertyName name) const {                          \
        return (values.Has(name) ? values : shader->Defaults()).Get(name); \
    }
ENGINE_MATERIAL_VALUE(float, GetFloat)
ENGINE_MATERIAL_VALUE(int, GetInt)
ENGINE_MATERIAL_VALUE(Vector4, GetVector)
ENGINE_MATERIAL_VALUE(Color, GetColor)
ENGINE_MATERIAL_VALUE(Matrix4, GetMatrix)
ENGINE_MATERIAL_VALUE(std::shared_ptr<Texture>, GetTexture)
#undef ENGINE_MATERIAL_VALUE

float Material::GetNumber(int name, float fallback) const {
    const Properties::Entry* entry = values.Find(name);
    if (!entry) entry = shader->Defaults().Find(name);
    // The fallback counts only when neither the material nor the shader has a number under this
    // name.
    return entry && !entry->values.empty() ? entry->values[0].x : fallback;
}

Vector2 Material::TextureScale(PropertyName name) const {
    const PropertyName property = ScaleOffsetName(name);
    const Vector4 value = values.GetVector(property);
    // An unset scale must read as 1, or the texture would collapse to a single point.
    return values.Has(property) ? Vector2{value.x, value.y} : Vector2{1, 1};
}
Vector2 Material::TextureOffset(PropertyName name) const {
    const Vector4 value = values.GetVector(ScaleOffsetName(name));
    return {value.z, value.w};
}
void Material::SetTextureScale(PropertyName name, Vector2 scale) {
    // Scale and offset share one vector, so the other half is read first and written back. Setting
    // scale {2, 2} after offset {0.5, 0} stores {2, 2, 0.5, 0}.
    const Vector2 offset = TextureOffset(name);
    values.SetVector(ScaleOffsetName(name), {scale.x, scale.y, offset.x, offset.y});
}
void Material::SetTextureOffset(PropertyName name, Vector2 offset) {
    const Vector2 scale = TextureScale(name);
    values.SetVector(ScaleOffsetName(name), {scale.x, scale.y, offset.x, offset.y});
}
void Material::SetTexture(PropertyName name, std::shared_ptr<Texture> value) {
    // A null texture removes the entry, so reads fall back to the shader's default.
    if (value)
        values.SetTexture(name, std::move(value));
    else
        values.Remove(name);
}

std::shared_ptr<Texture> Material::MainTexture() const {
    // The setter makes the same choice, so both reach the same property whichever name the shader
    // declares. Color works alike.
    return GetTexture(Has(kBaseMap) ? kBaseMap : kMainTex);
}
void Material::SetMainTexture(std::shared_ptr<Texture> value) {
    SetTexture(Has(kBaseMap) ? kBaseMap : kMainTex, std::move(value));
}
Color Material::GetColor() const {
    return GetColor(Has(kBaseColor) ? kBaseColor : kColor);
}
void Material::SetColor(Color value) {
    SetColor(Has(kBaseColor) ? kBaseColor : kColor, value);
}

const std::shared_ptr<Material>& Material::BuiltIn(std::string_view shaderName) {
    // References into a map stay valid as it grows, so callers may keep them. An unknown shader
    // name is logged once, as its material is cached too.
    static auto& materials = *new std::map<std::string, std::shared_ptr<Material>, std::less<>>;
    if (const auto known = materials.find(shaderName); known != materials.end()) return known->second;
    return materials.emplace(shaderName, std::make_shared<Material>(shaderName)).first->second;
}

const std::shared_ptr<Material>& Material::Missing() {
    static const auto& material = *new std::shared_ptr<Material>([] {
        // Built from the shader, not from its name: the constructor that takes a name calls
        // Missing itself and would re-enter this initialization.
        auto made = std::make_shared<Material>(engine::Shader::Find("Missing"));
        made->SetPath("missing");
        return made;
    }());
    return material;
}

void Material::OnLoad() {
    // A shader file takes precedence over a name. With neither, SetShader falls back to Missing.
    if (!shaderAsset && !shaderName.empty()) {
        shaderAsset = engine::Shader::Find(shaderName);
        if (!shaderAsset) throw Error("there is no shader " + shaderName);
    }
    SetShader(shaderAsset);
    // Keyword bits depend on the order in which names are first seen, so the names are what is
    // registered as a field, and they are turned into bits here.
    for (const std::string& keyword : keywordNames)
        SetKeyword(Keyword(keyword), true);
}

}  // namespace engine

ENGINE_MEMBERS(engine::Material, engine::Asset) {
    members.Field("shader", &Material::shaderName);
    members.Field("shaderFile", &Material::shaderAsset);
    members.Field("values", &Material::values);
    members.Field("keywords", &Material::keywordNames);
    members.Field("queue", &Material::queue);
}
