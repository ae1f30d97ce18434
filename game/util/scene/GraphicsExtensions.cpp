/*
 * Defines the shared shader property names and small helpers that read materials, measure sprites,
 * resize textures and count triangles. The material getters ask whether a property exists before
 * reading it, and the bool and texture checks are built on the int and texture getters. The
 * texture helpers work on whole images: a copy gets its own pixels, while scaling replaces the
 * image inside the texture it is given.
 */
#include "game/util/scene/GraphicsExtensions.h"

using namespace engine;

const PropertyName ShaderParam::Color("_Color"), ShaderParam::BaseColor("_BaseColor"),
    ShaderParam::Cutoff("_Cutoff"), ShaderParam::MainTex("_MainTex"), ShaderParam::BaseMap("_BaseMap"),
    ShaderParam::BumpMap("_BumpMap"), ShaderParam::Smoothness("_Smoothness"),
    ShaderParam::GlossMapScale("_GlossMapScale"),
    ShaderParam::SmoothnessTextureChannel("_SmoothnessTextureChannel"), ShaderParam::Metallic("_Metallic"),
    ShaderParam::MetallicGlossMap("_MetallicGlossMap"), ShaderParam::OcclusionStrength("_OcclusionStrength"),
    ShaderParam::OcclusionMap("_OcclusionMap"), ShaderParam::EmissionColor("_EmissionColor"),
    ShaderParam::EmissionMap("_EmissionMap"), ShaderParam::SpecularHighlights("_SpecularHighlights"),
    ShaderParam::EnvironmentReflections("_EnvironmentReflections"), ShaderParam::Surface("_Surface"),
    ShaderParam::Blend("_Blend"), ShaderParam::AlphaClip("_AlphaClip"), ShaderParam::SrcBlend("_SrcBlend"),
    ShaderParam::DstBlend("_DstBlend"), ShaderParam::ZWrite("_ZWrite"), ShaderParam::Cull("_Cull"),
    ShaderParam::OffsetFactor("_OffsetFactor"), ShaderParam::OffsetUnits("_OffsetUnits"),
    ShaderParam::AddMap("_AddMap");

namespace MaterialExtensions {

float GetFloat(const Material& material, PropertyName name, float defaultValue) {
    return material.Has(name) ? material.GetFloat(name) : defaultValue;
}
int GetInt(const Material& material, PropertyName name, int defaultValue) {
    return material.Has(name) ? material.GetInt(name) : defaultValue;
}
bool GetBool(const Material& material, PropertyName name, bool defaultValue) {
    // The default travels through GetInt as 0 or 1, so a missing property yields it unchanged. A
    // stored 2 reads as false.
    return GetInt(material, name, defaultValue) == 1;
}
std::shared_ptr<Texture> GetTexture(const Material& material, PropertyName name,
                                    std::shared_ptr<Texture> defaultValue) {
    // The default stands in only for a missing property. If the property exists, the material's
    // own answer is returned, even a null one.
    return material.Has(name) ? material.GetTexture(name) : defaultValue;
}
bool HasTexture(const Material& material, PropertyName name) {
    return GetTexture(material, name, nullptr) != nullptr;
}

}  // namespace MaterialExtensions

namespace SpriteExtensions {

float GetRatio(const Sprite* sprite) {
    return sprite ? sprite->Size().x / sprite->Size().y : 1;
}
float GetRelativeRectArea(const Sprite& sprite) {
    return sprite.RelativeRect().width * sprite.RelativeRect().height;
}
Vector2 GetPivotUV(const Sprite& sprite) {
    // The pivot is scaled by the sprite's share of the texture: 0.5 on a sprite 0.25 wide gives
    // 0.125. The rectangle's own position isn't added.
    return {sprite.Pivot().x * sprite.RelativeRect().width, sprite.Pivot().y * sprite.RelativeRect().height};
}
Vector2 GetCenterUV(const Sprite& sprite) {
    return sprite.RelativeRect().Center();
}

}  // namespace SpriteExtensions

namespace TextureExtensions {

float GetAspectRatio(const Texture& texture) {
    return texture.Size().x / texture.Size().y;
}
std::shared_ptr<Texture> GetCopy(const Texture& texture) {
    // Only the pixels come from the source; apart from `readable`, the copy has default options.
    TextureOptions options;
    options.readable = true;
    const auto copy = std::make_shared<Texture>(options);
    copy->SetImage(texture.Pixels());
    return copy;
}
void ScaleTexture(Texture& texture, int width, int height) {
    if (width > 0 && height > 0) texture.SetImage(Resized(texture.Pixels(), width, height));
}
void ScaleDownTexture(Texture& texture, int width, int height) {
    // One longer side is enough, and then both sides are set: 512x256 with a target of 256x512
    // becomes 256x512, so its height grows. A target of 0 passes this test but is stopped in
    // ScaleTexture.
    if (width < texture.Width() || height < texture.Height()) ScaleTexture(texture, width, height);
}

}  // namespace TextureExtensions

int MeshExtensions::GetTriangleCount(const Mesh& mesh, int subMesh) {
    // An index out of range, such as the default -1, selects all sub-meshes.
    const bool isOne = subMesh >= 0 && subMesh < mesh.SubMeshCount();
    std::size_t indices = 0;
    for (int i = 0; i < mesh.SubMeshCount(); ++i) {
        if (!isOne || i == subMesh) indices += mesh.Indices(i).size();
    }
    // Three indices make a triangle, so sub-meshes of 36 and 6 indices give 14.
    return static_cast<int>(indices / 3);
}
