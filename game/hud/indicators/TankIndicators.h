#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"
#include "game/hud/Widgets.h"

class IConsumablesModel;
class TankIndicator;

/// Gives every other vehicle a TankIndicator from a pool and passes the battle's events on to them. Near ones are drawn
/// over far ones, whose plates rise until they can be read too.
class TankIndicators : public engine::Component {
    ENGINE_CLASS(TankIndicators)
public:
    /// Null unless that player's indicator is on the screen.
    TankIndicator* TryGetIndicator(int playerId) const;
    TankIndicator& AddIndicator(VehicleController& vehicle);
    void RemoveIndicator(int playerId);
    /// Moves the mark of who last destroyed the own vehicle; 0 for nobody.
    void SetOffenderForMain(int offenderId);

protected:
    void OnCreate() override;
    void OnEnable() override { StartRoutine(UpdateDrawOrder()); }
    void OnLateFrame() override;

private:
    static constexpr float USED_CONSUMABLE_SHOW_DURATION = 2;  // seconds
    static constexpr float ORDER_UPDATE_RATE = 0.3f;           // seconds

    /// Also a hidden one.
    TankIndicator* Find(int playerId) const;
    void PreloadIndicators(int count);
    TankIndicator& CreateIndicator();
    engine::Routine UpdateDrawOrder();
    void FadePlates();

    void OnVehicleJoinedBattle(EventId, EventInfo* info);
    void OnVehicleLeftTheGame(EventId, EventInfo* info);
    void OnVehicleAvailabilityChanged(EventId, EventInfo* info);
    void OnVehicleHealthChanged(EventId, EventInfo* info);
    void OnVehicleDamageApplied(EventId, EventInfo* info);
    void OnVehicleKilled(EventId, EventInfo* info);
    void OnBattleChatCommand(EventId, EventInfo* info);
    void OnConsumableUsed(EventId, EventInfo* info);

    engine::TemplateOf<TankIndicator> tankIndicatorTemplate;
    std::shared_ptr<engine::SpriteAtlas> flagsAtlas, consumablesAtlas;

    engine::Container* instantiator = nullptr;
    IConsumablesModel* consumablesModel = nullptr;
    Dispatcher::Subscriptions subscriptions;
    engine::OrderedMap<int, engine::Handle<TankIndicator>> indicators;  // by player id
    std::vector<engine::Handle<TankIndicator>> preloadedIndicators;     // idle
    int lastOffenderForMainId = 0;
    int maxIndicatorsCount = 0;
};
