/*
 * Copies the blended fog settings of the volume stack to where rendering reads them. On enabling
 * and on each frame, FogController passes them to SetupGPUData, which fills the Environment and
 * then, if there is graphics, the global shader values and two keywords. The fog type decides both
 * the texture and the keywords.
 */
#include "game/render/environment/Fog.h"

#include "engine/graphics/Graphics.h"

using namespace engine;

ENGINE_MEMBERS(Vequor::Fog::Fog, engine::VolumeSettings) {
    members.Field("type", &Fog::type);
    members.Field("color", &Fog::color);
    members.Field("mode", &Fog::mode);
    members.Field("linearStartEnd", &Fog::linearStartEnd);
    members.Field("density", &Fog::density);
    members.Field("cubemap", &Fog::cubemap);
    members.Field("mipsSpreadLinear", &Fog::mipsSpreadLinear);
    members.Field("mipsSpreadExp", &Fog::mipsSpreadExp);
}
ENGINE_MEMBERS(Vequor::Fog::FogController, engine::Component) {}

namespace Vequor::Fog {
namespace {

const Keyword kProbesKeyword("_FOG_PROBES"), kCubemapKeyword("_FOG_CUBEMAP");

// A Cubemap fog without a cube map falls back to the environment's reflection, the same texture
// that ReflectionProbes uses. Native and None get no texture.
std::shared_ptr<Texture> FogTexture(const Fog& fog) {
    if (fog.type == FogType::Cubemap && fog.cubemap.Get()) return fog.cubemap;
    if (fog.type == FogType::Cubemap || fog.type == FogType::ReflectionProbes)
        return Environment::Get().Reflection();
    return nullptr;
}

// Both keywords are written each time, so at most one is on, and changing the type clears the
// other. Native and None turn both off.
void SetKeywords(FogType type) {
    FogController::SetShaderKeyword(kProbesKeyword, type == FogType::ReflectionProbes);
    FogController::SetShaderKeyword(kCubemapKeyword, type == FogType::Cubemap);
}

}  // namespace

// A new scene is drawn once before its frame hooks run; without its fog, each of its shaders would compile twice.
void FogController::OnEnable() {
    OnFrame();
}

void FogController::OnFrame() {
    SetupGPUData(VolumeStack::Get().Settings<Fog>());
}

// The hangar has no controller, and must not inherit the last map's cube map.
void FogController::OnDisable() {
    SetKeywords(FogType::None);
}

void FogController::SetupGPUData(const Fog& fog) {
    Environment& environment = Environment::Get();
    environment.fog = fog.type != FogType::None;
    environment.fogColor = fog.color;
    environment.fogMode = fog.mode;
    environment.fogStart = fog.linearStartEnd.Get().x;
    environment.fogEnd = fog.linearStartEnd.Get().y;
    environment.fogDensity = fog.density;
    // The environment above is filled even without graphics; only the global shader state below
    // needs it.
    if (!Graphics::Exists()) return;

    static const PropertyName kCubemap("_CustomFogCubemap"), kMipsCount("_CustomFogMipsCount"),
        kSpreadLinear("_CustomFogMipsSpreadLinear"), kSpreadExp("_CustomFogMipsSpreadExp");
    Properties& globals = Graphics::Current().Globals();
    const std::shared_ptr<Texture> texture = FogTexture(fog);
    globals.SetFloat(kSpreadLinear, fog.mipsSpreadLinear);
    globals.SetFloat(kSpreadExp, fog.mipsSpreadExp);
    globals.SetTexture(kCubemap, texture);
    // The count follows the texture actually chosen, fallback included, and is 0 when there is
    // none.
    globals.SetFloat(kMipsCount, texture ? static_cast<float>(texture->MipLevels()) : 0);
    SetKeywords(fog.type);
}

void FogController::SetShaderKeyword(Keyword key, bool enable) {
    if (Graphics::Exists()) Graphics::Current().SetKeyword(key, enable);
}

}  // namespace Vequor::Fog
