// The life cycle of a vehicle: creation, initialisation and destruction.
#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/graphics/Renderer.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/WheelCollider.h"
#include "engine/rooms/RoomClient.h"
#include "engine/services/Container.h"
#include "game/battle/BattleController.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/map/SpawnPoints.h"
#include "game/battle/network/InstantiationData.h"
#include "game/battle/score/PlayerStat.h"
#include "game/consumables/BattleConsumable.h"
#include "game/hangar/bodykits/BodykitController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IConsumablesModel.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/render/outline/IOutlineController.h"
#include "game/server/IManager.h"
#include "game/util/Constants.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleBattleInstaller.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/aiming/IAimingController.h"

using namespace engine;

namespace {

// Creates a vehicle from its template, brings it into the battle and takes it out again. Create
// places the copied tree together with its bindings, OnCreate looks up the parts, and
// InitializeVehicle turns the spawn payload into identity, statistics, weapons and subscriptions.
// A bot's health and counters live in the room's properties, where its owner writes the starting
// values and the copies read them. OnDestroy stores the odometer for a later connection and
// announces the departure, but only for a vehicle that was fully initialised.
constexpr std::string_view kStoredOdometer = "MyOdometer";
// Limits how fast physics pushes the body out of an overlap, so that a vehicle standing partly
// inside something is not flung away.
constexpr float kMaxDepenetrationSpeed = 5;

// Outside a room it returns a shared empty value, so callers always get a valid reference and need
// no check of their own.
const Value& RoomProperty(std::string_view key) {
    static const Value none = {};
    const Room* room = RoomClient::Current().CurrentRoom();
    return room ? room->properties[key] : none;
}

}  // namespace

VehicleController& VehicleController::Factory::Create(const Template& model, Vector3 spawnPosition,
                                                      Quaternion spawnRotation, int viewId, Value payload,
                                                      bool isBot) const {
    NewTree tree = model.Copy();
    auto* const vehicle = tree.Root().Get<VehicleController>();
    // Checked before anything is placed, so a wrong template leaves the scene as it was.
    if (!vehicle) throw Error(model.Path() + " is no vehicle");
    // The pose is set before the tree is placed, so the vehicle does not first appear at the
    // template's position.
    tree.Root().SetPose(spawnPosition, spawnRotation);
    const VehicleBattleInstaller installer{*vehicle, isBot, viewId, std::move(payload)};
    scope.PlaceWithScope(std::move(tree), nullptr, [&](Container& own) { installer.InstallBindings(own); });
    // The pointer was taken before the tree was moved from; it refers to the object within the
    // tree, not to the NewTree that held it.
    return *vehicle;
}

void VehicleController::OnCreate() {
    const SceneObject& root = GetObject();
    rb = root.Get<RigidBody>();
    selfObstacle = root.Get<NavigationObstacle>();
    lodGroup = root.Get<LodGroup>();
    bodykitController = root.Get<::BodykitController>();
    indicatorPoint = root.Find("IndicatorPoint");
    // The hull is called either "Body" or "Mesh". One of them must exist, because body is
    // dereferenced just below.
    body = root.Find("Body") ? root.Find("Body") : root.Find("Mesh");
    // Without a separate hull mesh, the body node itself serves as the mesh.
    bodyMeshTransform = root.Find("Body/Mesh_Body") ? root.Find("Body/Mesh_Body") : body.Get();
    effectsPoint = body->Find("Effects");
    bodyCollider = body->Get<Collider>();
    // Kept so that the template's mass is still known if the mass of the rigid body is changed
    // later.
    templateMass = rb->Mass();
}

