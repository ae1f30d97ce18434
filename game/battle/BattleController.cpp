/*
 * Keeps the clock of a battle scene, follows vehicles as they join, die and leave, and brings the
 * battle to its end. OnCreate publishes the single instance, then builds the registry before the
 * helpers that refer to it. The own vehicle's spawn goes through SetMainVehicle, whose event leads
 * to StartClock; from then on OnFrame adds up time and ends the battle when battleDuration is
 * reached. EndBattle and ExitToHangar check flags so that neither repeats its work, and both
 * disconnect from a room that is still connected. The static accessors read this state through
 * Instance.
 */
#include "game/battle/BattleController.h"

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/rooms/NetworkView.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/app/Events.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/audio/BackgroundTracksPlayer.h"
#include "game/battle/GameManager.h"
#include "game/battle/bonuses/EffectRouter.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/connection/HighPingDetector.h"
#include "game/battle/network/BattleProperties.h"
#include "game/battle/network/BattleSpawner.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/battle/prolong/IProlongBattleModel.h"
#include "game/battle/score/BattleStatisticsManager.h"
#include "game/battle/score/KillCounter.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/hud/BattleGUI.h"
#include "game/hud/BattleSettings.h"
#include "game/hud/chat/BattleChatCommands.h"
#include "game/hud/notices/Notifier.h"
#include "game/hud/score/StatTable.h"
#include "game/hud/status/TopPanelValues.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/ports/IBattleController.h"
#include "game/server/BattleServer.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/KeymapActions.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/UIFrame.h"
#include "game/util/Constants.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/camera/IBattleCamera.h"
#include "game/weapons/ShellPoolManager.h"

using namespace engine;
using TableState = StatTable::TableState;

// OnCreate already dereferences profile, prolongModel, scoreCounter and instantiator, so the
// services have to be filled in before it runs.
ENGINE_MEMBERS(BattleController, engine::Component) {
    members.Field("hitMask", &BattleController::hitMask);
    members.Field("bumpersPhysicMaterial", &BattleController::bumpersPhysicMaterial);
    members.Required("battleMain", &BattleController::battleMain);
    members.Required("battleStatTable", &BattleController::battleStatTable);
    members.Operation("VehicleSpawn", &BattleController::VehicleSpawn);
    members.Service(&BattleController::sceneLauncher);
    members.Service(&BattleController::profile);
    members.Service(&BattleController::gameManager);
    members.Service(&BattleController::backgroundTracksPlayer);
    members.Service(&BattleController::battleServer);
    members.Service(&BattleController::scoreCounter);
    members.Service(&BattleController::shellPoolManager);
    members.Service(&BattleController::uiFrame);
    members.Service(&BattleController::messageBox);
    members.Service(&BattleController::battleCamera);
    members.Service(&BattleController::prolongModel);
    members.Service(&BattleController::instantiator);
    members.Service(&BattleController::connection);
    members.Service(&BattleController::statistics);
}

// Both are defined here because the header only declares BattleSpawner, KillCounter and the other
// types held by unique_ptr; deleting them needs the complete types.
BattleController::BattleController() = default;
BattleController::~BattleController() = default;

// --- Accessors

