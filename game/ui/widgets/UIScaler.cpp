/*
 * Fits the interface to the device in two independent ways. UIScaler acts once, at the start: it
 * finds the entry for the current platform and passes it to the canvas scaler. UITransformScaler
 * derives one scale for all axes from the screen's shape, at the start, on later enabling and on
 * each ScreenSizeChanged event.
 */
#include "game/ui/widgets/UIScaler.h"

#include "engine/interface/Canvas.h"
#include "engine/interface/InterfaceLoop.h"

ENGINE_MEMBERS(PlatformScale) {
    members.Field("name", &PlatformScale::name);
    members.Field("platforms", &PlatformScale::platforms);
    members.Field("scale", &PlatformScale::scale);
    members.Field("pixelsPerUnit", &PlatformScale::pixelsPerUnit);
}

ENGINE_MEMBERS(UIScaler, engine::Component) {
    members.Field("platformScale", &UIScaler::platformScale);
}

ENGINE_MEMBERS(UITransformScaler, engine::Component) {
    members.Field("scaleFactor", &UITransformScaler::scaleFactor);
    members.Field("minScale", &UITransformScaler::minScale);
    members.Field("maxScale", &UITransformScaler::maxScale);
    members.Field("matchWidth", &UITransformScaler::matchWidth);
}

void UIScaler::OnStart() {
    // Without an entry the canvas scaler keeps its own settings.
    if (const PlatformScale* scale = GetPlatformScale(engine::CurrentPlatform())) ApplyScale(*scale);
}

const PlatformScale* UIScaler::GetPlatformScale(engine::Platform platform) const {
    for (const PlatformScale& scale : platformScale) {
        if (std::find(scale.platforms.begin(), scale.platforms.end(), platform) != scale.platforms.end())
            return &scale;
    }
    return nullptr;
}

void UIScaler::ApplyScale(const PlatformScale& platformScale) {
    auto* scaler = GetObject().Get<engine::CanvasScaler>();
    if (!scaler) return;
    scaler->SetReferenceResolution(platformScale.scale);
    scaler->SetReferencePixelsPerUnit(platformScale.pixelsPerUnit);
}

void UITransformScaler::OnStart() {
    subscriptions.Add(EventId::ScreenSizeChanged, {this, &UITransformScaler::OnScreenSizeChanged});
    isInited = true;
    UpdateScale();
}

void UITransformScaler::OnEnable() {
    // Skipped until OnStart has run, which does the first scaling itself.
    if (isInited) UpdateScale();
}

void UITransformScaler::UpdateScale() {
    const engine::Vector2 screen = engine::InterfaceLoop::ScreenSize();
    // On a 1920 by 1080 screen a factor of 0.5 gives about 0.89, or about 0.28 with matchWidth.
    const float ratio = matchWidth ? screen.y / screen.x : screen.x / screen.y;
    // The clamp requires that minScale is not above maxScale.
    const float scale = std::clamp(ratio * scaleFactor, minScale, maxScale);
    GetObject().SetLocalScale({scale, scale, scale});
}
