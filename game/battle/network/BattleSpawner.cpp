/*
 * Makes the objects that clients announce, once the sender's right to announce them is checked.
 * Bots, pick-ups and battle items arrive as room events in OnRealtimeEvent, while a player's
 * vehicle comes through the static VehicleSpawn with its sender in the MessageInfo. A failed check
 * throws from Require, and the entry point logs the reason and drops the message. Battle items
 * finish in a routine because their template is loaded asynchronously, so that routine handles its
 * own errors.
 */
#include "game/battle/network/BattleSpawner.h"

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/rooms/NetworkView.h"
#include "engine/rooms/RoomClient.h"
#include "engine/services/Container.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleItem.h"
#include "game/battle/bonuses/BonusDispatcher.h"
#include "game/battle/bonuses/BonusInfo.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/bots/BotDispatcher.h"
#include "game/model/GameData.h"
#include "game/vehicle/TankData.h"

using namespace engine;
using BattleEvent = BattleController::BattleEvent;

namespace {

/// Messages from other clients are checked with this; their callers log the reason and drop them.
void Require(bool condition, const char* reason) {
    if (!condition) throw Error(reason);
}

void CheckVehicle(const TankData& record, int vehicleId, const std::string& templateName, bool isBot) {
    // Comes first because the catalogue entry is dereferenced on the next line.
    Require(GameData::vehicleInfos.Has(vehicleId), "the vehicle is not in the catalogue");
    const VehicleInfo& info = *GameData::vehicleInfos.At(vehicleId);
    // The id and the template arrive separately and must agree. Bots and players have different
    // templates for the same vehicle, so `isBot` picks the one to compare with.
    Require(templateName == (isBot ? info.TemplateNameBot() : info.TemplateNameBattle()),
            "the template is not the vehicle's");
    Require(TankData::IsNameAllowed(record.playerName), "the game server allows no such name");
    Require(record.teamId == 0 || record.teamId == 1, "there is no such team");
}

// For objects that belong to the room and not to a player: the sender must be the master and the
// view id must be from the room's range.
void CheckRoomObject(const RoomEvent& event, int viewId) {
    Require(event.isFromMaster, "only the master may send it");
    Require(RoomClient::IsRoomViewId(viewId), "its view id is not one of the room's");
}

// Both callers run this after their other checks, so a message that fails one of those never gets
// as far as ExpectView.
void ExpectObject(int viewId) {
    Require(RoomClient::Current().ExpectView(viewId), "its view id is in use");
}

void SpawnBot(const RoomEvent& event) {
    const BotSpawnEvent bot = BotSpawnEvent::Parse(event.content);
    CheckRoomObject(event, bot.viewId);
    CheckVehicle(*bot.vehicleData, bot.vehicleId, bot.templateName, true);
    // Keeps a bot from being registered under a player's id.
    Require(BotDispatcher::IsBotId(bot.vehicleData->playerId), "its player id is not a bot's");
    // The 0 is the super weapon id: bots spawned here have none.
    const auto data =
        InstantiationDataBot::Create(bot.vehicleData, bot.behaviour, bot.kickBotAt, 0, bot.vehicleId);
    BattleController::vehicles->VehicleSpawn(bot.templateName, bot.position, bot.rotation, bot.viewId,
                                             data.GetObjectArray(), true);
}

BattleItemSpawnEvent ReadBattleItem(const RoomEvent& event) {
    BattleItemSpawnEvent item = BattleItemSpawnEvent::Parse(event.content);
    // A player may use a view id of his own; for any other id the sender has to be the master and
    // the id one of the room's.
    if (RoomClient::OwnerOfView(item.viewId) != event.sender) CheckRoomObject(event, item.viewId);
    // The payload is read as a plain consumable whatever its kind, since aimed layouts begin with
    // the same two elements: [7, 3, 12, aim point] gives owner 7.
    const int ownerId = InstantiationDataBase::Parse<InstantiationDataConsumable>(item.data).OwnerId;
    // Applies to the master's items as well, not just to those with a player's view id.
    Require(Dispatcher::SpeaksFor(event, ownerId), "it names another player as its owner");
    return item;
}

}  // namespace