VehicleController* BattleController::MyVehicle() {
    return vehicles ? vehicles->MyVehicle() : nullptr;
}
// SetMainVehicle sets the id and nothing clears it, so it still names the own player after the
// battle's end and during a reconnection, when PlayerInBattle is already false.
int BattleController::MyPlayerId() {
    return Instance ? Instance->myPlayerId : -1;
}
int BattleController::MyPlayerTeamId() {
    return Instance ? Instance->myPlayerTeamId : 0;
}
PlayerStats* BattleController::GameStat() {
    return Instance ? &Instance->gameStat : nullptr;
}
int BattleController::LastOffender() {
    return Instance ? Instance->killCounter->LastOffender() : 0;
}
bool BattleController::IsTeamMode() {
    return GameData::IsTeamMode();
}
bool BattleController::PlayerInBattle() {
    return IBattleController::PlayerInBattle;
}
// A missing controller counts as a finished battle, which lets EndBattle use this as its null
// check too.
bool BattleController::IsBattleFinished() {
    return !Instance || Instance->isBattleFinished;
}
// The fraction is cut off: with a duration of 300 and 290.5 seconds played, 9.5 becomes 9. Nothing
// holds the result at zero, so it can turn negative once the clock has passed the end.
int BattleController::TimeRemaining() {
    return Instance ? TruncateToInt(Instance->battleDuration - Instance->timeInBattleRealtime) : 0;
}
float BattleController::TimeInBattleStage() {
    return Instance ? Instance->timeInBattleStage : 0;
}
float BattleController::TimeInBattleRealtime() {
    return Instance ? Instance->timeInBattleRealtime : 0;
}
float BattleController::ProlongedTime() {
    return Instance ? Instance->prolongedTime : 0;
}
LayerMask BattleController::TerrainLayerMask() {
    static const LayerMask mask{Vequor::Constants::Layer::TERRAIN};
    return mask;
}
LayerMask BattleController::HitMask() {
    return Instance ? Instance->hitMask : LayerMask();
}
PhysicsMaterial BattleController::BumpersPhysicMaterial() {
    return Instance ? Instance->bumpersPhysicMaterial : PhysicsMaterial();
}
// False until the own vehicle has first appeared, because battleAccomplishedTime starts at
// infinity. With an end time of 1300 it turns true at 1299.9.
bool BattleController::BattleAccomplished() {
    constexpr double kTolerance = 0.1;  // the frame in which the clock runs out may come a little early
    return Instance && RoomClient::Current().NetworkTime() >= Instance->battleAccomplishedTime - kTolerance;
}
int BattleController::CurrentProlongPrice() const {
    return prolongModel->CurrentProlongCost();
}

// --- Life cycle

void BattleController::OnCreate() {
    // Only one controller may run. A second one turns itself off before it touches the shared
    // statics, and OnDestroy leaves them alone for it.
    if (Instance) return SetEnabled(false);
    Instance = this;
    IBattleController::PlayerInBattle = false;
    battleInventory.Clear();
    battleDuration = GameData::BattleDuration;
    // Built before the parts below, since properties, effectRouter and killCounter are given a
    // reference to it.
    registry = std::make_unique<BattleControllerVehicles>(GameData::maxPlayers, *profile, IsTeamMode(),
                                                          *instantiator);
    vehicles = registry.get();
    // The price and the scores are kept in services outside of this controller, so each battle has
    // to put them back to their starting values.
    prolongModel->SetCurrentProlongCost(prolongModel->StartedProlongPrice());
    scoreCounter->Reset();
    VehicleEffect::Init();

    realtimeView = GetObject().Get<NetworkView>();
    if (!realtimeView) {
        LogError("There is no realtime view on Battle Controller. Disabled.");
        SetEnabled(false);
    }

    RoomClient::Current().AddListener(*this);
    // This event is static and not covered by subscriptions, so OnDestroy has to remove the
    // handler separately.
    StatTable::OnStopRespawnCounter.Add(this, &BattleController::AfterCountdown);
    subscriptions.Add(EventId::BeforeReconnecting, {this, &BattleController::OnBeforeReconnecting});
    subscriptions.Add(EventId::TroubleDisconnect, {this, &BattleController::OnTroubleDisconnect});
    subscriptions.Add(EventId::VehicleJoinedBattle, {this, &BattleController::OnVehicleJoinedBattle});
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &BattleController::OnMainVehicleAppeared});
    subscriptions.Add(EventId::DeathAnimationDone, {this, &BattleController::OnDeathAnimationDone});
    // High priority, so that the table is hidden and the queued bonuses are used before handlers
    // of normal priority react to the respawn.
    subscriptions.Add(EventId::VehicleRespawned, {this, &BattleController::OnVehicleRespawned},
                      Dispatcher::HIGH_PRIORITY);
    // Early, so that the other handlers find the registry up to date.
    subscriptions.Add(EventId::VehicleLeftTheGame, {this, &BattleController::OnVehicleLeftTheGame},
                      Dispatcher::RAISED_PRIORITY);

    properties = std::make_unique<BattleProperties>(*this, *registry, *scoreCounter, *connection);
    spawner = std::make_unique<BattleSpawner>(*this, *instantiator);
    effectRouter = instantiator->Make<EffectRouter>(*registry);
    killCounter = instantiator->Make<KillCounter>(*registry);
}

