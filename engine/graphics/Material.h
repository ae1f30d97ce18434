// A material: a shader with its property values.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/Asset.h"
#include "engine/graphics/Properties.h"
#include "engine/graphics/Shader.h"

namespace engine {

/// Shared by all renderers that use it; Renderer::OwnMaterial gives a renderer its own copy.
class Material : public Asset {
    ENGINE_CLASS(Material)
public:
    Material();
    explicit Material(std::shared_ptr<engine::Shader> shader);
    /// With the built-in shader of that name ("Lit", "Unlit", "Particle" ...).
    explicit Material(std::string_view shaderName);
    std::shared_ptr<Material> Copy() const;

    const std::shared_ptr<engine::Shader>& Shader() const { return shader; }
    void SetShader(std::shared_ptr<engine::Shader> value);

    /// Whether the shader has that property. Values that are not set are the shader's defaults.
    bool Has(PropertyName name) const;
    float GetFloat(PropertyName name) const;
    int GetInt(PropertyName name) const;
    Vector4 GetVector(PropertyName name) const;
    Color GetColor(PropertyName name) const;
    Matrix4 GetMatrix(PropertyName name) const;
    std::shared_ptr<Texture> GetTexture(PropertyName name) const;
    /// The texture's tiling and offset.
    Vector2 TextureScale(PropertyName name) const;
    Vector2 TextureOffset(PropertyName name) const;

    void SetFloat(PropertyName name, float value) { values.SetFloat(name, value); }
    void SetInt(PropertyName name, int value) { values.SetInt(name, value); }
    void SetVector(PropertyName name, const Vector4& value) { values.SetVector(name, value); }
    void SetVectors(PropertyName name, std::span<const Vector4> list) { values.SetVectors(name, list); }
    void SetColor(PropertyName name, Color value) { values.SetColor(name, value); }
    void SetMatrix(PropertyName name, const Matrix4& value) { values.SetMatrix(name, value); }
    void SetTexture(PropertyName name, std::shared_ptr<Texture> value);
    void SetTextureScale(PropertyName name, Vector2 scale);
    void SetTextureOffset(PropertyName name, Vector2 offset);

    /// The shader's main texture and colour, "_BaseMap" and "_BaseColor" of the built-in ones.
    std::shared_ptr<Texture> MainTexture() const;
    void SetMainTexture(std::shared_ptr<Texture> value);
    Color GetColor() const;
    void SetColor(Color value);

    void SetKeyword(Keyword keyword, bool on) { keyword.SetIn(keywords, on); }

    /// The render queue: 2000 opaque, 2450 alpha-tested, 3000 transparent. SetQueue(-1) restores the
    /// shader's.
    int Queue() const { return queue >= 0 ? queue : shader->Queue(); }
    void SetQueue(int value) { queue = value; }

    /// A numeric property by its id, for render state that the material controls.
    float GetNumber(int name, float fallback) const;
    const Properties& Values() const { return values; }
    KeywordSet Keywords() const { return keywords; }

    /// The shared material of a built-in shader, with its default values.
    static const std::shared_ptr<Material>& BuiltIn(std::string_view shaderName);
    /// A visible stand-in for a material that cannot be loaded.
    static const std::shared_ptr<Material>& Missing();

protected:
    void OnLoad() override;

private:
    std::string shaderName = "Lit";  // as stored: a built-in one, or a file of the content
    std::shared_ptr<engine::Shader> shaderAsset;
    std::vector<std::string> keywordNames;

    std::shared_ptr<engine::Shader> shader;
    Properties values;
    KeywordSet keywords = 0;
    int queue = -1;
};

}  // namespace engine
