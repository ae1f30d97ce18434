#pragma once

#include <string_view>

#include "game/app/Dispatcher.h"
#include "game/hud/Widgets.h"

namespace engine {
class Material;
class ParticleSystem;
}  // namespace engine

/// Cracked glass in front of the camera while the own vehicle is badly damaged. It stands beside a particle system.
class CameraCrack : public engine::Component {
    ENGINE_CLASS(CameraCrack)
public:
    bool IsPlaying() const { return isPlaying; }
    void Play();
    /// At once.
    void Disappear();
    void DisappearSmoothly();
    void SetOpacity(float value);

protected:
    void OnCreate() override;

private:
    static constexpr float HEALTH_RATIO_THRESHOLD = 0.4f;
    static constexpr float DISAPPEAING_SPEED = 1;  // opacity per second
    static constexpr std::string_view DISTORTION_SHADER_NAME = "Additive Culled";

    void GetInitialValues();
    engine::Routine Fade();
    void OnVehicleDamageApplied(EventId, EventInfo* info);
    void OnVehicleHealthChanged(EventId, EventInfo* info);
    void OnVehicleRespawned(EventId, EventInfo* info);
    void OnBattleEnd(EventId, EventInfo* info);

    Dispatcher::Subscriptions subscriptions;
    engine::Handle<engine::ParticleSystem> particleSystem;
    std::vector<std::shared_ptr<engine::Material>> materials;  // own copies
    engine::Color initialColor = engine::Color::Clear();
    engine::RoutineHandle disappearingRoutine;
    bool isPlaying = false;
};