void BattleController::OnStart() {
    uiFrame->ForceOpenWindow(battleMain);
    // Runs as a routine of this component, so the StopAllRoutines of a reconnection also stops a
    // load that is still under way.
    StartRoutine(registry->LoadAllVehicles());
    if (profile->IsBattleTutorial()) StartRoutine(AddBattleTutorialComponent());
}

Routine BattleController::AddBattleTutorialComponent() {
    // The load may yield nothing; the battle then goes on without the tutorial object.
    const auto tutorial = co_await AssetBundles::AssetBundleManager::LoadGameAssetAsync<Template>(
        "tutorials", "BattleTutorial");
    if (tutorial) instantiator->Create(*tutorial, &instantiator->Get<BattleGUI>().GetObject());
}

void BattleController::OnDestroy() {
    // A duplicate that OnCreate turned off must not wipe the state of the running controller.
    if (Instance != this) return;
    subscriptions.Clear();
    StatTable::OnStopRespawnCounter.Remove(this, &BattleController::AfterCountdown);
    // These parts are released while Instance and vehicles are still set, so none of them is left
    // working without the controller's statics.
    spawner.reset();
    effectRouter.reset();
    killCounter.reset();
    Instance = nullptr;
    // The registry itself lives until the destructor; clearing the static pointer already hides it
    // from MyVehicle and the other users.
    vehicles = nullptr;
    IBattleController::PlayerInBattle = false;
    battleInventory.Clear();
    backgroundTracksPlayer->Stop(AudioChannel::Music);
    backgroundTracksPlayer->Stop(AudioChannel::Ambience);
    ShellPoolManager::ClearAllPools();
}

// --- The clock

void BattleController::OnFrame() {
    // One press closes one layer: the settings first, then the chat commands, and only then the
    // windows or the quit question.
    if (InputWrapper::GetButtonDown(KeymapActions::BACK)) {
        if (BattleSettings::OnScreen())
            BattleSettings::SetActive(false);
        else if (BattleChatCommands::OnScreen())
            BattleChatCommands::Instance->Toggle();
        else
            OnBackButtonClick();
    }
    // Read in each frame, also while the clock stands still, so that previousRealtimeTime keeps
    // up. Otherwise the first counted frame could add the whole wait at once.
    const float elapsed = DeltaTimeRealtime();
    if (roomWasFulled && connection->InBattle()) {
        timeInBattleStage += World::Current().DeltaTime();
        timeInBattleRealtime += elapsed;
    }
    // In a tutorial the clock may run past battleDuration without ending the battle here.
    if (PlayerInBattle() && timeInBattleRealtime >= battleDuration && !profile->IsBattleTutorial())
        EndBattle(EndBattleCause::Timeouted);
    // Covers the case in which frames still run in the background; OnPause covers the one in which
    // they don't.
    EndIfPausedTooLong();
}

/// A jump of the room service's clock doesn't count.
float BattleController::DeltaTimeRealtime() {
    const double now = RoomClient::Current().NetworkTime();
    // The new reading is stored even when the step is dropped, so a jump costs one step and
    // counting goes on from the new value. The first call gives 0, as previous is still -1. Going
    // from 100.00 to 100.02 gives 0.02, and a small step backwards is subtracted.
    const double previous = std::exchange(previousRealtimeTime, now);
    return previous <= 0 || std::abs(now - previous) > GameData::reconnectTimeout
               ? 0
               : static_cast<float>(now - previous);
}

