#pragma once

#include <memory>

#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"
#include "game/battle/bonuses/BonusInfo.h"
#include "game/model/records/BonusType.h"
#include "game/weapons/VehicleEffect.h"

namespace engine {
class NetworkView;
}

/// A pick-up on the battlefield. It belongs to the room: the master client announces and removes it.
class BonusItem : public engine::Component {
    ENGINE_CLASS(BonusItem)
public:
    using BonusType = ::BonusType;
    using BonusInfo = ::BonusInfo;

    /// Once its network view has its id and payload: registers it and puts it on the ground.
    void OnRealtimeInstantiate();
    /// Removes it on all clients and from the room's event cache. Only on the master client.
    void DestroyForAll();

    /// Its view id.
    int BonusId() const;
    BonusType Type() const { return bonusType; }
    BonusInfo& Info() { return info; }
    /// It lies on one of the map's points; else a destroyed vehicle dropped it.
    bool IsMapBonus() const { return isMapBonus; }
    /// Only the master client decides who gets it.
    bool SyncByMaster() const { return syncByMaster; }
    /// Taken, but not removed yet.
    bool IsTaken() const { return takerId != 0; }
    /// 0 for nobody.
    int TakerId() const { return takerId; }
    void SetTaken(int byPlayer);
    /// A hidden one can't be taken.
    bool IsVisible() const { return isVisible; }
    void SetVisible(bool visible);

    void OnTriggerEnter(engine::Collider& other) override;

protected:
    void OnDestroy() override;

private:
    bool PlaceOnGround();
    void PlaceShadow();

    // Set in the template
    BonusType bonusType = BonusType::None;
    bool syncByMaster = false;
    engine::Handle<engine::SceneObject> shadow;
    engine::LayerMask terrainMask;
    VehicleEffect::ParameterType parameterType = VehicleEffect::ParameterType::None;  // of its timed effect

    engine::Handle<engine::NetworkView> view;
    BonusInfo info;
    int takerId = 0;
    bool isMapBonus = false, isVisible = true;
};
