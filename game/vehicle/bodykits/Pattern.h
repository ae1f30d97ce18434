#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/OrderedMap.h"
#include "engine/content/Asset.h"
#include "engine/graphics/Properties.h"
#include "engine/scene/Task.h"

namespace engine {
class Scene;
}

/// How a camouflage is drawn, as it is authored. The digits at the end of the asset's name are its id.
class PatternOptionsAsset : public engine::Asset {
    ENGINE_CLASS(PatternOptionsAsset)
public:
    struct PropertyKeyColorPair {
        ENGINE_RECORD(PropertyKeyColorPair)
        std::string propertyKey;
        engine::Color color = {};
    };
    struct VehicleMaskScalePair {
        ENGINE_RECORD(VehicleMaskScalePair)
        int vehicleId = 0;
        engine::Vector2 scale;
    };

    /// An engine::Error when the name has none.
    int ParsedId() const;

    int Id = 0;
    /// Of the mask. A path instead of a reference: all options load at start-up, a mask only when it is worn.
    std::string texturePath;
    std::vector<PropertyKeyColorPair> colorsOptions = {{"_CamouflageColor"}, {"_MarkColor"}};
    std::vector<PropertyKeyColorPair> colors = {{"_Color1"}, {"_Color2"}, {"_Color3"}};
    float powerCamouflage = 1, powerDetail = 1;  // opacity of the two colours
    bool showLightLine = false, shouldEnableRGB = false;
    float powerLightLine = 1, speedLightLine = 1, speedEffectRGB = 1;
    engine::Vector2 scale = {1, 1};  // of the mask, for vehicles that `scales` doesn't list
    std::vector<VehicleMaskScalePair> scales;
};

/// The material parameters of one camouflage, and its mask while that is in use.
class Pattern : public engine::Object {
public:
    static constexpr std::string_view PATTERN_COLOR_KEY = "_CamouflageColor", MARK_COLOR_KEY = "_MarkColor";

    explicit Pattern(const PatternOptionsAsset& options);

    /// Loads the mask unless it is there. Null when the bundle lacks it.
    static engine::Task<std::shared_ptr<engine::Texture>> GetTextureMask(std::shared_ptr<Pattern> pattern);
    /// Also happens whenever a scene is unloaded.
    void UnloadTexture() { textureMask = nullptr; }
    engine::Vector2 GetScale(int vehicleId) const;

    const int CamouflageId;
    engine::OrderedMap<std::string, engine::Color> PropertyKeysToColors;
    std::vector<std::pair<engine::PropertyName, float>> PropertyKeysToFloat;
    engine::OrderedMap<int, engine::Vector2> TanksToMaskScales;

private:
    void OnSceneUnloaded(engine::Scene&) { UnloadTexture(); }

    const engine::Vector2 defaultScale;
    std::string maskName;
    std::shared_ptr<engine::Texture> textureMask;
};