// Both OnMainVehicleAppeared and OnVehicleJoinedBattle lead here, and the latter comes with every
// vehicle, so only the first call may do the work.
void BattleController::StartClock() {
    if (std::exchange(roomWasFulled, true)) return;
    // The server gets the whole seconds already spent in the room: having joined at 1000.0 and
    // starting at 1012.7, it is told 12.
    battleServer->StartTimer(
        TruncateToInt(RoomClient::Current().NetworkTime() - gameManager->MyJoinRoomTime()));
    BattleGUI::SetStatusText({});
}

// Turns both clocks back instead of lengthening battleDuration. With a duration of 300, 290
// seconds played and 60 added, 230 count as played and 70 remain. battleAccomplishedTime isn't
// moved, so the ordinary end keeps its place.
void BattleController::ProlongGameForMoney(float additionTime) {
    prolongedTime += additionTime;
    timeInBattleStage -= additionTime;
    timeInBattleRealtime -= additionTime;
    Dispatcher::Send(EventId::GameProlonged, EventInfo_SimpleEvent());
}

void BattleController::OnPause(bool paused) {
    // The flag is set when the own vehicle first appears, so a pause during loading doesn't end
    // the battle.
    if (!isCanBattleEndByPause || HighPingDetector::KeepsConnectionInBackground()) return;
    if (paused) {
        // The master role is given up on the way into the background, because this client may get
        // no frames there to fulfil it.
        HighPingDetector::ForceSwitchMasterFromMe();
        pausedAt = World::Current().RealTime();
    } else {
        EndIfPausedTooLong();  // no frames may have run in between
        pausedAt = -1;
    }
}

// With a pause that began at 50.0, the battle goes on at 51.9 and ends at 52.0. Further calls past
// the limit do nothing, since EndBattle ignores a finished battle.
void BattleController::EndIfPausedTooLong() {
    if (pausedAt >= 0 && World::Current().RealTime() - pausedAt >= kMaxPause)
        EndBattle(EndBattleCause::ApplicationPaused);
}

// --- Vehicles come and go

void BattleController::VehicleSpawn(std::string name, Vector3 position, Quaternion rotation, int viewId,
                                    Value vehicleData, int superWeaponId, int vehicleId,
                                    const MessageInfo& info) {
    // The remote call is registered on this component, so it has to arrive here even though
    // BattleSpawner does the work.
    BattleSpawner::VehicleSpawn(name, position, rotation, viewId, vehicleData, superWeaponId, vehicleId,
                                info);
}

// The ids and PlayerInBattle are set before the event is sent, so that its handlers already find
// them in place.
void BattleController::SetMainVehicle(VehicleController& vehicle) {
    myPlayerId = vehicle.PlayerId();
    myPlayerTeamId = vehicle.data.teamId;
    IBattleController::PlayerInBattle = true;
    scoreCounter->UpdateTeamScores();
    TopPanelValues::SetNickName(vehicle.data.playerName);
    TopPanelValues::SetEarnedSilver(profile->Silver());
    TopPanelValues::SetEarnedGold(profile->Gold());
    Dispatcher::Send(EventId::MainVehicleAppeared, EventInfo_SimpleEvent());
}

void BattleController::OnVehicleJoinedBattle(EventId, EventInfo* info) {
    // Properties can be published before their vehicle is registered, so they are applied again as
    // soon as it joins.
    properties->ApplyPublishedProperties(info->As<PlayerEvent>().playerId);
    RefreshStatTable();
    if (MyVehicle()) StartClock();
}

