/*
 * Keeps the battle stocked with pick-ups and settles who gets each one. On the master client,
 * CheckRoomBonuses and OnVehicleKilled choose a kind and a place, and Announce raises a
 * BonusSpawnEvent. BonusSpawn then builds the item from such an announcement, and the item
 * registers itself here. A TryingTakeItem event marks the item as taken, grants it and lets the
 * master remove it. The refresh time and the map pick-up count live in the room's properties, so
 * the next master carries on from them.
 */
#include "game/battle/bonuses/BonusDispatcher.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/content/Template.h"
#include "engine/rooms/RoomClient.h"
#include "engine/services/Container.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/GameManager.h"
#include "game/battle/bonuses/BonusItem.h"
#include "game/battle/bonuses/BonusPoints.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/network/InstantiationData.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/server/BattleServer.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
namespace RoomKey = Vequor::Constants::RealtimePropertyKey;

ENGINE_MEMBERS(BonusDispatcher, engine::Component) {
    members.Service(&BonusDispatcher::profile);
    members.Service(&BonusDispatcher::battleServer);
    members.Service(&BonusDispatcher::instantiator);
}

namespace {

constexpr const char* kBundle = "vehicles/bonuses";
// Paired by index with mapBonusChances in GenerateMapBonuses: a name added or moved here needs its
// chance at the same index there.
constexpr std::string_view mapBonusNames[] = {"Bonus_Health", "Bonus_Fuel",    "Bonus_Attack",
                                              "Bonus_Reload", "Bonus_Speedup", "Bonus_Landmine",
                                              "Bonus_Missile"};
constexpr int kSilverStep = 20, kExperienceStep = 5;  // amounts are multiples of these

bool IsMasterInRoom() {
    return BattleConnectManager::IsMasterClient() && RoomClient::Current().IsInRoom();
}

// Needs a current room, so callers check IsMasterInRoom first. A negative count reads as 0, which
// keeps the refill from exceeding its target.
int MapBonusCount() {
    return std::max(RoomClient::Current().CurrentRoom()->properties[RoomKey::MAP_BONUS_COUNT].ToInt(), 0);
}

void Announce(std::string_view templateName, Vector3 position, BonusInfo info) {
    const int viewId = RoomClient::Current().AllocateRoomViewId();
    if (viewId < 0) return LogWarning("{0} is left out: the room has no view id left", templateName);
    // Room time rather than local time, because MapBonus::CheckAppearance compares it with
    // NetworkTime on whichever client shows the item.
    info.appearanceTime = RoomClient::Current().NetworkTime();
    BonusSpawnEvent{.viewId = viewId,
                    .templateName = std::string(templateName),
                    .position = position,
                    .isMapBonus = info.pointIndex != BonusPoints::kNoPoint,
                    .info = std::make_shared<BonusInfo>(info)}
        .Raise();
}

}  // namespace

void BonusDispatcher::OnCreate() {
    if (Instance) LogError("There are more than one BonusDispatcher on the scene");
    Instance = this;
    // Before the victim explodes, so that a repeated report is known by the victim being out of play.
    subscriptions.Add(EventId::VehicleKilled, {this, &BonusDispatcher::OnVehicleKilled},
                      Dispatcher::HIGHEST_PRIORITY);
    subscriptions.Add(EventId::TryingTakeItem, {this, &BonusDispatcher::OnTryingTakeItem});
    subscriptions.Add(EventId::NowImMaster, {this, &BonusDispatcher::OnImMaster});
    subscriptions.Add(EventId::BeforeReconnecting, {this, &BonusDispatcher::OnConnectionLost});
    subscriptions.Add(EventId::TroubleDisconnect, {this, &BonusDispatcher::OnConnectionLost});
}

const Http::BonusDispatcher& BonusDispatcher::Options() const {
    return battleServer->BonusOptions();
}

// --- On every client

void BonusDispatcher::RegisterBonusItem(BonusItem& item) {
    if (Instance) Instance->bonusItems.push_back(item);
}

void BonusDispatcher::UnRegisterBonusItem(BonusItem& item) {
    // An item that was never registered is simply not found, and the list stays as it is.
    if (Instance) std::erase(Instance->bonusItems, Handle(item));
}

