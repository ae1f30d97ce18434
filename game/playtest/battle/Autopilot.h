#pragma once

#include "engine/base/Random.h"
#include "engine/input/Devices.h"
#include "engine/navigation/Navigation.h"
#include "engine/scene/SceneObject.h"

class VehicleController;

namespace playtest {

/// Plays the own tank like a beginner, by keyboard and mouse or with fingers on the touch controls: it drives towards the
/// nearest enemy, turns its gun on one that it can see, and aims some of its shots beside him.
class Autopilot {
public:
    /// `accuracy` is the share of shots that it means to hit, 0..1.
    explicit Autopilot(float accuracy) : accuracy(accuracy) {}
    /// Lets go of all keys and controls.
    ~Autopilot() { engine::Devices::Get().ReleaseAll(); }

    /// Drives to the nearest pick-up instead of fighting.
    bool collectsPickUps = false;

    /// Before each frame.
    void Play();

private:
    const VehicleController* ChooseEnemy(const VehicleController& own) const;
    void Collect(const VehicleController& own);
    void Drive(const VehicleController& own, engine::Vector3 destination, bool isInPosition);
    void Shoot(const VehicleController& own, const VehicleController& enemy);
    void TurnGun(const VehicleController& own, float yaw);
    void Steer(float throttle, float steering);
    void Turn(float turn);
    void Fire(bool isPressed);
    void Hold(engine::Key key, bool isHeld);

    /// The finger for one of the touch controls.
    struct Finger {
        std::int64_t id;
        std::string_view name;  // of the control
        engine::Handle<engine::SceneObject> control;
    };
    static void Hold(Finger& finger, bool isHeld, engine::Vector2 direction = {});

    const float accuracy;
    Finger driving{101, "MoveJoystick", {}}, aiming{102, "TurretJoystick", {}}, firing{103, "FireButton", {}};
    engine::Random random{7};
    engine::NavigationPath path;
    std::size_t waypoint = 0;
    double nextPlan = 0, reverseUntil = 0, lastProgress = 0;  // game time
    engine::Vector3 progressPosition;
    float aimError = 0;  // degrees, of the next shot
    bool wasLoaded = false;
};

}  // namespace playtest