void BattleController::OnMainVehicleAppeared(EventId, EventInfo*) {
    // SetMainVehicle sends this event after a reconnection too. Without the check, the end time
    // would move back and the battle would be counted twice.
    if (!connection->FirstConnect()) return;
    // Fixed once on the room's clock: appearing at 1000 in a battle of 300 seconds gives 1300.
    // Unlike the two running clocks, it isn't held up by a lost connection.
    battleAccomplishedTime = RoomClient::Current().NetworkTime() + battleDuration;
    StartClock();
    if (const auto upgrades = profile->InstalledVehicleUpgrades()) ++upgrades->battlesCount;
    shellPoolManager->PreloadShells();
    isCanBattleEndByPause = true;
}

void BattleController::OnVehicleLeftTheGame(EventId, EventInfo* info) {
    const int playerId = info->As<PlayerEvent>().playerId;
    VehicleController* vehicle = registry->TryGetVehicle(playerId);
    if (!vehicle) return;
    // Without the connection all vehicles go at once, and the table stays as the player last saw it.
    const bool isConnected = RoomClient::Current().IsConnectedAndReady();
    // Done while the player's record is still in gameStat, because ForgetPlayerData removes it.
    // Bots leave no score behind.
    if (isConnected && !vehicle->IsBot()) scoreCounter->KeepScoreOf(*vehicle);
    ForgetPlayerData(playerId);
    if (!isConnected) return;
    scoreCounter->UpdateTeamScores();
    // The vehicle is already out of the registry but still used here, so RemoveVehicle must not
    // destroy it.
    vehicle->Explode();
    RefreshStatTable();
}

void BattleController::ForgetPlayerData(int playerId) {
    registry->RemoveVehicle(playerId);
    gameStat.Remove(playerId);
}

// --- What the room service reports

void BattleController::OnPlayerPropertiesChanged(int playerId, const Value& table) {
    // The routine may be waiting for its vehicle when a reconnection begins, and is then stopped
    // together with the others.
    StartRoutine(properties->ApplyOnceRegistered(playerId, table));
}

void BattleController::OnPlayerPropertiesChanged(const RoomPlayerRef& player, const Value& changes) {
    properties->OnPlayerPropertiesChanged(player, changes);
}

void BattleController::OnRoomPropertiesChanged(const Value& changes) {
    properties->OnRoomPropertiesChanged(changes);
}

void BattleController::OnMasterChanged(const RoomPlayerRef& master) {
    scoreCounter->UpdateTeamScores();
    Dispatcher::Send(EventId::OnMasterChanged, PlayerEvent{master->number});
}

// --- Death and respawn of the own vehicle

void BattleController::OnDeathAnimationDone(EventId, EventInfo* info) {
    constexpr float kSecondsWithKiller = 1.6f;
    if (info->As<PlayerEvent>().playerId != myPlayerId) return;
    // The wait includes the time spent looking at the killer. With a respawnTime of 10, the table
    // opens after 1.6 seconds, and the remaining 8.4 are shown as 8.
    respawnAt = World::Current().Time() + GameData::respawnTime;
    CallLater({this, &BattleController::ShowRespawnTable}, kSecondsWithKiller);
}

void BattleController::ShowRespawnTable() {
    // During the delay the battle can end, the connection can drop or the vehicle can come back;
    // the table would then open at the wrong moment.
    if (!PlayerInBattle() || !MyVehicle() || MyVehicle()->IsAvailable()) return;
    OpenStatTable();
    StatTable::Show(gameStat, myPlayerId, TableState::AfterDeath);
}

int BattleController::SecondsToRespawn() const {
    return std::max(1, RoundToInt(static_cast<float>(respawnAt - World::Current().Time())));
}

void BattleController::AfterCountdown() {
    // IsTimeToRespawn wants at least 2 whole seconds left, so with 1.9 remaining the vehicle stays
    // down until the battle ends.
    if (MyVehicle() && PlayerInBattle() && IsTimeToRespawn() && RoomClient::Current().IsConnectedAndReady())
        MyVehicle()->MakeRespawn(true, false);
}

