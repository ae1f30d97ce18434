#pragma once

#include "game/weapons/items/SuperWeapon.h"

class Grenade;

/// Lobs a few grenades at the point of the target that was aimed at, ahead of a moving one. It ends when the last one has
/// exploded.
class GrenadeLauncher : public SuperWeapon {
    ENGINE_CLASS(GrenadeLauncher)
public:
    void OnRealtimeInstantiate(const engine::MessageInfo& info) override;
    /// One of its grenades exploded there: every vehicle in the blast is damaged, its owner and his friends too.
    void SendDamage(engine::Vector3 position);

private:
    void Throwing();

    engine::TemplateOf<Grenade> grenadeTemplate;
    SoundClips shotSounds;
    int grenadesAmount = 3;
    float throwDelay = 0.33f;
    engine::Vector3 aimPosition;
    int thrownCount = 0, explodedCount = 0;
};

/// A ballistic projectile, local to each client. Once armed, it explodes at the first contact.
class Grenade : public engine::Component {
    ENGINE_CLASS(Grenade)
public:
    void Init(GrenadeLauncher& thrower, const IConsumableInfoModel& consumable, AudioDispatcher& audio);
    /// From where it is, to meet a point that moves.
    void Throw(engine::Vector3 aimPosition, engine::Vector3 aimVelocity);
    /// The launch velocity that takes it from `origin` to `target` in `seconds`, under gravity alone.
    static engine::Vector3 CalculateThrowForce(engine::Vector3 origin, engine::Vector3 target, float seconds);

    void OnTriggerEnter(engine::Collider& other) override { TryExplode(other); }
    void OnTriggerStay(engine::Collider& other) override { TryExplode(other); }

protected:
    void OnPhysicsStep() override;

private:
    void Arm();
    void TryExplode(const engine::Collider& touched);
    void Explode();

    std::shared_ptr<engine::Template> explosionEffect;
    SoundClips explosionSounds;
    float speed = 185;  // along the line of sight
    AudioDispatcher* audioDispatcher = nullptr;
    engine::Handle<GrenadeLauncher> launcher;  // without it the grenade does no damage
    engine::Vector3 lastPosition;  // in the last physics step; until it is armed, where it was thrown
    bool isArmed = false, isExploded = false;
};