void BonusDispatcher::BonusSpawn(const BonusSpawnEvent& announcement) {
    // The routine belongs to the dispatcher, so StopAllRoutines in OnConnectionLost also ends the
    // builds that are still loading.
    Instance->StartRoutine(Instance->Build(announcement));
}

// Takes the announcement by value: the routine goes on after the load, when the caller's reference
// may be gone.
Routine BonusDispatcher::Build(BonusSpawnEvent announcement) {
    const auto model = co_await AssetBundles::AssetBundleManager::LoadGameAssetAsync<Template>(
        kBundle, announcement.templateName);
    if (!model) co_return;
    if (!model->Get<BonusItem>()) co_return LogWarning("'{0}' is no pick-up", announcement.templateName);

    NewTree tree = model->Copy();
    // The announced position is in world space, but the tree is placed under this object and needs
    // a local one.
    tree.Root().SetPosition(GetObject().PointToLocal(announcement.position));
    SceneObject& object = instantiator->Place(std::move(tree), &GetObject());
    // Must come before OnRealtimeInstantiate, which reads the id and the payload from the view.
    object.Get<NetworkView>()->SetUp(announcement.viewId,
                                     InstantiationDataBonus::Create(announcement.info).GetObjectArray());
    // It is destroyed already when somebody took it during the load.
    if (!object.IsDestroyed()) object.Get<BonusItem>()->OnRealtimeInstantiate();
}

// The first attempt to arrive wins. If players 3 and 5 touch the same item and the event of 3
// comes first, takerId becomes 3 and the event of 5 stops at IsTaken. An id without an item on
// this client is ignored.
void BonusDispatcher::OnTryingTakeItem(EventId, EventInfo* info) {
    const auto [bonusId, takerId] = info->As<TakeAttemptEvent>();
    const NetworkView* view = RoomClient::Current().FindView(bonusId);
    BonusItem* item = view ? view->GetObject().Get<BonusItem>() : nullptr;
    if (!item || item->IsTaken()) return;
    item->SetTaken(takerId);

    // The master grants what only he may decide; anything else is granted by the client that owns the taker.
    const VehicleController* taker = BattleController::vehicles->TryGetVehicle(takerId);
    const bool isMaster = BattleConnectManager::IsMasterClient();
    // The condition reads as SyncByMaster ? isMaster : (taker && taker->IsMine()). A taker whose
    // vehicle is gone gets nothing, but the master still removes the item below.
    if (item->SyncByMaster() ? isMaster : taker && taker->IsMine()) Grant(*item);
    if (isMaster) item->DestroyForAll();
}

// Sends ItemTaken to the taker's client alone, or locally if that is this one. The clan reduction
// is written into the item's own info, so a second call for the same item would reduce the amount
// again.
void BonusDispatcher::Grant(BonusItem& item) {
    const int takerId = item.TakerId();
    const VehicleController* taker = BattleController::vehicles->TryGetVehicle(takerId);
    if (!taker) return;
    RecalcBonusValueForItem(item, takerId);
    Dispatcher::Send(EventId::ItemTaken, ItemTakenEvent{item.Type(), item.Info().amount, takerId},
                     taker->IsMine() ? Dispatcher::Local : Dispatcher::ToSpecific, takerId);
}

/// What a clan mate dropped is worth less, so that clans can't farm each other.
void BonusDispatcher::RecalcBonusValueForItem(BonusItem& item, int getterId) {
    BonusInfo& info = item.Info();
    if (!BattleController::vehicles->AreClanmates(info.ownerId, getterId)) return;
    const auto reduce = [&info](float ratio, int step) {
        // Truncates first and rounds to the step afterwards. With a ratio of 0.25, for example, 50
        // silver become 12 before the rounding to a multiple of 20.
        info.amount = MiscTools::Round(TruncateToInt(ratio * static_cast<float>(info.amount)), step, true);
    };
    // Other kinds, such as gold, keep their full amount among clan mates.
    if (item.Type() == BonusType::Silver) reduce(GameData::ClanmateSilverBonusRatio, kSilverStep);
    if (item.Type() == BonusType::Experience) reduce(GameData::ClanmateScoreBonusRatio, kExperienceStep);
}

// --- The master's map pick-ups

void BonusDispatcher::OnImMaster(EventId, EventInfo* info) {
    LogInfo("I'm MASTER!");
    // Leftovers go first, because each removed map item lowers the count from which
    // CheckRoomBonuses works out how many to add. The old routine is stopped before the new one
    // starts, or two loops would refill the same room.
    CleanRoom();
    refresh.Stop();
    refresh = StartRoutine(CheckRoomBonuses(info->As<SwitchEvent>().isOn));
}

