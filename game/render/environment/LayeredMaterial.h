// Ground that is textured with up to 16 layers in one material, through texture arrays.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Component.h"

namespace Vequor::LayeredMaterial {

/// The textures of one kind of ground.
class TerrainLayer : public engine::Asset {
    ENGINE_CLASS(TerrainLayer)
public:
    std::shared_ptr<engine::Texture> diffuseTexture, normalMap, maskMap;
    engine::Vector2 tileSize = {1, 1}, tileOffset;  // metres
};

struct LayerData {
    ENGINE_RECORD(LayerData)
    bool enable = true;
    std::shared_ptr<TerrainLayer> layer;

    /// Tile size, then tile offset.
    engine::Vector4 TilingOffset() const;
};

struct TextureArrayData {
    ENGINE_RECORD(TextureArrayData)
    engine::TextureFilter filterMode = engine::TextureFilter::Bilinear;
    int anisotropy = 2;
    std::shared_ptr<engine::Texture> TextureArray;

    /// One slice for each texture, copied on the GPU. An engine::Error when one is missing or differs in size from
    /// the first.
    void CreateArray(std::span<const std::shared_ptr<engine::Texture>> textures, const std::string& name,
                     bool linear);
    void SetupTextureParams() const;
};

class LayersGeneratorAsset : public engine::Asset {
    ENGINE_CLASS(LayersGeneratorAsset)
public:
    static constexpr std::size_t MIN_LAYERS = 2, MAX_LAYERS = 16;

    /// Builds the arrays from the enabled layers. A kind of texture that no layer has gets no array.
    void CreateArrays();
    int LayersCount() const { return DiffusesArray() ? DiffusesArray()->Layers() : 0; }
    /// Of the enabled layers, then zeros.
    std::array<engine::Vector4, MAX_LAYERS> GetTilingOffsets() const;
    const std::shared_ptr<engine::Texture>& DiffusesArray() const { return diffusesData.TextureArray; }
    const std::shared_ptr<engine::Texture>& NormalsArray() const { return normalsData.TextureArray; }
    const std::shared_ptr<engine::Texture>& CustomsArray() const { return customsData.TextureArray; }

    std::vector<LayerData> layers;

protected:
    void OnLoad() override;

private:
    std::vector<LayerData> ActualLayers() const;
    TextureArrayData diffusesData, normalsData, customsData;
};

/// Builds the arrays when it starts and hands them to its material.
class LayeredMaterial : public engine::Component {
    ENGINE_CLASS(LayeredMaterial)
public:
    void CreateArrays();

    std::shared_ptr<engine::Material> material;
    std::shared_ptr<LayersGeneratorAsset> layersGenerator;

protected:
    void OnStart() override;
};

}  // namespace Vequor::LayeredMaterial
