// What the battle controller does about spawns, pick-ups, effects and kills.
#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/rooms/NetworkView.h"
#include "engine/rooms/RoomClient.h"
#include "engine/services/Container.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleItem.h"
#include "game/battle/bonuses/BonusDispatcher.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/bots/BotDispatcher.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/hud/notices/IEPanel.h"
#include "game/hud/notices/Notifier.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IConsumablesModel.h"
#include "game/server/BattleServer.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

namespace {

/// Messages from other clients are checked with this; their callers log the reason and drop them.
void Require(bool condition, const char* reason) {
    if (!condition) throw Error(reason);
}

// Both values come from another client. An unknown vehicle id, or a team such as 2, throws before
// anything is built from the record.
void CheckVehicle(const TankData& record, int vehicleId) {
    Require(GameData::vehicleInfos.Has(vehicleId), "the vehicle is not in the catalogue");
    Require(record.teamId == 0 || record.teamId == 1, "there is no such team");
}

// For objects that belong to the room and not to a player. Both conditions are needed: the second
// keeps even the master from using a view id of some player.
void CheckRoomObject(const RoomEvent& event, int viewId) {
    Require(event.isFromMaster, "only the master may send it");
    Require(RoomClient::IsRoomViewId(viewId), "its view id is not one of the room's");
}

void SpawnBot(const RoomEvent& event) {
    const BotSpawnEvent bot = BotSpawnEvent::Parse(event.content);
    CheckRoomObject(event, bot.viewId);
    CheckVehicle(*bot.vehicleData, bot.vehicleId);
    // Vehicles and scores are looked up by player id, so a bot under a player's id would get mixed
    // up with that player.
    Require(BotDispatcher::IsBotId(bot.vehicleData->playerId), "its player id is not a bot's");
    const auto data =
        InstantiationDataBot::Create(bot.vehicleData, bot.behaviour, bot.kickBotAt, 0, bot.vehicleId);
    // The last argument tells a bot from a player, for whom VehicleSpawn passes false.
    BattleController::vehicles->VehicleSpawn(bot.templateName, bot.position, bot.rotation, bot.viewId,
                                             data.GetObjectArray(), true);
}

BattleItemSpawnEvent ReadBattleItem(const RoomEvent& event) {
    BattleItemSpawnEvent item = BattleItemSpawnEvent::Parse(event.content);
    // A player may spawn an item on a view of his own. On any other view the item must come from
    // the master and use one of the room's ids.
    if (RoomClient::OwnerOfView(item.viewId) != event.sender) CheckRoomObject(event, item.viewId);
    const int ownerId = InstantiationDataBase::Parse<InstantiationDataConsumable>(item.data).OwnerId;
    // The owner is named a second time inside the item's data, which the check of the view id
    // doesn't cover.
    Require(Dispatcher::SpeaksFor(event, ownerId), "it names another player as its owner");
    return item;
}

}  // namespace

void BattleController::SubscribeToBattleEvents() {
    RoomClient::Current().EventReceived.Add(this, &BattleController::OnRealtimeEvent);
    // Early, so that the other handlers find the registry and the scores up to date.
    subscriptions.Add(EventId::VehicleKilled, {this, &BattleController::OnVehicleKilled}, 1);
    subscriptions.Add(EventId::VehicleLeftTheGame, {this, &BattleController::OnVehicleLeftTheGame}, 2);
    subscriptions.Add(EventId::ItemTaken, {this, &BattleController::OnItemTaken}, 2);
    subscriptions.Add(EventId::ShellEffect, {this, &BattleController::OnShellEffect});
    subscriptions.Add(EventId::VehicleEffectRequest, {this, &BattleController::OnVehicleEffectRequest});
    subscriptions.Add(EventId::VehicleEffectApply, {this, &BattleController::OnVehicleEffectApply});
    subscriptions.Add(EventId::VehicleEffectCancelled, {this, &BattleController::OnVehicleEffectCancel});
}

// --- Spawns

void BattleController::OnRealtimeEvent(const RoomEvent& event) {
    // The room's events all arrive through this callback, so a code that matches none of the three
    // cases is passed over in silence.
    const auto code = static_cast<BattleEvent>(event.code);
    // Parsing and checks report by throwing, so one bad event is logged and dropped without
    // disturbing those that follow.
    try {
        if (code == BattleEvent::BotSpawn) {
            SpawnBot(event);
        } else if (code == BattleEvent::BonusSpawn) {
            const BonusSpawnEvent bonus = BonusSpawnEvent::Parse(event.content);
            CheckRoomObject(event, bonus.viewId);
            BonusDispatcher::BonusSpawn(bonus);
        } else if (code == BattleEvent::BattleItemSpawn) {
            // ReadBattleItem runs before the routine is created, so its errors still land in the
            // catch below. What fails later, after the load, is handled inside the routine.
            StartRoutine(BattleItemSpawnRoutine(ReadBattleItem(event)));
        }
    } catch (const Error& error) {
        LogWarning("The {0} event of player {1} is dropped: {2}", code, event.sender, error.what());
    }
}