/// Grants and removes what was taken while the previous master was already gone. One who is still there has granted it.
void BonusDispatcher::CleanRoom() {
    const Room* room = RoomClient::Current().CurrentRoom();
    for (const auto& item : bonusItems) {
        if (!item->IsTaken()) continue;
        // Items that aren't synced by the master were left to the taker's own client to grant, so
        // they are only removed here.
        if (item->SyncByMaster() && !room->Player(room->previousMaster)) Grant(*item);
        item->DestroyForAll();
    }
}

// Waits for the battle options, except in the tutorial, and then refills the map on a schedule for
// as long as this client is master in a room.
Routine BonusDispatcher::CheckRoomBonuses(bool iAmCreator) {
    const bool isTutorial = profile->IsBattleTutorial();
    while (!isTutorial && !GameManager::BattleOptionsReceived())
        co_await NextFrame();
    // The role or the room may have been lost during the wait.
    if (!IsMasterInRoom()) co_return;
    const auto schedule = [](double time) {
        RoomClient::Current().SetRoomProperties(Value::Table({{RoomKey::NEXT_BONUS_REFRESH_TIME, time}}));
    };
    // Only the creator starts the schedule; a later master keeps the time that is already in the
    // room.
    if (iAmCreator) schedule(RoomClient::Current().NetworkTime());

    // A continue still passes through the one-second wait and the master check, so the loop ends
    // by itself once the role is lost.
    for (; IsMasterInRoom(); co_await Seconds(1)) {
        const double now = RoomClient::Current().NetworkTime();
        const double next =
            RoomClient::Current().CurrentRoom()->properties[RoomKey::NEXT_BONUS_REFRESH_TIME].ToDouble();
        if (now < next || (isTutorial && !BattleController::MyVehicle())) continue;
        // Fills up to the target and no further: with 10 wanted and 7 on the map it asks for 3,
        // and a result of 0 or less adds nothing. With too few vehicles the refill is skipped, but
        // the schedule still moves on.
        if (isTutorial || BattleController::vehicles->EnoughToSpawnBonuses())
            GenerateMapBonuses(std::clamp(Options().bonusesInRoom, 0, MAX_BONUSES_IN_ROOM) - MapBonusCount());
        // A schedule that is far behind, like that of a creator who left at once, starts again from now.
        const double interval = std::max(Options().bonusRefreshInterval, MIN_BONUS_REFRESH_INTERVAL);
        // With an interval of 30 and a refresh due at 100, a check at 101 sets 130, so small
        // delays don't add up. A check at 500 sets 530 instead of running through the missed
        // refreshes one by one.
        schedule((now - next < interval ? next : now) + interval);
    }
}

void BonusDispatcher::GenerateMapBonuses(int count) {
    if (count <= 0 || !IsMasterInRoom()) return;
    const Http::BonusDispatcher& options = Options();
    const int mapBonusChances[] = {options.healthBonusChance,  options.fuelBonusChance,
                                   options.attackBonusChance,  options.reloadBonusChance,
                                   options.speedupBonusChance, options.landmineBonusChance,
                                   options.missileBonusChance};
    for (const std::string_view name :
         MiscTools::GetRandomFromSeveral<std::string_view>(mapBonusChances, mapBonusNames, count)) {
        const int point = profile->IsBattleTutorial() ? BonusPoints::GetTutorialFreeRandomPointIndex()
                                                      : BonusPoints::GetFreeRandomPointIndex();
        if (point == BonusPoints::kNoPoint) return;
        // Locked now, because the item locks its point only after its template has loaded, and
        // until then the next turn of this loop could draw the same point.
        BonusPoints::LockPoint(point);
        AddToMapBonusCount(1);
        // Only missiles carry an amount here; the other kinds are announced with 0. The point
        // index is what makes Announce mark the item as one of the map.
        Announce(name, BonusPoints::GetPointPosition(point),
                 {.amount = name == "Bonus_Missile" ? 1 : 0, .pointIndex = point});
    }
}

