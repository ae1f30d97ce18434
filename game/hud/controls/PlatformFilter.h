#pragma once

#include "engine/scene/Component.h"

/// Switches its object off on the other kind of device: touch controls on a desktop, key hints on a phone.
class PlatformFilter : public engine::Component {
    ENGINE_CLASS(PlatformFilter)
protected:
    void OnCreate() override;

private:
    bool forTouch = true;
};
