// Interface scaling per device.
#pragma once

#include "engine/scene/Component.h"
#include "engine/system/Device.h"
#include "game/app/Dispatcher.h"

struct PlatformScale {
    ENGINE_RECORD(PlatformScale)
    std::string name;  // for documentation only
    std::vector<engine::Platform> platforms;
    engine::Vector2 scale;  // the reference resolution
    float pixelsPerUnit = 100;
};

/// Sets the reference resolution of the canvas scaler on the same object for this platform.
class UIScaler : public engine::Component {
    ENGINE_CLASS(UIScaler)
public:
    /// The first entry for the platform; null when there is none.
    const PlatformScale* GetPlatformScale(engine::Platform platform) const;
    void ApplyScale(const PlatformScale& platformScale);

protected:
    void OnStart() override;

private:
    std::vector<PlatformScale> platformScale;
};

/// Scales its object by the screen's aspect ratio.
class UITransformScaler : public engine::Component {
    ENGINE_CLASS(UITransformScaler)
public:
    void UpdateScale();

protected:
    void OnEnable() override;
    void OnStart() override;

private:
    void OnScreenSizeChanged(EventId, EventInfo*) { UpdateScale(); }

    float scaleFactor = 1, minScale = 0, maxScale = 5;
    bool matchWidth = false;  // height by width, else width by height
    bool isInited = false;
    Dispatcher::Subscriptions subscriptions;
};