void BattleController::VehicleSpawn(std::string name, Vector3 position, Quaternion rotation, int viewId,
                                    Value vehicleData, int superWeaponId, int vehicleId,
                                    const MessageInfo& info) {
    std::shared_ptr<TankData> record;
    try {
        record = vehicleData.AsObject<TankData>();
        // The sender is known from the message itself, so it is compared with both the record's
        // player and the view's owner: player 3 can't spawn a vehicle under the id or the view of
        // player 5.
        Require(record->playerId == info.sender && RoomClient::OwnerOfView(viewId) == info.sender &&
                    IsRecordOfItsPlayer(*record),
                "it names another player");
        CheckVehicle(*record, vehicleId);
    } catch (const Error& error) {
        return LogWarning("The vehicle of player {0} is dropped: {1}", info.sender, error.what());
    }
    // The registry is touched only after all the checks have passed, so a dropped message leaves
    // nothing behind.
    registry->VehicleSpawn(name, position, rotation, viewId,
                           InstantiationDataPlayer::Create(record, superWeaponId, vehicleId).GetObjectArray(),
                           false);
}

// The item is taken by value because the argument is a temporary: a reference would dangle once
// the coroutine is suspended by the load.
Routine BattleController::BattleItemSpawnRoutine(BattleItemSpawnEvent item) {
    const auto model = co_await AssetBundles::AssetBundleManager::LoadGameAssetAsync<Template>(
        BattleControllerVehicles::BUNDLE, item.templateName);
    if (!model) co_return;
    // Both components are dereferenced below without a further check, so a template lacking either
    // is turned away before it is copied.
    if (!model->Get<BattleItem>() || !model->Get<NetworkView>())
        co_return LogWarning("'{0}' is no battle item and isn't spawned", item.templateName);

    // The pose is set on the copy while it is still outside of the scene, so the item never shows
    // up at the template's own position.
    NewTree tree = model->Copy();
    tree.Root().SetPose(item.position, item.rotation);
    SceneObject& object = instantiator->Place(std::move(tree));
    // The view gets its id and data before the item is told about its creation.
    object.Get<NetworkView>()->SetUp(item.viewId, item.data);
    if (object.IsDestroyed()) co_return;  // its end, or its owner's, was announced during the load
    // The try block in OnRealtimeEvent has long been left when the load completes, so errors are
    // caught here, and the item already placed is destroyed.
    try {
        object.Get<BattleItem>()->OnRealtimeInstantiate({.time = RoomClient::Current().NetworkTime()});
    } catch (const Error& error) {
        LogWarning("The battle item '{0}' is dropped: {1}", item.templateName, error.what());
        object.Destroy();
    }
}

void BattleController::OnVehicleLeftTheGame(EventId, EventInfo* info) {
    const int playerId = info->As<EventInfo_I>().int1;
    VehicleController* vehicle = registry->TryGetVehicle(playerId);
    if (!vehicle) return;
    // The registry and the scores let go of the player with or without a connection; only the
    // explosion and the table's refresh depend on it. The pointer is still used after the removal.
    ForgetPlayerData(playerId);
    // Without the connection all vehicles go at once, and the table stays as the player last saw it.
    if (!RoomClient::Current().IsConnectedAndReady()) return;
    vehicle->Explode();
    RefreshStatTable();
}

// --- Pick-ups and effects

void BattleController::OnItemTaken(EventId, EventInfo* info) {
    // int1 is the bonus type, int2 is handed on to TakeBonus as it is, and int3 is the player id
    // of the taker.
    const auto& taken = info->As<EventInfo_III>();
    const auto type = static_cast<BonusType>(taken.int1);
    if (VehicleController* vehicle = registry->TryGetVehicle(taken.int3))
        vehicle->TakeBonus(type, taken.int2);
    else
        LogWarning(
            "Got network event TakeBonus with type '{0}' but vehicle not registered. Maybe still "
            "initializing!",
            type);
}

void BattleController::OnShellEffect(EventId, EventInfo* info) {
    auto& payload = info->As<EventInfo_U>();
    // Item 0 is the target's player id and item 1 the serialized effect. A client whose own
    // vehicle isn't the target ignores the event.
    if (MyVehicle() && payload.Item(0).As<int>() == myPlayerId)
        MyVehicle()->ApplyEffect(*VehicleEffect::Deserialize(payload.Item(1)));
}

/// Only its owner may change a vehicle, so the others ask him.
void BattleController::OnVehicleEffectRequest(EventId, EventInfo* info) {
    auto& payload = info->As<EventInfo_U>();
    VehicleController* vehicle = registry->TryGetVehicle(payload.Item(0).As<int>());
    // IsMine rather than a comparison with MyVehicle, because a client can also own bots and has
    // to answer for them.
    if (!vehicle || !vehicle->IsMine()) return;
    // The values come from the catalogue: another player could ask for any.
    const std::shared_ptr<VehicleEffect> requested = VehicleEffect::Deserialize(payload.Item(1));
    // The request only supplies a consumable id and an effect type; the effect applied is the one
    // the catalogue holds for them. If either lookup finds nothing, the request is dropped.
    const IConsumableInfoModel* consumable =
        GameData::Instance->ConsumablesModel().GetInfo(requested->ConsumableId());
    if (const VehicleEffect* effect =
            consumable ? consumable->FindTargetedEffect(requested->Type()) : nullptr)
        vehicle->ApplyEffect(*effect);
    else
        LogWarning("An effect for vehicle {0} is dropped: no targeted consumable has it",
                   vehicle->PlayerId());
}

