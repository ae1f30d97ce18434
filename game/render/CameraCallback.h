#pragma once

#include "engine/graphics/Camera.h"

/// A registration on one of the per-camera events, held at most once and removed with its owner.
///
///     CameraCallback draw{Camera::BeforeCamera, {this, &Flare::Draw}};
///     void OnEnable() override { draw.Enable(); }
class CameraCallback {
public:
    using Event = engine::Event<engine::Camera&>;

    CameraCallback(Event& event, Event::Handler handler) : event(event), handler(handler) {}
    CameraCallback(const CameraCallback&) = delete;
    CameraCallback& operator=(const CameraCallback&) = delete;
    ~CameraCallback() { Disable(); }

    void Enable() {
        if (!std::exchange(isEnabled, true)) event.Add(handler);
    }
    void Disable() {
        if (std::exchange(isEnabled, false)) event.Remove(handler);
    }

private:
    Event& event;
    Event::Handler handler;
    bool isEnabled = false;
};