BattleSpawner::BattleSpawner(Component& host, Container& instantiator)
    : host(host), instantiator(instantiator) {
    RoomClient::Current().EventReceived.Add(this, &BattleSpawner::OnRealtimeEvent);
}

BattleSpawner::~BattleSpawner() {
    // The client may be gone before this object, and then there is nothing to unsubscribe from.
    if (RoomClient::Exists())
        RoomClient::Current().EventReceived.Remove(this, &BattleSpawner::OnRealtimeEvent);
}

void BattleSpawner::OnRealtimeEvent(const RoomEvent& event) {
    // The code comes from the network and may match none of the three branches; such an event is
    // ignored without a log entry.
    const auto code = static_cast<BattleEvent>(event.code);
    try {
        if (code == BattleEvent::BotSpawn) {
            SpawnBot(event);
        } else if (code == BattleEvent::BonusSpawn) {
            const BonusSpawnEvent bonus = BonusSpawnEvent::Parse(event.content);
            CheckRoomObject(event, bonus.viewId);
            Require(bonus.info->amount >= 0, "it has a negative amount");
            ExpectObject(bonus.viewId);
            BonusDispatcher::BonusSpawn(bonus);
        } else if (code == BattleEvent::BattleItemSpawn) {
            const BattleItemSpawnEvent item = ReadBattleItem(event);
            ExpectObject(item.viewId);
            // The item is copied into the routine, as the local one ends with this block.
            host.StartRoutine(BattleItemSpawnRoutine(item));
        }
    } catch (const Error& error) {
        LogWarning("The {0} event of player {1} is dropped: {2}", code, event.sender, error.what());
    }
}

void BattleSpawner::VehicleSpawn(const std::string& name, Vector3 position, Quaternion rotation, int viewId,
                                 const Value& vehicleData, int superWeaponId, int vehicleId,
                                 const MessageInfo& info) {
    std::shared_ptr<TankData> record;
    try {
        record = vehicleData.AsObject<TankData>();
        // Three claims must name the sender: the record's player id, the owner of the view id and,
        // through IsRecordOfItsPlayer, the profile. One that differs would give him a vehicle in
        // another player's name.
        Require(record->playerId == info.sender && RoomClient::OwnerOfView(viewId) == info.sender &&
                    IsRecordOfItsPlayer(*record),
                "it names another player");
        CheckVehicle(*record, vehicleId, name, false);
    } catch (const Error& error) {
        return LogWarning("The vehicle of player {0} is dropped: {1}", info.sender, error.what());
    }
    BattleController::vehicles->VehicleSpawn(
        name, position, rotation, viewId,
        InstantiationDataPlayer::Create(record, superWeaponId, vehicleId).GetObjectArray(), false);
}

Routine BattleSpawner::BattleItemSpawnRoutine(BattleItemSpawnEvent item) {
    const auto model = co_await AssetBundles::AssetBundleManager::LoadGameAssetAsync<Template>(
        BattleControllerVehicles::kBundle, item.templateName);
    if (!model) co_return;
    // Checked on the template, before anything is copied, because both components are dereferenced
    // below.
    if (!model->Get<BattleItem>() || !model->Get<NetworkView>())
        co_return LogWarning("'{0}' is no battle item and isn't spawned", item.templateName);

    NewTree tree = model->Copy();
    // Posed before it is placed, so the item enters the scene where it belongs and not at the
    // template's pose.
    tree.Root().SetPose(item.position, item.rotation);
    SceneObject& object = instantiator.Place(std::move(tree));
    // The id and the payload must be set before OnRealtimeInstantiate. This call can also end in
    // the object's destruction, hence the check that follows.
    object.Get<NetworkView>()->SetUp(item.viewId, item.data);
    if (object.IsDestroyed()) co_return;  // its end, or its owner's, was announced during the load
    try {
        // The time is taken after the load, so it is later than the moment of the event.
        object.Get<BattleItem>()->OnRealtimeInstantiate({.time = RoomClient::Current().NetworkTime()});
    } catch (const Error& error) {
        LogWarning("The battle item '{0}' is dropped: {1}", item.templateName, error.what());
        // Removes the item that is already in the scene, so that none stays there half set up.
        object.Destroy();
    }
}
