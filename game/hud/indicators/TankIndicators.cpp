/*
 * Keeps the indicators in use in a map by player id and the idle ones in a pool; AddIndicator and
 * RemoveIndicator move them between the two. Event handlers look the player up and pass the news
 * on. Each late frame first fades the plates by sight and then lifts those that cover a plate with
 * priority, in that order because a plate faded out neither blocks others nor glides. A routine,
 * started whenever the component is enabled, sorts the indicators by depth at a slower pace.
 */
#include "game/hud/indicators/TankIndicators.h"

#include <algorithm>

#include "engine/graphics/Camera.h"
#include "engine/services/Container.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/map/Sight.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/hud/Flags.h"
#include "game/hud/chat/BattleChatPanelItemData.h"
#include "game/hud/indicators/TankIndicator.h"
#include "game/ports/IConsumablesModel.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

ENGINE_MEMBERS(TankIndicators, engine::Component) {
    members.Required("tankIndicatorTemplate", &TankIndicators::tankIndicatorTemplate);
    members.Required("flagsAtlas", &TankIndicators::flagsAtlas);
    members.Required("consumablesAtlas", &TankIndicators::consumablesAtlas);
    members.Service(&TankIndicators::instantiator);
    members.Service(&TankIndicators::consumablesModel);
}

void TankIndicators::OnCreate() {
    // The own vehicle has no indicator.
    maxIndicatorsCount = GameData::maxPlayers - 1;
    PreloadIndicators(maxIndicatorsCount);
    subscriptions.Add(EventId::VehicleDamageApplied, {this, &TankIndicators::OnVehicleDamageApplied});
    subscriptions.Add(EventId::VehicleHealthChanged, {this, &TankIndicators::OnVehicleHealthChanged});
    subscriptions.Add(EventId::BattleChatCommand, {this, &TankIndicators::OnBattleChatCommand});
    subscriptions.Add(EventId::ConsumableUsed, {this, &TankIndicators::OnConsumableUsed});
    subscriptions.Add(EventId::VehicleKilled, {this, &TankIndicators::OnVehicleKilled});
    subscriptions.Add(EventId::VehicleJoinedBattle, {this, &TankIndicators::OnVehicleJoinedBattle});
    subscriptions.Add(EventId::VehicleLeftTheGame, {this, &TankIndicators::OnVehicleLeftTheGame});
    subscriptions.Add(EventId::VehicleAvailabilityChanged,
                      {this, &TankIndicators::OnVehicleAvailabilityChanged});
}

void TankIndicators::PreloadIndicators(int count) {
    for (int i = 0; i < count; ++i)
        preloadedIndicators.push_back(CreateIndicator());
}

TankIndicator& TankIndicators::CreateIndicator() {
    TankIndicator& indicator = instantiator->Create(tankIndicatorTemplate, &GetObject());
    indicator.GetObject().SetActive(false);
    return indicator;
}

TankIndicator* TankIndicators::Find(int playerId) const {
    const auto* indicator = indicators.Find(playerId);
    return indicator ? indicator->Get() : nullptr;
}

TankIndicator* TankIndicators::TryGetIndicator(int playerId) const {
    TankIndicator* const indicator = Find(playerId);
    return indicator && indicator->Vehicle() && !indicator->Hidden() ? indicator : nullptr;
}

TankIndicator& TankIndicators::AddIndicator(VehicleController& vehicle) {
    RemoveIndicator(vehicle.PlayerId());  // after a reconnection every vehicle joins again
    // The pool is filled for a full battle; if it runs out all the same, one more is made on
    // demand.
    if (preloadedIndicators.empty()) PreloadIndicators(1);
    TankIndicator& indicator = *preloadedIndicators.back();
    preloadedIndicators.pop_back();
    indicator.GetObject().SetName(vehicle.data.playerName);
    indicator.SetHidden(false);
    indicator.Init(vehicle, FindFlag(*flagsAtlas, vehicle.data.country));
    indicators.Set(vehicle.PlayerId(), indicator);
    return indicator;
}

void TankIndicators::RemoveIndicator(int playerId) {
    TankIndicator* const indicator = Find(playerId);
    if (!indicator) return;
    indicator->SetHidden(true);
    // The size still counts this one, since it leaves the map last. With a limit of 9, removing
    // one of 10 destroys it, while removing one of 9 returns it to the pool.
    if (static_cast<int>(indicators.Size()) > maxIndicatorsCount)
        indicator->GetObject().Destroy();
    else
        preloadedIndicators.push_back(indicator);
    indicators.Remove(playerId);
}

void TankIndicators::SetOffenderForMain(int offenderId) {
    // Unmarking comes first: if the same player destroys the own vehicle twice, the other order
    // would end with no mark. An id without an indicator, such as 0, just clears the old one.
    if (TankIndicator* previous = Find(lastOffenderForMainId)) previous->SetIsOffenderForMain(false);
    if (TankIndicator* offender = Find(offenderId)) offender->SetIsOffenderForMain(true);
    lastOffenderForMainId = offenderId;
}

// One indicator moves per step, which spreads the cost of reordering the canvas.
engine::Routine TankIndicators::UpdateDrawOrder() {
    std::vector<engine::Handle<TankIndicator>> farthestFirst;
    while (true) {
        farthestFirst.clear();
        for (const auto& [playerId, indicator] : indicators) {
            if (indicator->IsVisible()) farthestFirst.push_back(indicator);
        }
        // Index 0 goes to the farthest, so nearer siblings are drawn later and on top; equal
        // depths keep the map's order.
        std::ranges::stable_sort(farthestFirst, std::greater(),
                                 [](const auto& indicator) { return indicator->GetDistance(); });
        // This wait also covers an empty list, where the loop below never suspends and the routine
        // would spin forever. With 5 tanks in view a round takes 6 waits, 1.8 seconds.
        co_await engine::Seconds(ORDER_UPDATE_RATE);
        for (std::size_t i = 0; i < farthestFirst.size(); ++i) {
            // RemoveIndicator may have destroyed one during the waits, which empties its handle.
            if (farthestFirst[i]) farthestFirst[i]->UpdateDrawOrder(static_cast<int>(i));
            co_await engine::Seconds(ORDER_UPDATE_RATE);
        }
    }
}