// Reads the count and writes it back changed, so it is left to the master alone: two clients doing
// this at once could overwrite each other's change.
void BonusDispatcher::AddToMapBonusCount(int change) {
    if (IsMasterInRoom())
        RoomClient::Current().SetRoomProperties(
            Value::Table({{RoomKey::MAP_BONUS_COUNT, MapBonusCount() + change}}));
}

// --- The master's kill pick-ups

void BonusDispatcher::OnVehicleKilled(EventId, EventInfo* info) {
    const auto kill = info->As<KillEvent>();
    // Only the master goes on, so one kill doesn't bring a drop from every client. A player who
    // destroyed himself leaves nothing.
    if (!IsMasterInRoom() || GameData::IsGame(Game::Rotmire) || kill.victimId == kill.killerId) return;
    const VehicleController* victim = BattleController::vehicles->TryGetVehicle(kill.victimId);
    const VehicleController* attacker = BattleController::vehicles->TryGetVehicle(kill.killerId);
    if (victim && attacker && !victim->IsDead()) GenerateKillBonus(*victim, *attacker);
}

void BonusDispatcher::GenerateKillBonus(const VehicleController& victim, const VehicleController& attacker,
                                        std::optional<Vector3> position) {
    // Gold gets rarer with the attacker's level.
    const BonusChances& chances = GameData::BonusChancesData;
    const int level = std::clamp(attacker.data.playerLevel, 0, 1000);
    // With a goldChance of 1000 and a minimum of 50, level 20 gives 1000 - 400 = 600, while level
    // 40 would give -600 and so gets 50. The clamp above keeps the square at 1,000,000 or less,
    // well inside an int.
    const int weights[] = {std::max(chances.goldChance - level * level, chances.goldChanceMin),
                           chances.silverChance, chances.experienceChance};
    // In the same order as the weights, since the drawn index is used for both.
    const std::pair<std::string_view, int> drops[] = {
        {"Bonus_Gold", GoldBonusAmount()},
        {"Bonus_Silver", SilverBonusAmount(victim, victim.VehicleGroup() - attacker.VehicleGroup())},
        {"Bonus_Experience", ExperienceBonusAmount(victim, attacker, false)}};
    const auto& [name, amount] = drops[MiscTools::GetRandomIndex(weights)];
    // Gold is always 1 and silver at least 50, so this concerns experience, which can round down
    // to nothing. The kill then leaves no pick-up; no other kind is drawn instead.
    if (amount < 1) return;
    // The owner is stored so that RecalcBonusValueForItem can tell whether a clan mate picks it
    // up. The point index stays 0, which marks the item as a drop and not one of the map.
    Announce(name, position.value_or(victim.GetObject().Position() + Vector3::Up() * 0.5f),
             {.amount = amount, .ownerId = victim.PlayerId()});
}

int BonusDispatcher::SilverBonusAmount(const VehicleController& victim, int tankGroupDelta) {
    const BonusAmounts& amounts = GameData::BonusAmountsData;
    const float coefficient =
        Random::Shared().Float(amounts.minRandomCoefficient, amounts.maxRandomCoefficient);
    const float divider = amounts.GetDividerValue(tankGroupDelta, BonusType::Silver, victim.IsBot(), false);
    const int amount = RoundToInt(coefficient * static_cast<float>(victim.MaxArmor()) / divider);
    // A coefficient of 1, an armor of 300 and a divider of 10 give 30, which rounds to 40 at most
    // and is lifted to 50. That minimum is itself no multiple of the step.
    return std::max(MiscTools::Round(amount, kSilverStep, false), MIN_SILVER_AMOUNT);
}

int BonusDispatcher::ExperienceBonusAmount(const VehicleController& victim, const VehicleController& attacker,
                                           bool instant) {
    if (&victim == &attacker) return 0;
    const float divider = GameData::BonusAmountsData.GetDividerValue(
        victim.VehicleGroup() - attacker.VehicleGroup(), BonusType::Experience, victim.IsBot(), instant);
    const int amount =
        MiscTools::Round(RoundToInt(static_cast<float>(victim.MaxArmor()) / divider), kExperienceStep, false);
    // A drop is returned in full here, because its taker isn't known yet; RecalcBonusValueForItem
    // reduces it on pick-up. The instant score is reduced at once and isn't rounded to the step
    // again.
    if (!instant || !BattleControllerVehicles::AreClanmates(victim, attacker)) return amount;
    return TruncateToInt(static_cast<float>(amount) * GameData::ClanmateScoreBonusRatio);
}