// The order matters. The payload comes first because later steps read the data, id and owner it
// sets. Until isInitialized is set near the end, OnFrame does nothing and OnDestroy announces no
// departure.
void VehicleController::InitializeVehicle() {
    ReadSpawnPayload();
    RefreshRenderers();
    InitializePhysics();
    aimingController->Initialize();
    InitializeOutline();
    // Only the owner corrects the spawn position; the copies get theirs from the stream.
    if (IsMine()) GetObject().SetPosition(SpawnPoints::GetCorrectPosition(*this));
    // Taken after the correction, so that this shift does not count as distance driven.
    storedVehiclePosition = GetObject().Position();
    // The vehicle stays out of play while it is being set up. The main vehicle becomes available
    // in the last step, and a copy when MoveClone plays back a state that says so.
    SetIsAvailable(false);

    // Leaves before the statistics and subscriptions are made, so the rejected connection adds no
    // second entry to the score table.
    if (IsSameAccountAsLocalPlayer()) {
        scope->Get<Http::IManager>().ReportStats("battle", "playerWithSameIdAlreadyConnected",
                                                 {{"tankId", std::to_string(profile->InstalledVehicle())}});
        BattleConnectManager::Instance->ForcedDisconnect();
        return;
    }

    // Must follow ReadSpawnPayload, since a bot's keys contain its player id, and must precede the
    // synchronised properties, which are looked up by these keys.
    SetPropertyKeys();
    SetMembershipTag();
    InitializeStatistics();
    superWeaponInfoModel = consumablesModel->GetInfo(instantiationData->SuperWeaponId);
    InitializeWeapons();
    Subscribe();
    if (IsMain()) {
        odometer = BattleConnectManager::Instance->GetStoredValue(kStoredOdometer).ToFloat();
        // Only a first connection fills the armour here; otherwise reconnecting would be a free
        // repair.
        if (BattleConnectManager::Instance->FirstConnect()) SetArmor(MaxArmor());
        InitConsumables(BattleController::battleInventory);
    }
    if (!ShotPoint()) LogWarning("{0}: Shot point is null!", GetObject().Path());
    // This starts a coroutine and does not wait for it, so camouflage, decal and stickers may
    // appear after the vehicle is already in play.
    InitializeAppearance();
    InitializeSyncedProperties();
    primaryFireIsOn = true;
    isInitialized = true;

    if (isBot && IsMine()) ReanimateBot();
    if (IsMain()) {
        // Done while the vehicle is still unavailable, so it enters play only at its final place.
        if (SpawnPoints::CorrectPointForSafeSpawn(GetObject()))
            LogWarning("Tank {0} was lifted above its spawn point, which was occupied", GetObject().Name());
        SetIsAvailable(true);
    }
}

void VehicleController::ReadSpawnPayload() {
    // The two kinds of payload are parsed by different classes, so isBot has to be right before
    // this point.
    if (isBot)
        instantiationData = std::make_shared<InstantiationDataBot>();
    else
        instantiationData = std::make_shared<InstantiationDataPlayer>();
    instantiationData->Parse(realtimeView->Payload());
    // Refuses an unknown vehicle before its id is copied into the members.
    if (!GameData::vehicleInfos.Has(instantiationData->VehicleId))
        throw Error(Format("vehicle {0} is not in the catalogue", instantiationData->VehicleId));

    id = instantiationData->VehicleId;
    data = *instantiationData->VehicleData;
    player = realtimeView->Owner();
    // A bot keeps the player id from its payload. For a player, the id is that of the owner of the
    // network view and replaces whatever the payload held.
    if (isBot)
        kickBotAt = instantiationData->AsBot().KickBotAt;
    else
        data.playerId = RoomClient::OwnerOfView(realtimeView->ViewId());
}

void VehicleController::InitializePhysics() {
    // The owner's body is driven by physics and could pass through thin objects at speed. A copy
    // is set to streamed poses, so the cheaper detection is enough.
    rb->SetDetection(IsMine() ? CollisionDetection::Continuous : CollisionDetection::Discrete);
    rb->SetCenterOfMass(centerOfMass);
    rb->SetMaxDepenetrationSpeed(kMaxDepenetrationSpeed);
    hitMask = BattleController::HitMask();
    for (Collider* collider : GetObject().GetAllInChildren<Collider>()) {
        // Wheels and colliders disabled at this moment stay out of the list, which is not
        // refreshed if one is enabled later.
        if (collider->IsEnabled() && !dynamic_cast<WheelCollider*>(collider))
            boundColliders.emplace_back(collider);
    }
    bodyMeshBounds = MiscTools::GetMeshBounds(*bodyMeshTransform, *body);
}

void VehicleController::InitializeOutline() {
    static VQ::FX::OutlineControllerDummy noOutline;
    outlineController = IsMain() ? nullptr : GetObject().Get<IOutlineController>();
    if (!outlineController) outlineController = &noOutline;
    outlineController->Init(IsMainsFriend());
}

// True only on the client that joined later. If the local player is number 5 and this vehicle's
// owner, with the same user id, is number 3, the local player leaves; on the other client 3 is not
// above 5, so that one stays. Equal numbers mean the player's own vehicle.
bool VehicleController::IsSameAccountAsLocalPlayer() const {
    const RoomPlayerRef local = RoomClient::Current().LocalPlayer();
    // Only the later of the two leaves.
    if (!player || !local || local->number <= player->number) return false;
    // The room service has checked its user ids; a profile id is whatever the peer claims.
    return local->userId.empty() ? data.profileId == profile->ID() : player->userId == local->userId;
}