void TankIndicators::FadePlates() {
    const engine::Camera* const camera = engine::Camera::Main();
    const VehicleController* const me = BattleController::MyVehicle();
    if (!camera) return;
    engine::Vector3 viewpoint = camera->GetObject().Position();
    // Scenery between the camera and the own tank dissolves, and hides nobody.
    if (me && me->IsAvailable() && IsHidden(viewpoint, me->Turret()->Position()))
        viewpoint = me->Turret()->Position();
    for (const auto& [playerId, indicator] : indicators) {
        // FadePlate reads the vehicle's position, so the vehicle still has to exist.
        if (indicator->Vehicle() && !indicator->Hidden()) indicator->FadePlate(viewpoint);
    }
}

void TankIndicators::OnLateFrame() {
    FadePlates();
    for (const auto& [playerId, indicator] : indicators) {
        engine::Rect place = indicator->PlateArea();
        // Each frame starts from the plate's own place, without its lift, so it sinks back once
        // nothing is in the way.
        place.y -= indicator->Lift();
        const float lowest = place.y;
        const auto findObstacle = [&] {
            return std::ranges::find_if(indicators, [&](const auto& item) {
                const engine::Rect overlap = Intersection(place, item.second->PlateArea());
                // The tolerance ignores the sliver that rounding can leave between touching edges,
                // or a plate just set on top of another could find it again.
                return overlap.width > 0 && overlap.height > 0.1f && item.second->HasPriorityOver(*indicator);
            });
        };
        // Every pass puts the bottom on the obstacle's top, so the place only rises and the search
        // ends. From 100 with height 20, plates at 90 to 115 and 110 to 140, met in this order,
        // move it to 115 and then 140, a lift of 40.
        for (auto obstacle = findObstacle(); obstacle != indicators.end(); obstacle = findObstacle())
            place.y = obstacle->second->PlateArea().Max().y;
        indicator->LiftTo(place.y - lowest);
    }
}

void TankIndicators::OnVehicleJoinedBattle(EventId, EventInfo* info) {
    VehicleController* const vehicle =
        BattleController::vehicles->TryGetVehicle(info->As<PlayerEvent>().playerId);
    if (!vehicle || vehicle->IsMain()) return;
    TankIndicator& indicator = AddIndicator(*vehicle);
    indicator.RedrawHealthBar(vehicle->Armor());
    // AddIndicator leaves it switched on; one that isn't available yet waits for
    // OnVehicleAvailabilityChanged.
    indicator.SetHidden(!vehicle->IsAvailable());
}

void TankIndicators::OnVehicleLeftTheGame(EventId, EventInfo* info) {
    RemoveIndicator(info->As<PlayerEvent>().playerId);
}

void TankIndicators::OnVehicleAvailabilityChanged(EventId, EventInfo* info) {
    const auto change = info->As<AvailabilityEvent>();
    if (TankIndicator* indicator = Find(change.playerId)) indicator->SetHidden(!change.isAvailable);
}

void TankIndicators::OnVehicleHealthChanged(EventId, EventInfo* info) {
    const auto change = info->As<ArmorEvent>();
    // Find also gives hidden indicators, so their bar is right when they come back.
    if (TankIndicator* indicator = Find(change.playerId)) indicator->RedrawHealthBar(change.armor);
}

void TankIndicators::OnVehicleDamageApplied(EventId, EventInfo* info) {
    const auto report = info->As<DamageReport>();
    // Only hits by the own player show a number.
    if (report.attackerId != BattleController::MyPlayerId()) return;
    if (TankIndicator* indicator = TryGetIndicator(report.victimId)) indicator->ShowDamage(report.damage);
}

void TankIndicators::OnVehicleKilled(EventId, EventInfo* info) {
    const auto kill = info->As<KillEvent>();
    const int victimId = kill.victimId, killerId = kill.killerId;
    // The mark goes when the own player destroys its bearer; if somebody else does, it stays.
    if (victimId == BattleController::MyPlayerId())
        SetOffenderForMain(killerId);
    else if (victimId == lastOffenderForMainId && killerId == BattleController::MyPlayerId())
        SetOffenderForMain(0);
}

void TankIndicators::OnBattleChatCommand(EventId, EventInfo* info) {
    const auto command = BattleChatCommands::Command::From(info);
    TankIndicator* const indicator = command ? TryGetIndicator(command->senderId) : nullptr;
    if (!indicator || indicator->Vehicle()->IsBot()) return;
    indicator->SetupChatMessage(
        BattleChatPanelItemData(*indicator->Vehicle(), command->messageId).ChatMessage(),
        static_cast<float>(GameData::battleChatPanelItemLiveTime));
}

void TankIndicators::OnConsumableUsed(EventId, EventInfo* info) {
    const auto use = info->As<ConsumableUsedEvent>();
    TankIndicator* const indicator = TryGetIndicator(use.playerId);
    const IConsumableInfoModel* const consumable = consumablesModel->GetInfo(use.consumableId);
    if (!indicator || !consumable) return;
    // Without an icon in the atlas nothing is shown.
    if (auto icon = consumablesAtlas->Find(consumable->Icon()))
        indicator->SetupUsedConsumable(std::move(icon), USED_CONSUMABLE_SHOW_DURATION);
}
