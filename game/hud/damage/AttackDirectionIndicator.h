#pragma once

#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"
#include "game/hud/Widgets.h"

/// An arrow that points from the own turret to an attacker, with the damage of his hit. Up is along the own barrel.
class AttackDirectionIndicator : public engine::Component {
    ENGINE_CLASS(AttackDirectionIndicator)
public:
    void Init(VehicleController& attacker, int damage);
    /// Moves the damage outwards if a newer hit from the same side needs its place.
    void MakeRoomFor(const AttackDirectionIndicator& newer);
    void Hide();
    bool IsAvailable() const;

protected:
    void OnFrame() override;

private:
    void PlaceDamage(int newRow);

    int row = 0;  // of the damage, from the arrow outwards
    engine::Handle<engine::Label> lblDamage;
    engine::Handle<engine::SceneObject> attackerTransform, victimTransform;  // his muzzle, the own turret
};

/// Gives each hit on the own vehicle an arrow. All of them hide at the own respawn.
class AttackDirectionIndicatorsManager : public engine::Component {
    ENGINE_CLASS(AttackDirectionIndicatorsManager)
public:
    AttackDirectionIndicator& CreateIndicator();
    AttackDirectionIndicator& GetAvailibleIndicator();

protected:
    void OnCreate() override;

private:
    void DetermineAtackDirectrion(EventId, EventInfo* info);
    void OnMyVehicleRespawned(EventId, EventInfo*);

    int preloadedSize = 1;
    engine::TemplateOf<AttackDirectionIndicator> indicatorTemplate;

    Dispatcher::Subscriptions subscriptions;
    std::vector<engine::Handle<AttackDirectionIndicator>> indicators;
};