void BattleController::OnVehicleRespawned(EventId, EventInfo* info) {
    // After the end, the table on screen is the final one and has to stay.
    if (info->As<PlayerEvent>().playerId != myPlayerId || isBattleFinished) return;
    StatTable::Hide();
    ApplyAfterRespawnBonus();
    // CloseCurrentWindow takes whichever window is current, so it is called only while the table
    // is on screen.
    if (StatTable::OnScreen()) uiFrame->CloseCurrentWindow();
}

void BattleController::RememberBonus(BonusType type, int price) {
    if (Instance) Instance->afterRespawnBonuses.push_back({type, price});
}

void BattleController::ApplyAfterRespawnBonus() {
    using enum VehicleEffect::ParameterType;
    // An entry leaves the queue only after its effect has been applied, so an early return keeps
    // it and those behind it in order.
    for (; !afterRespawnBonuses.empty(); afterRespawnBonuses.pop_front()) {
        const BonusType type = afterRespawnBonuses.front().type;
        // Reload looks up RoF; any other type is treated as Attack.
        const auto effect = VehicleEffect::TryGetEffectByType(type == BonusType::Reload ? RoF : Attack);
        // It was paid for: it stays queued for the next respawn.
        if (!effect) return LogError("BonusItem.BonusType.{0} respawn error!", type);
        MyVehicle()->ApplyEffect(*effect);
    }
}

// --- The score table

void BattleController::OpenStatTable() const {
    uiFrame->ForceOpenWindow(battleStatTable);
}

void BattleController::RefreshStatTable() const {
    // After the end the table shows the standings put together by DisconnectAndShow, which a
    // refresh from gameStat would replace.
    if (StatTable::OnScreen() && !isBattleFinished) StatTable::Refresh(gameStat);
}

void BattleController::OnBackButtonClick() {
    if (!StatTable::ChangeVisibilityAllowed() || MessageBox::IsShown()) return;
    const WindowController* window = uiFrame->CurrentWindow();
    // Any window above the main one is closed by this press. The score table is first told that
    // quitting was cancelled, since it may have been opened with that question.
    if (window && window->ScreenId() != UIFrame::IdOf(battleMain)) {
        if (window->ScreenId() == UIFrame::IdOf(battleStatTable)) StatTable::instance->OnQuitCancelClick();
        uiFrame->CloseCurrentWindow();
    } else if (MyVehicle()) {
        OpenStatTable();
        StatTable::Show(gameStat, myPlayerId, TableState::Quit);
    }
}

// --- The end

void BattleController::EndBattle(EndBattleCause cause) {
    // Instance can be followed here because IsBattleFinished is true without one. A player already
    // on the way to the hangar gets no final table.
    if (!IsBattleFinished() && !Instance->isReturningToHangar) Instance->Finish(cause);
}

void BattleController::Finish(EndBattleCause cause) {
    LogInfo("The battle ends: {0}", cause);
    if (VehicleController* vehicle = MyVehicle()) {
        // Sent to everyone while the connection still stands, so that the other clients also see
        // the vehicle go.
        Dispatcher::Send(EventId::VehicleExploded, PlayerEvent{myPlayerId}, Dispatcher::ToAll);
        vehicle->SetIsAvailable(false);
    }
    IBattleController::PlayerInBattle = false;
    SetEnabled(false);
    // Set before DisconnectAndShow, so that whoever asks NormalDisconnect during the disconnection
    // gets the right answer.
    normalDisconnect = true;
    BattleStatisticsManager::BattleStats()["RealtimeDisconnect"] = 0;
    // Zero makes the BattleAccomplished check below succeed even if the summed-up clock got there
    // slightly before the fixed end time.
    if (cause == EndBattleCause::Timeouted) battleAccomplishedTime = 0;  // the own clock decides
    if (cause == EndBattleCause::Inactivity) {
        StatTable::MyVehicleRank = StatTable::kKickedOutRank;
        Dispatcher::Send(EventId::PlayerKickout, PlayerEvent{myPlayerId}, Dispatcher::ToAll);
    }
    if (BattleAccomplished())
        Dispatcher::Send(EventId::VehicleOutOfTime, PlayerEvent{myPlayerId}, Dispatcher::ToAll);
    // Set before the event, so that its handlers already see a finished battle, and before the
    // final table opens, so that late score changes don't refresh it.
    isBattleFinished = true;
    Dispatcher::Send(EventId::BattleEnd, ItemEvent{static_cast<int>(cause)});
    BattleStatisticsManager::SetOtherBattleStats();
    DisconnectAndShow();
}

