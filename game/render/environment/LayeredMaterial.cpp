/*
 * Packs the textures of the enabled ground layers into texture arrays and hands them to one
 * material. LayeredMaterial starts the work, LayersGeneratorAsset selects the layers and gathers
 * one list for each kind of texture, and TextureArrayData copies a list into an array. Slices and
 * tiling offsets both follow the order of ActualLayers, so one index fits them all. The arrays
 * must be built before the layer count is read, because it comes from the diffuse array.
 */
#include "game/render/environment/LayeredMaterial.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/graphics/Graphics.h"

using namespace engine;

ENGINE_MEMBERS(Vequor::LayeredMaterial::TerrainLayer, engine::Asset) {
    members.Field("diffuseTexture", &TerrainLayer::diffuseTexture);
    members.Field("normalMap", &TerrainLayer::normalMap);
    members.Field("maskMap", &TerrainLayer::maskMap);
    members.Field("tileSize", &TerrainLayer::tileSize);
    members.Field("tileOffset", &TerrainLayer::tileOffset);
}
ENGINE_MEMBERS(Vequor::LayeredMaterial::LayerData) {
    members.Field("enable", &LayerData::enable);
    members.Field("layer", &LayerData::layer);
}
ENGINE_MEMBERS(Vequor::LayeredMaterial::TextureArrayData) {
    members.Field("filterMode", &TextureArrayData::filterMode);
    members.Field("anisotropy", &TextureArrayData::anisotropy);
}
ENGINE_MEMBERS(Vequor::LayeredMaterial::LayersGeneratorAsset, engine::Asset) {
    members.Field("layers", &LayersGeneratorAsset::layers);
    members.Field("diffusesData", &LayersGeneratorAsset::diffusesData);
    members.Field("normalsData", &LayersGeneratorAsset::normalsData);
    members.Field("customsData", &LayersGeneratorAsset::customsData);
}
ENGINE_MEMBERS(Vequor::LayeredMaterial::LayeredMaterial, engine::Component) {
    members.Field("material", &LayeredMaterial::material);
    members.Field("layersGenerator", &LayeredMaterial::layersGenerator);
}

namespace Vequor::LayeredMaterial {

// An entry without a layer gets a tile size of 1 and no offset, which keeps its place in the list.
Vector4 LayerData::TilingOffset() const {
    if (!layer) return {1, 1, 0, 0};
    return {layer->tileSize.x, layer->tileSize.y, layer->tileOffset.x, layer->tileOffset.y};
}

void TextureArrayData::CreateArray(std::span<const std::shared_ptr<Texture>> textures,
                                   const std::string& name, bool linear) {
    // The list must not be empty, because the first texture sets the size. A missing first texture
    // throws in the first round, before its size is read, so the dereference below is valid.
    for (const std::shared_ptr<Texture>& texture : textures) {
        if (!texture || texture->Size() != textures.front()->Size())
            throw Error(name + ": every layer needs a texture of the same size");
    }
    const Texture& first = *textures.front();
    TextureArray =
        std::make_shared<Texture>(TextureOptions{.shape = TextureShape::Array,
                                                 .format = linear ? PixelFormat::Data : PixelFormat::Color,
                                                 .width = first.Width(),
                                                 .height = first.Height(),
                                                 .layers = static_cast<int>(textures.size()),
                                                 .mipmaps = first.MipLevels() > 1});
    TextureArray->SetPath(name + "_array");
    SetupTextureParams();
    // Slice n takes the texture at index n, with each of its mip levels copied separately.
    for (int slice = 0; slice < TextureArray->Layers(); ++slice) {
        for (int level = 0; level < textures[slice]->MipLevels(); ++level)
            TextureArray->CopyLevel(*textures[slice], level, 0, slice);
    }
}

void TextureArrayData::SetupTextureParams() const {
    if (!TextureArray) return;
    TextureArray->SetFilter(filterMode);
    TextureArray->SetAnisotropy(anisotropy);
    TextureArray->SetWrap(TextureWrap::Repeat);
}

void LayersGeneratorAsset::OnLoad() {
    // An empty list grows to 2 entries, enabled but without a layer, and a list of 20 is cut to
    // 16.
    layers.resize(std::clamp(layers.size(), MIN_LAYERS, MAX_LAYERS));
}

// Disabled entries are dropped and the rest close up: with the second of three disabled, the third
// becomes index 1. Past 16 enabled entries, the later ones are left out.
std::vector<LayerData> LayersGeneratorAsset::ActualLayers() const {
    std::vector<LayerData> actual;
    std::ranges::copy_if(layers, std::back_inserter(actual), &LayerData::enable);
    actual.resize(std::min(actual.size(), MAX_LAYERS));
    return actual;
}

void LayersGeneratorAsset::CreateArrays() {
    const std::vector<LayerData> actual = ActualLayers();
    // Returning here leaves the arrays of an earlier call in place.
    if (actual.size() < MIN_LAYERS) {
        LogWarning("You need at least {0} active layers!", static_cast<int>(MIN_LAYERS));
        return;
    }
    const auto build = [&](TextureArrayData& data, auto TerrainLayer::*kind, const char* suffix,
                           bool linear) {
        std::vector<std::shared_ptr<Texture>> textures;
        for (const LayerData& entry : actual)
            textures.push_back(entry.layer ? (*entry.layer).*kind : nullptr);
        // Normals and masks may be absent from all layers, and are then skipped. If only some
        // layers have one, CreateArray throws. Diffuse textures are never skipped, so a missing
        // one is always an error.
        const bool isUnused =
            &data != &diffusesData && std::ranges::count(textures, nullptr) == std::ssize(textures);
        if (!isUnused) data.CreateArray(textures, std::string(Name()) + suffix, linear);
    };
    build(diffusesData, &TerrainLayer::diffuseTexture, "_diffuse", false);
    // Normal maps hold directions, not colours, so they are stored as plain data.
    build(normalsData, &TerrainLayer::normalMap, "_normal", true);
    build(customsData, &TerrainLayer::maskMap, "_custom", false);
}

std::array<Vector4, LayersGeneratorAsset::MAX_LAYERS> LayersGeneratorAsset::GetTilingOffsets() const {
    std::array<Vector4, MAX_LAYERS> tilings;
    std::ranges::transform(ActualLayers(), tilings.begin(), &LayerData::TilingOffset);
    return tilings;
}

void LayeredMaterial::OnStart() {
    if (Graphics::Exists()) CreateArrays();
}

void LayeredMaterial::CreateArrays() {
    if (!layersGenerator) return LogError("Missing layers generator!");
    // The arrays belong to the generator, so they are built even when the material turns out to be
    // missing.
    layersGenerator->CreateArrays();
    if (!material) return LogError("Missing layered material!");
    // A little less than the last index, so that the shader's floor() + 1 stays within the array.
    material->SetFloat(PropertyName("_LayersCount"),
                       static_cast<float>(layersGenerator->LayersCount()) - 1.001f);
    material->SetVectors(PropertyName("_TilingOffset"), layersGenerator->GetTilingOffsets());
    material->SetTexture(PropertyName("_DiffusesArray"), layersGenerator->DiffusesArray());
    material->SetTexture(PropertyName("_NormalsArray"), layersGenerator->NormalsArray());
    material->SetTexture(PropertyName("_CustomsArray"), layersGenerator->CustomsArray());
}

}  // namespace Vequor::LayeredMaterial
