#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/weapons/DamageEvent.h"

/// Batches the hits that this client's shells score and reports them to the victims' owners at a fixed interval:
/// one ShellHit event per attacker, victim and shell type, whatever the rate of fire. One per battle scene.
class ShellHitDispatcher : public engine::Component {
    ENGINE_CLASS(ShellHitDispatcher)
public:
    /// `localPosition` is in the victim's space.
    static void AccumulateDamage(int victimId, int attackerId, int damage, engine::Vector3 localPosition,
                                 GunShellInfo::ShellType shellType);

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    void SyncShellHits();

    inline static engine::Handle<ShellHitDispatcher> instance;
    static std::vector<DamageEvent> shellHits;  // damage and hits summed up, at the latest hit's position
};
