#pragma once

#include <vector>

#include "engine/scene/Component.h"

namespace VQ::Physics {
class IWheel;
}
class TankController;

/// Spins and steers all wheels of the tank on the same object by that tank's motion.
class TransmissionController : public engine::Component {
    ENGINE_CLASS(TransmissionController)
public:
    /// One physics step of a tank that is simulated here.
    virtual void Receive();
    /// Rolls the wheels for one physics step at that speed.
    virtual void Spin(float speed);
    /// Moves the steering a step towards that value, -1..1.
    void Turn(float value);
    bool IsAWD() const;

protected:
    void OnCreate() override;

private:
    static constexpr float STEERING_SMOOTHNESS_RATIO = 0.5f;        // share of the way per step
    static constexpr float STEERING_SMOOTHNESS_RATIO_CLONE = 0.1f;  // max change per step, for other vehicles

    bool inverse = false;  // the wheels spin the other way

    engine::Handle<TankController> owner;
    std::vector<VQ::Physics::IWheel*> wheels;
    float currentTurnValue = 0;
};

class TransmissionControllerVL : public TransmissionController {
    ENGINE_CLASS(TransmissionControllerVL)
};
