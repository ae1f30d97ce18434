#pragma once

namespace engine {
class Collider;
class SceneObject;
}  // namespace engine
class ITurretBehaviour;

/// Turns one vehicle's turret. Angles are in degrees; parts are null when the model lacks them.
class ITurretController {
public:
    virtual ~ITurretController() = default;

    virtual engine::SceneObject* Turret() const = 0;
    virtual engine::SceneObject* ShotPoint() const = 0;
    virtual engine::SceneObject* CannonEnd() const = 0;
    virtual engine::Collider* TurretCollider() const = 0;

    /// Degrees per second.
    virtual float TurretRotationSpeed() const = 0;
    /// The yaw relative to the hull, 0..360.
    virtual float RotationAngle() const = 0;
    virtual void SetRotationAngle(float yaw) = 0;
    /// How far it will turn in this frame.
    virtual float TurretRotationValue() const = 0;
    virtual void SetTurretRotationValue(float degrees) = 0;
    /// Whether it is returning to straight ahead.
    virtual bool TurretCentering() const = 0;
    virtual void SetTurretCentering(bool on) = 0;

    virtual void Initialize() = 0;
    /// One frame of turret control.
    virtual void RotateTurret() = 0;
    /// Straight ahead, at once.
    virtual void ResetPosition() = 0;
    virtual void RemoveBehaviour(ITurretBehaviour& behaviour) = 0;
};

/// Runs each frame before the turret turns, and may change TurretRotationValue.
class ITurretBehaviour {
public:
    virtual ~ITurretBehaviour() = default;
    virtual void Initialize(ITurretController& controller) = 0;
    virtual void Execute() = 0;
};

/// How a turret turns while the camera is zoomed.
class ITurretBaseSettings {
public:
    virtual ~ITurretBaseSettings() = default;
    // Factors on its speed.
    virtual float ZoomedSpeedQualifier() const = 0;
    virtual float ZoomedAndAimedSpeedQualifier() const = 0;
    /// How far it turns for each pixel that the mouse moves, at the player's aiming speed.
    virtual float ZoomedDegreesPerPixel() const = 0;
};