void BattleController::OnVehicleEffectApply(EventId, EventInfo* info) {
    auto& payload = info->As<EventInfo_U>();
    VehicleController* vehicle = registry->TryGetVehicle(payload.Item(0).As<int>());
    if (!vehicle) return;
    const std::shared_ptr<VehicleEffect> effect = VehicleEffect::Deserialize(payload.Item(1));
    // The effect is recorded on whichever vehicle it names, while the panel shows only the own
    // vehicle's effects and may not exist yet. A repeated effect updates its cell instead of
    // adding a second one.
    const bool isNew = vehicle->FixateEffect(effect);
    if (vehicle != MyVehicle() || !IEPanel::Instance) return;
    if (isNew)
        IEPanel::Instance->AddCell(effect);
    else
        IEPanel::Instance->UpdateCell(static_cast<int>(effect->Type()));
}

void BattleController::OnVehicleEffectCancel(EventId, EventInfo* info) {
    const auto& cancelled = info->As<EventInfo_II>();
    VehicleController* vehicle = registry->TryGetVehicle(cancelled.int1);
    if (!vehicle) return;
    // The panel finds its cell by the effect's type, so the effect has to be looked up before
    // TakeEffectAway removes it.
    const auto* effect = vehicle->Effects().Find(cancelled.int2);
    if (effect && vehicle == MyVehicle() && IEPanel::Instance)
        IEPanel::Instance->RemoveCell(static_cast<int>((*effect)->Type()));
    vehicle->TakeEffectAway(cancelled.int2);
}

// --- Kills. Each client counts only for the vehicles that it owns.

void BattleController::OnVehicleKilled(EventId, EventInfo* info) {
    // int1 is the victim and int2 the attacker, both as player ids.
    const auto& kill = info->As<EventInfo_III>();
    VehicleController* victim = registry->TryGetVehicle(kill.int1);
    // A vehicle that is already out of action is skipped, so a second report of the same kill
    // isn't counted again.
    if (!victim || !victim->IsAvailable()) return;
    // The attacker can be gone by the time his shell or mine strikes; the victim dies all the same.
    VehicleController* attacker = registry->TryGetVehicle(kill.int2);
    victim->Explode();
    // If player 5 kills player 3, client 3 counts the death, client 5 counts the kill, and a third
    // client only shows the explosion. A client that owns both vehicles, such as two bots, does
    // both.
    if (victim->IsMine()) CountDeath(*victim, attacker);
    if (attacker && attacker->IsMine()) CountKill(*victim, *attacker);
}

void BattleController::CountDeath(VehicleController& victim, const VehicleController* attacker) {
    scoreCounter->DeathInto(victim, 1);
    // A bot's death counts in the scores but is neither reported to the server nor remembered for
    // revenge.
    if (victim.IsBot()) return;
    // 0 stands for an unknown attacker, so such a death also wipes out an earlier offender.
    lastOffender = attacker ? attacker->PlayerId() : 0;
    battleServer->Death(attacker ? attacker->data.profileId : 0);
}

void BattleController::CountKill(VehicleController& victim, VehicleController& attacker) {
    // Destroying oneself or a friend brings neither a kill nor experience; the victim's death has
    // been counted separately.
    if (&victim == &attacker || registry->AreFriends(victim, attacker)) return;
    // Worked out once, because the score, the server's report and the event at the end must all
    // carry the same amount.
    const int experience = BonusDispatcher::ExperienceBonusAmount(victim, attacker, true);
    scoreCounter->KillInto(attacker, 1);
    scoreCounter->ScoreInto(attacker, experience);
    // A bot's kill ends with the scores; the server report, the notices and the experience event
    // are for the player.
    if (attacker.IsBot()) return;

    battleServer->Kill(victim.data.profileId, experience);
    if (!profile->IsBattleTutorial()) {
        // Each death allows one revenge. After being destroyed by player 7, lastOffender is 7;
        // destroying 7 sends the event and sets it to 0, so the next kill of 7 is an ordinary one.
        if (lastOffender == victim.PlayerId()) {
            lastOffender = 0;
            Dispatcher::Send(EventId::RevengeDone, EventInfo_I(victim.PlayerId()));
        }
        notifier->ShowBonus("Kill", 0, {"\n" + victim.data.playerName});
    }
    // Sent in the tutorial too, where only the revenge and the kill notice are left out.
    Dispatcher::Send(EventId::ExperienceAcquired, EventInfo_I(experience));
}
