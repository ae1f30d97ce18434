// Helpers for materials, sprites, textures and meshes.
#pragma once

#include <memory>

#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Sprite.h"

/// The properties that shaders share.
struct ShaderParam {
    static const engine::PropertyName Color, BaseColor, Cutoff, MainTex, BaseMap, BumpMap, Smoothness,
        GlossMapScale, SmoothnessTextureChannel, Metallic, MetallicGlossMap, OcclusionStrength, OcclusionMap,
        EmissionColor, EmissionMap, SpecularHighlights, EnvironmentReflections, Surface, Blend, AlphaClip,
        SrcBlend, DstBlend, ZWrite, Cull, OffsetFactor, OffsetUnits, AddMap;
};

/// Property getters that fall back to a default.
namespace MaterialExtensions {

float GetFloat(const engine::Material& material, engine::PropertyName name, float defaultValue);
int GetInt(const engine::Material& material, engine::PropertyName name, int defaultValue);
/// Only 1 is true.
bool GetBool(const engine::Material& material, engine::PropertyName name, bool defaultValue);
std::shared_ptr<engine::Texture> GetTexture(const engine::Material& material, engine::PropertyName name,
                                            std::shared_ptr<engine::Texture> defaultValue);
bool HasTexture(const engine::Material& material, engine::PropertyName name);
inline void SetKeyword(engine::Material& material, std::string_view keyword, bool state) {
    material.SetKeyword(engine::Keyword(keyword), state);
}

}  // namespace MaterialExtensions

/// A sprite's area in its texture, in texture coordinates unless noted.
namespace SpriteExtensions {

/// Width divided by height; 1 for null.
float GetRatio(const engine::Sprite* sprite);
/// The fraction of the texture that it covers.
float GetRelativeRectArea(const engine::Sprite& sprite);
inline engine::Rect GetRelativeRect(const engine::Sprite& sprite) {
    return sprite.RelativeRect();
}
/// From the sprite's own corner.
engine::Vector2 GetPivotUV(const engine::Sprite& sprite);
engine::Vector2 GetCenterUV(const engine::Sprite& sprite);

}  // namespace SpriteExtensions

namespace TextureExtensions {

float GetAspectRatio(const engine::Texture& texture);
/// A readable and writable copy.
std::shared_ptr<engine::Texture> GetCopy(const engine::Texture& texture);
/// Resizes to exactly that size, ignoring the aspect ratio; a size of 0 does nothing.
void ScaleTexture(engine::Texture& texture, int width, int height);
/// The same, but only when one of its sides is longer than that.
void ScaleDownTexture(engine::Texture& texture, int width, int height);

}  // namespace TextureExtensions

namespace MeshExtensions {

/// Of one sub-mesh; of all when there is none of that number.
int GetTriangleCount(const engine::Mesh& mesh, int subMesh = -1);

}  // namespace MeshExtensions