// All bots share the room's property table, so each key gets a prefix and the bot's id. For bot 7,
// the key K becomes the prefix followed by K7; without the id, bots would overwrite each other's
// values. Players use the plain keys.
void VehicleController::SetPropertyKeys() {
    for (std::size_t i = 0; i < propertiesKeys.size(); ++i) {
        const std::string_view key = VehicleConstants::CommonPropertiesKeys[i];
        propertiesKeys[i] =
            isBot ? Format("{0}{1}{2}", VehicleConstants::BOT_PROPERTIES_PREFIX, key, data.playerId)
                  : std::string(key);
    }
}

// Friend or enemy is judged against the main vehicle, so OnMainVehicleAppeared calls this again
// for vehicles that were there before it.
void VehicleController::SetMembershipTag() {
    using Vequor::Constants::Tag;
    if (!IsMain()) GetObject().SetTag(IsMainsFriend() ? Tag::FRIEND : Tag::ENEMY);
}

void VehicleController::InitializeStatistics() {
    // After a reconnection the main vehicle carries on with its earlier statistics, so score and
    // kills are not lost. If none were kept, the branch below creates new ones.
    if (IsMain() && !BattleConnectManager::Instance->FirstConnect())
        statistics = BattleConnectManager::Instance->MyLastPlayerStat();
    if (statistics) {
        // The team and player id are refreshed because the kept record still holds those of the
        // earlier connection.
        statistics->teamId = data.teamId;
        statistics->playerId = data.playerId;
    } else {
        statistics =
            std::make_shared<PlayerStat>(data.playerId, data.teamId, data.playerLevel, data.playerName,
                                         data.hideMyFlag ? "" : data.country, data.vip, data.profileId,
                                         data.clanName, isBot, profile->AvatarOption());
    }

    PlayerStats& gameStat = *BattleController::GameStat();
    if (gameStat.Has(data.playerId))
        LogError("[VehicleController] Vehicle with ID '{0}' already exist in GameStat. Replace with new one!",
                 data.playerId);
    // The table and the vehicle share one object, so later changes to statistics show up in the
    // score table at once.
    gameStat.Set(data.playerId, statistics);
}

void VehicleController::InitializeWeapons() {
    for (const ShellType type : shellTypes)
        shellInfo.push_back(GunShellInfo::GetShellInfoForType(type));
    // Each weapon starts loaded, so the first shot does not have to wait for a reload.
    for (const ShellType type : {ShellType::Usual, ShellType::Missile_SACLOS, ShellType::IRCM})
        weapons.emplace_back(*this, type).InstantReload();
}

void VehicleController::InitConsumables(const OrderedMap<int, int>& countsById) {
    // Cleared first, so that a repeated call replaces the set instead of adding to it.
    consumables.Clear();
    for (const auto& [consumableId, count] : countsById) {
        if (const auto* info = consumablesModel->InfoModels().Find(consumableId))
            consumables.Set(consumableId, scope->Get<BattleConsumable::Factory>().Create(*this, **info));
        else
            LogError("Consumable {0} is not in the catalogue and stays out of the battle", consumableId);
    }
}

// The handlers point at this vehicle and must be removed before it goes, which OnDestroy does
// first. Statistics have to exist already, because the bot handler writes to them.
void VehicleController::Subscribe() {
    using V = VehicleController;
    // Before the handlers of normal priority, which then see the damage that was really applied.
    subscriptions.Add(EventId::VehicleTakesDamage, {this, &V::OnVehicleTakesDamage}, 2);
    subscriptions.Add(EventId::NowImMaster, {this, &V::OnIamMaster});
    subscriptions.Add(EventId::ShellHit, {this, &V::OnShellHit});
    subscriptions.Add(EventId::BattleStickerDrawn, {this, &V::OnBattleStickerDrawn});
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &V::OnMainVehicleAppeared});
    subscriptions.Add(EventId::VehicleExploded, {this, &V::OnVehiceExploded});
    subscriptions.Add(EventId::SwitchMasterFromMe, {this, &V::OnSwitchMasterFromMe});
    if (IsMain()) {
        subscriptions.Add(EventId::BeforeReconnecting, {this, &V::OnReconnect});
        subscriptions.Add(EventId::VehicleKilled, {this, &V::OnVehicleKilledForMain});
        subscriptions.Add(EventId::VehicleLeftTheGame, {this, &V::OnVehLeavesForMain});
    }
    if (isBot) subscriptions.Add(EventId::RealtimeRoomCustomPropertiesChanged, {this, &V::RoomPropsChanged});
}

