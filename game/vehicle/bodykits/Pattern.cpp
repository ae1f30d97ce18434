/*
 * Turns an authored camouflage into material parameters and loads its mask on demand. The
 * constructor copies colours, numbers and scales out of the options, so later edits of the asset
 * don't reach the Pattern, and of the mask it keeps only the name. GetTextureMask loads by that
 * name and holds the result until a scene is unloaded or UnloadTexture is called; the next call
 * then loads it again.
 */
#include "game/vehicle/bodykits/Pattern.h"

#include "engine/base/Text.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/World.h"
#include "game/app/bundles/AssetBundleManager.h"

using namespace engine;

ENGINE_MEMBERS(PatternOptionsAsset::PropertyKeyColorPair) {
    members.Field("propertyKey", &PropertyKeyColorPair::propertyKey);
    members.Field("color", &PropertyKeyColorPair::color);
}
ENGINE_MEMBERS(PatternOptionsAsset::VehicleMaskScalePair) {
    members.Field("vehicleId", &VehicleMaskScalePair::vehicleId);
    members.Field("scale", &VehicleMaskScalePair::scale);
}
ENGINE_MEMBERS(PatternOptionsAsset, engine::Asset) {
    members.Field("texturePath", &PatternOptionsAsset::texturePath);
    members.Field("colorsOptions", &PatternOptionsAsset::colorsOptions);
    members.Field("colors", &PatternOptionsAsset::colors);
    members.Field("powerCamouflage", &PatternOptionsAsset::powerCamouflage);
    members.Field("powerDetail", &PatternOptionsAsset::powerDetail);
    members.Field("showLightLine", &PatternOptionsAsset::showLightLine);
    members.Field("shouldEnableRGB", &PatternOptionsAsset::shouldEnableRGB);
    members.Field("powerLightLine", &PatternOptionsAsset::powerLightLine);
    members.Field("speedLightLine", &PatternOptionsAsset::speedLightLine);
    members.Field("speedEffectRGB", &PatternOptionsAsset::speedEffectRGB);
    members.Field("scale", &PatternOptionsAsset::scale);
    members.Field("scales", &PatternOptionsAsset::scales);
}

// Takes the digits after the last character that isn't one: "camo_12" gives 12, and a name of
// digits alone is parsed whole, because npos + 1 wraps to 0. Without digits at the end the rest is
// empty and the error is thrown.
int PatternOptionsAsset::ParsedId() const {
    const std::string_view name = Name();
    const auto id = ParseInteger(name.substr(name.find_last_not_of("0123456789") + 1));
    if (!id) throw Error(Path() + " has no id in its name");
    return static_cast<int>(*id);
}

// The options must have their Id by now, since CamouflageId is const and copied from it here.
// Flags become 1 or 0 because the list holds only floats.
Pattern::Pattern(const PatternOptionsAsset& options)
    : CamouflageId(options.Id),
      PropertyKeysToFloat{{PropertyName("_Powercam"), options.powerCamouflage},
                          {PropertyName("_Powerdet"), options.powerDetail},
                          {PropertyName("_Power"), options.powerLightLine},
                          {PropertyName("_Speed"), options.speedLightLine},
                          {PropertyName("_SpeedRGB"), options.speedEffectRGB},
                          {PropertyName("_ShowLight"), options.showLightLine ? 1.0f : 0.0f},
                          {PropertyName("_RGB_EFFECT"), options.shouldEnableRGB ? 1.0f : 0.0f}},
      defaultScale(options.scale) {
    // Both lists end up in one map by property name; with the default keys it has five entries.
    for (const auto* list : {&options.colors, &options.colorsOptions}) {
        for (const auto& [key, color] : *list)
            PropertyKeysToColors.Set(key, color);
    }
    for (const auto& [vehicleId, scale] : options.scales)
        TanksToMaskScales.Set(vehicleId, scale);

    // Keeps the last part of the path up to its first dot: "patterns/camo_12.png" becomes
    // "camo_12". A name without a dot stays whole.
    const std::string_view file = Split(options.texturePath, '/').back();
    maskName = file.substr(0, file.find('.'));
    if (maskName.empty()) LogError("Texture mask of pattern {0} not found!", options.Name());
    World::Current().SceneUnloaded.Add(this, &Pattern::OnSceneUnloaded);
}

// Static, with the pointer taken by value, so the coroutine itself keeps the pattern alive while
// the load is pending. With an empty mask name it returns null without a load. A null result isn't
// remembered as a failure: the next call tries again.
Task<std::shared_ptr<Texture>> Pattern::GetTextureMask(std::shared_ptr<Pattern> pattern) {
    if (!pattern->textureMask && !pattern->maskName.empty()) {
        auto mask = co_await AssetBundles::AssetBundleManager::LoadGameAssetAsync<Texture>(
            "vehicles/patterns", pattern->maskName);
        pattern->textureMask = std::move(mask);
    }
    co_return pattern->textureMask;
}

Vector2 Pattern::GetScale(int vehicleId) const {
    const Vector2* own = TanksToMaskScales.Find(vehicleId);
    return own ? *own : defaultScale;
}
