#pragma once

#include "engine/scene/Component.h"

/// Marks the battlefield. Its object's position and its scale along x and z are the origin and extent of the minimap.
class Map : public engine::Component {
    ENGINE_CLASS(Map)
public:
    inline static engine::Handle<Map> Instance;

    /// The battle camera's far plane, in metres.
    float CameraClippingDistance() const { return cameraClippingDistance; }

    /// The zones along the border; null where the map has none.
    static engine::Collider* OutOfMapWarningCol();
    static engine::Collider* OutOfMapCol();
    static engine::Collider* OutOfMapRespawnCol();

protected:
    void OnCreate() override;

private:
    float cameraClippingDistance = 1500;
    engine::Handle<engine::Collider> outOfMapWarningCol, outOfMapCol, outOfMapRespawnCol;
};