Task<> VehicleController::InitializeAppearance() {
    // A handle instead of a plain pointer, because the vehicle can be destroyed while the
    // coroutine waits. It is tested after each wait, before this vehicle's members are used again.
    const Handle<::BodykitController> bodykit = bodykitController;  // goes with this vehicle
    if (!bodykit) co_return;
    bodykit->VehicleId = VehicleId();
    co_await bodykit->SpecialObjectsLoading();
    if (!bodykit) co_return;
    bodykit->DrawCamouflage(data.patternId);
    co_await bodykit->DrawDecal(data.decalId);
    std::vector<Renderer*> stickers;
    if (bodykit && bodykit->TryGetStickersRenderers(stickers)) AddRenderers(stickers);
}

void VehicleController::OnBattleStickerDrawn(EventId, EventInfo*) {
    if (!lodGroup) RefreshRenderers();
}

// A bot's owner publishes the starting values and the other clients read them. A player's vehicle
// needs neither here.
void VehicleController::InitializeSyncedProperties() {
    if (isBot && IsMine())
        SetStartBotProperties();
    else if (isBot)
        CheckAllBotStats();
}

void VehicleController::SetStartBotProperties() {
    // All four values go out in one call, so no client sees a bot with only some of them set.
    RoomClient::Current().SetRoomProperties(Value::Table({{PropertyKey(SyncProperty::Health), MaxArmor()},
                                                          {PropertyKey(SyncProperty::Score), 0},
                                                          {PropertyKey(SyncProperty::Kills), 0},
                                                          {PropertyKey(SyncProperty::Deaths), 0}}));
}

// Copies totals instead of adding differences, so calling it repeatedly for the same state changes
// nothing.
void VehicleController::CheckAllBotStats() {
    statistics->score = RoomProperty(PropertyKey(SyncProperty::Score)).ToInt();
    statistics->deaths = RoomProperty(PropertyKey(SyncProperty::Deaths)).ToInt();
    statistics->kills = RoomProperty(PropertyKey(SyncProperty::Kills)).ToInt();
}

// Runs on any change of the room's properties, not only this bot's own, and simply reads its
// counters again.
void VehicleController::RoomPropsChanged(EventId, EventInfo*) {
    CheckAllBotStats();
    CallLater({this, &VehicleController::ForgetPropsChanged}, 0);
}

void VehicleController::TryGetBotParams() {
    const int health = RoomProperty(PropertyKey(SyncProperty::Health)).ToInt();
    // Zero stands for a missing property as well as for no health left, so neither is passed on.
    if (health == 0) return;
    // The value is read under the bot's own key but handed over under the common one, so a bot's
    // health takes the same path as a player's.
    const std::string key(VehicleConstants::CommonKey(SyncProperty::Health));
    BattleController::Instance->OnPlayerPropertiesChanged(data.playerId, Value::Table({{key, health}}));
}

void VehicleController::OnMainVehicleAppeared(EventId, EventInfo*) {
    if (isBot && !IsMine()) TryGetBotParams();
    SetMembershipTag();
}

void VehicleController::OnDestroy() {
    // Comes first, so that this vehicle does not receive the events it sends below; the main
    // vehicle itself listens for VehicleLeftTheGame.
    subscriptions.Clear();
    isDestroyed = true;
    aimingController = nullptr;
    // A vehicle that never finished its setup has no odometer to store and leaves without an
    // announcement.
    if (!isInitialized) return;

    // InitializeVehicle reads this value back when the main vehicle is next set up.
    if (data.playerId == BattleController::MyPlayerId() && BattleConnectManager::Instance)
        BattleConnectManager::Instance->StoreValue(kStoredOdometer, odometer);
    // Pooled muzzle effects have to outlive the vehicle.
    for (const Handle<SceneObject>& holder : shootEffectPoints) {
        // Giving a child a new parent takes it out of this list, so the loop tests the count
        // afresh and takes the last child each time instead of iterating over a shrinking list.
        while (holder && holder->ChildCount() > 0)
            holder->Children().back()->SetParent(EffectPoolDispatcher::GetEffectsParent());
    }
    if (!BattleController::Instance) return;  // the scene is ending: there is no battle left to leave
    // A bot sends both events, this one first; a player's vehicle sends only the one below.
    if (isBot) Dispatcher::Send(EventId::VehicleOutOfTime, EventInfo_I(data.playerId));
    Dispatcher::Send(EventId::VehicleLeftTheGame, EventInfo_I(data.playerId));
}
