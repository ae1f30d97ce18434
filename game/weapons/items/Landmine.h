#pragma once

#include "game/app/Dispatcher.h"
#include "game/weapons/items/DamagingItem.h"

namespace engine {
class SphereCollider;
}
namespace Disconnect {
class BattleConnectManager;
}

/// Lies on the ground and explodes when anything touches it, its owner too. Only the owning client arms it; the others
/// show the explosion when their copy is destroyed. Its template's trigger starts disabled.
class Landmine : public DamagingItem {
    ENGINE_CLASS(Landmine)
public:
    /// Under which the connection keeps the player's mines while his line is lost; see CarriedConsumables::ReplaceMines.
    static constexpr std::string_view kStoredMines = "MyMines";

    void OnRealtimeInstantiate(const engine::MessageInfo& info) override;
    void OnTriggerEnter(engine::Collider& other) override { OnTouched(other); }
    void OnTriggerStay(engine::Collider& other) override { OnTouched(other); }

protected:
    void OnDestroy() override;

private:
    engine::Routine SetUpWhenVehiclesAreKnown();
    /// Onto the terrain below.
    void PutCorrectly();
    void UpdateColliderActivity();
    void OnTouched(engine::Collider& other);
    /// For everybody, without damage.
    void Remove();
    void ShowExplosion();
    void OnBeforeReconnecting(EventId, EventInfo*);
    void OnVehicleLeftGame(EventId, EventInfo* info);
    /// A bot's mine goes with the master who armed it. Whoever loses the role unasked can't remove it; his successor does.
    void OnSwitchMasterFromMe(EventId, EventInfo*);

    std::shared_ptr<engine::Template> explosionEffect;
    std::shared_ptr<engine::SoundClip> explosionSound;
    Disconnect::BattleConnectManager* connection = nullptr;
    engine::Handle<engine::SphereCollider> sphereCollider;
    bool isExploded = false;
    Dispatcher::Subscriptions subscriptions;
};
