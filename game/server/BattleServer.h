#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/OrderedMap.h"
#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"
#include "game/app/Dispatcher.h"
#include "game/model/catalogue/VehicleInfo.h"
#include "game/model/records/BonusType.h"
#include "game/model/records/BotNames.h"
#include "game/server/BattleResult.h"
#include "game/server/ControllerTimes.h"
#include "game/server/IManager.h"

class IBattleController;
class IBattleEntry;
class IBattleStatistics;
class IMessageBox;
class IProfile;
class IScoreCounter;
class IStatTable;
class VehicleUpgrades;
namespace engine {
struct Room;
}

namespace Http {

/// The pick-ups that spawn on the battlefield, with their chances in percent.
struct BonusDispatcher {
    int bonusesInRoom = 4;
    float bonusRefreshInterval = 60;  // seconds
    int healthBonusChance = 10, fuelBonusChance = 10, attackBonusChance = 0, reloadBonusChance = 0,
        speedupBonusChance = 0, landmineBonusChance = 0, missileBonusChance = 0;
};

}  // namespace Http

/// Reports every battle to the game server: its start, its events in batches, and its end, whose response has
/// the result. A battle whose start the server rejected is not recorded; then the other calls do nothing.
class BattleServer : public engine::Component {
    ENGINE_CLASS(BattleServer)
public:
    using Finished = std::function<void(bool isSuccess)>;

    /// Call it before loading a battle scene: resets the previous battle and its pending callbacks.
    void PrepareToBattle();
    /// The player has joined the room with this vehicle and these consumables (counts by id). `roomWasFulled` means
    /// that the battle is already running.
    void StartBattle(const engine::Room& room, const VehicleUpgrades& vehicleUpgrades,
                     const VehicleInfo::Parameters& vehicleParameters,
                     const engine::OrderedMap<int, int>& consumables, bool isCreateRoom, bool roomWasFulled,
                     Finished result);

    // --- What happens. Each event is also stored at once, and every few seconds how the battle would end now: whoever closes the
    // game, or whose game crashes, gets at its next start what leaving by the menu would have given him.
    void StartTimer(int secondsFromStart);
    void Kill(int victimId, int experience);
    void Death(int killerId);
    void UseConsumable(int consumableId);
    void BuyRespawnBonus(BonusType type, int gold);
    void BuyGameProlongation(int gold);
    /// For `gold`, or 0 where it is free.
    void BuyHastenRespawn(int gold);

    /// Calls back once the result has arrived or never will. An unacknowledged end is stored, and sent again
    /// every 20 seconds, before the next battle, at the next start of the game and in each hangar, but only while its
    /// player is logged in.
    void EndBattle(std::string_view disconnectCause, Finished finished);
    /// While true, scene changes and the first profile save wait, so that the server gets the battle end first.
    bool IsWaitingForBattleEnd() const { return isWaitingForBattleEnd || isSendingUnsent; }

    const BattleResult& Result() const { return result; }
    const Http::BonusDispatcher& BonusOptions() const { return bonusOptions; }
    BotNames& Names() { return botNames; }

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnQuit() override;
    void OnDestroy() override;

private:
    bool IsRecorded() const { return battleId >= 1; }
    engine::Value DescribeBattle(const engine::Room& room, const VehicleUpgrades& vehicleUpgrades,
                                 const VehicleInfo::Parameters& parameters,
                                 const engine::OrderedMap<int, int>& consumables, bool isCreateRoom) const;
    void SendStart(const engine::WebForm& form, Finished finished, int retries);
    engine::Routine RepeatStart(engine::WebForm form, Finished finished, int retries);
    void ReadStart(Http::IResponse& response);
    void OnItemTaken(EventId, EventInfo* info);
    void OnControllerChanged(engine::ControllerKind kind);
    engine::Value StopTracking();  // returns the usage fraction of each input device

    /// The JSON of the next event: `data` plus the fields that every event has.
    std::string DescribeEvent(std::string_view path, engine::Value data) const;
    /// Queues an event for the next batch. `gold` is what the player has found in it, or spent (negative).
    void DoRequest(std::string_view path, engine::Value data, int gold = 0);
    void UpdateBalance();
    int Counter(std::string_view name) const;  // of the battle's statistics
    engine::Value CurrentStats() const;
    engine::Value DescribeEnd(std::string_view disconnectCause, const engine::Value& controllerStats) const;
    std::shared_ptr<Http::IRequest> NewReport(int battle) const;
    void SendEvents();
    void EventsSent(Http::IResponse& response, bool isEnd);
    void EventsFailed(Http::IResponse& response, bool isEnd);
    void EndSucceeded(Http::IResponse& response);
    void EndFailed(Http::IResponse& response);

    std::string UnsentKey() const;
    void StoreUnsent() const;
    void KeepRunningBattle();
    int PlayedTime() const;
    void CountUnsaved(const engine::Value& report);
    void SendUnsent();
    void OnPlayerKnown(EventId, EventInfo*) { SendUnsent(); }

    int battleId = -1;
    int battleNumber = 0;     // counts battles in this run; responses for earlier ones are ignored
    bool isTraining = false;  // the battle tutorial, which counts in no record
    bool isBattleBegin = false;
    bool isBattleRunning = false;  // from the accepted start until the end is queued
    int eventsCounter = 0;
    std::deque<std::string> events;      // JSON, the oldest first
    std::size_t eventsSendingCount = 0;  // of which the server may have heard, but has not said so
    int goldSinceReport = 0;             // found and spent after the last batch was sent
    int silverFound = 0;                 // the server pays it at the end
    double canSendEvents = 0;            // seconds until the next batch
    bool isSendingActive = false;

    bool isWaitingForBattleEnd = false;
    bool isEndMeant = false;  // a regular end, by the player or the rules
    int sendEventsRetryCount = 0;
    double lastEndRetry = 0;  // real time
    Finished onFinished;
    bool isSendingUnsent = false;

    BattleResult result;
    Http::BonusDispatcher bonusOptions;
    BotNames botNames;
    ControllerTimes controllerTimes;
    bool isTracking = false;

    IProfile* profile = nullptr;
    IBattleController* battle = nullptr;
    IStatTable* statTable = nullptr;
    IScoreCounter* scoreCounter = nullptr;
    IBattleStatistics* battleStatistics = nullptr;
    IBattleEntry* battleEntry = nullptr;
    IMessageBox* messageBox = nullptr;
    Http::IManager* http = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
