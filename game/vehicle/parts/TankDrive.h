#pragma once

#include <vector>

#include "engine/base/Curve.h"
#include "engine/base/Math.h"
#include "engine/base/Object.h"

namespace engine {
struct Collision;
}
class TankController;

/// Moves a tank on the client that simulates it. It is kinematic in spirit: each physics step it writes the rigid
/// body's velocities, and physics only resolves contacts.
class TankDrive {
public:
    struct Settings {
        float maxFreeMoveAngle = 0;  // degrees of tilt up to which climbing is not slowed
        float maxClimbAngle = 0;     // and at which `climbCurve` ends
        engine::Curve climbCurve;    // factor on the velocity, over 0..1 between those angles
        /// Per second and below 50, around the hull's axes; without it a stone spins the tank around.
        engine::Vector3 angularDrag;
    };

    explicit TankDrive(TankController& tank) : tank(tank) {}
    void Configure(Settings values);

    /// One physics step. `speed` is in units per second; for `rotationSpeed` see TankController::RotationSpeed.
    void Step(float speed, float rotationSpeed);
    /// A contact with another tank or with a wall limits the next step.
    void RecordContact(const engine::Collision& collision);
    /// Whether a wall, or a tank that has its back to one, kept it from moving that way in the last step.
    bool IsBlocked(engine::Vector3 direction) const;

private:
    static constexpr float EQUILIBRIUM_SMOOTHNESS = 0.1f;  // share of the way to level, per step in the air

    /// Another tank that this one touched in the last physics step.
    struct TankContact {
        engine::Handle<TankController> other;
        engine::Vector3 normalSum;  // of all contact points, towards this tank
    };

    /// Scenery that it touched in the last physics step, or a tank that can't give way.
    struct Wall {
        engine::Vector3 towards;  // horizontal
        float arm = 0;            // lever arm of a push there about the centre of mass, in metres
        bool isUpright = false;   // turned against anything else, the tank would be squeezed out upwards
        float impulse = 0;        // that holds the tank back, per mass
    };

    void DriveOnGround(float speed, float rotationSpeed);
    void LevelAtWall();
    void LevelInAir();
    /// Turns the hull by that share of the way to level.
    void TurnToLevel(float share);
    void CrawlIfBeached(float speed);
    void ApplyAngularDrag();
    void CancelTipping();
    void RecordTankContact(TankController& other, const engine::Collision& collision);
    void RecordWalls(const engine::Collision& collision);
    /// Adds the touched tanks that can't give way to `walls`.
    void RecordBlockedTanks();
    /// `velocity` with its component into each touched tank and wall reduced to a push. In a gap it also turns the tank.
    engine::Vector3 LimitPush(engine::Vector3 velocity);

    TankController& tank;
    Settings settings;
    std::vector<TankContact> tankContacts;
    std::vector<Wall> walls, blocked;  // `blocked` are those of the step before, which other tanks ask for
    engine::Vector3 requiredLocalVelocity;  // of the last step on the ground
    float secondsOffGround = 0;
};
