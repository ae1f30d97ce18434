// How large the interface is on each device.
#pragma once

#include "engine/scene/Component.h"
#include "engine/system/Device.h"
#include "game/app/Dispatcher.h"

struct PlatformScale {
    ENGINE_RECORD(PlatformScale)
    std::string name;  // for who reads the content
    std::vector<engine::Platform> platforms;
    engine::Vector2 scale;  // the size of the screen for which the interface is laid out there
    float pixelsPerUnit = 100;
};

/// Lays the interface out for this platform; stands beside the canvas scaler.
class UIScaler : public engine::Component {
    ENGINE_CLASS(UIScaler)
public:
    /// The first one that names the platform; null when there is none.
    const PlatformScale* GetPlatformScale(engine::Platform platform) const;
    void ApplyScale(const PlatformScale& platformScale);

protected:
    void OnStart() override;

private:
    std::vector<PlatformScale> platformScale;
};

/// Scales its object with the shape of the screen.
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