void BattleController::DisconnectAndShow() {
    // The final table also lists those whose time ran out just before, and who have left since.
    PlayerStats finalStat = gameStat;
    // Without a ranking the current records are shown. finalStat is a copy, so clearing it leaves
    // gameStat as it was.
    if (const auto& ranking = statistics->AllVehiclesStatsSorted()) {
        finalStat.Clear();
        for (const std::shared_ptr<PlayerStat>& record : *ranking)
            finalStat.Set(record->playerId, record);
    }
    OpenStatTable();
    StatTable::Show(finalStat, myPlayerId, TableState::BattleEnd);
    // At once: the player may close the game or leave for the hangar while the master's answer is still awaited.
    battleServer->EndBattle("NormalDisconnectForUserRequest", {});
    // The callback captures the camera pointer instead of this, so it doesn't need the controller
    // to be alive when the disconnection completes.
    connection->ForcedDisconnect([camera = battleCamera] { camera->ResetState(); });
}

void BattleController::ExitToHangar(bool normalExit) {
    // Also keeps EndBattle from running once the player is leaving.
    if (std::exchange(isReturningToHangar, true)) return;
    BattleStatisticsManager::SetOtherBattleStats();
    if (MyVehicle()) Dispatcher::Send(EventId::VehicleExploded, PlayerEvent{myPlayerId}, Dispatcher::ToAll);
    Dispatcher::Send(EventId::OnExitToHangar, EventInfo_SimpleEvent());
    normalDisconnect = normalExit;

    RoomClient& client = RoomClient::Current();
    // A room property can only be written while connected, so the departing master leaves his id
    // before the disconnection below.
    if (normalExit && BattleConnectManager::IsMasterClient())
        client.SetRoomProperties(
            Value::Table({{Vequor::Constants::RealtimePropertyKey::LAST_MASTER_ID, myPlayerId}}));
    // With a connection, the hangar is loaded from the callback of the disconnection; without one
    // there is nothing to wait for, and it is loaded directly.
    const auto leave = [this] { sceneLauncher->ReturnToHangar(); };
    if (client.IsConnectedAndReady())
        connection->ForcedDisconnect(leave);
    else
        leave();
}

// --- Losing the connection

void BattleController::OnBeforeReconnecting(EventId, EventInfo*) {
    // The vehicles and their records are built anew after the reconnection, so what belongs to the
    // old connection is emptied first.
    registry->Clear();
    gameStat.Clear();
    scoreCounter->ForgetLeavers();
    // Routines still waiting for a vehicle would otherwise apply old properties to the vehicles of
    // the new connection.
    StopAllRoutines();
    IBattleController::PlayerInBattle = false;
    // The vehicle comes back alive, without the respawn that would close the table.
    if (StatTable::OnScreen()) {
        StatTable::Hide();
        uiFrame->CloseCurrentWindow();
    }
}

void BattleController::OnTroubleDisconnect(EventId, EventInfo*) {
    // A disconnection on the way to the hangar is expected and needs no message.
    if (isReturningToHangar) return;
    IBattleController::PlayerInBattle = false;
    messageBox->Show(
        IMessageBox::Type::Info,
        Localizer::GetText(connection->HasConnected() ? "RealtimeDisconnect" : "NTPConnectionError"));
    // The handle turns null if the controller is destroyed before the server answers. The answer
    // itself is ignored, so a failed report leads to the hangar as well.
    battleServer->EndBattle("FailureDisconnect", [self = Handle(this)](bool) {
        if (self) self->ExitToHangar(false);
    });
}
