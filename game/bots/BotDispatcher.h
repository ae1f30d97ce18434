// Fills the room with bots. Every client has a dispatcher and knows all bots; the master client creates, respawns and
// removes them, and whoever becomes master carries on.
//
// A bot is created by a room event that each client, also a later one, turns into its vehicle. The vehicle then brings
// its AI (vehicles/BotDriver.h, ai/BotAI.h).
#pragma once

#include <array>
#include <map>
#include <vector>

#include "engine/base/OrderedMap.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/bots/BotBehaviours.h"
#include "game/model/records/BotNames.h"

class BattleServer;
class ScoreCounter;
class BotAI;
class IProfile;
class VehicleController;
class VehicleInfo;
namespace Matchmaking {
class IMatchMaker;
}

class BotDispatcher : public engine::Component {
    ENGINE_CLASS(BotDispatcher)
public:
    using BotBehaviours = ::BotBehaviours;

    /// A bot's player id is its network view's id plus this.
    static constexpr int DEFAULT_BOT_ID = 900;

    inline static engine::Handle<BotDispatcher> Instance;
    /// The weight of each kind for a new bot; the matchmaker sets them.
    inline static engine::OrderedMap<BotBehaviours, int> botTypePriorities;

    static bool IsBotId(int playerId) { return playerId >= DEFAULT_BOT_ID; }
    /// Whether this client runs that bot's AI.
    static bool IsPlayerBot(int playerId);
    static BotBehaviours SelectRandomBotType();
    /// In team mode, where the local player's enemies and friends are on average.
    static engine::Vector3 EnemiesEpicenter();
    static engine::Vector3 FriendsEpicenter();
    /// Whether a BotPathView shows developers what the bots intend. A scene may ask for it from the start.
    static bool DrawBotPaths() { return Instance && Instance->drawBotPaths; }
    void SetDrawBotPaths(bool draws);

    // --- Only on the master client
    /// Each ends when the bot has joined, or was given up.
    engine::Routine CreateBot(BotBehaviours kind);
    engine::Routine CreateBotForCurrentProject();
    /// Tops the room up to the minimum number of bots, or removes those that overfill it.
    void CheckIfBotsRequired(bool waitBeforeBotCreating);
    /// `withGenerationDelay` keeps its place free until the next vehicle has joined.
    void RemoveBot(VehicleController& bot, bool withGenerationDelay);
    /// Those with the lowest score in the larger team.
    void RemoveUnnecessaryBots(int count);
    /// An AI that has started on this client.
    void RegisterBotAI(BotAI* ai);

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    using Vehicles = std::vector<engine::Handle<VehicleController>>;

    void LoadTankInfo();
    bool AreBotsWanted() const;
    void StartBots();
    engine::Routine TopUp(bool waitBeforeBotCreating);
    engine::Routine BotEnterRoutine();
    const VehicleInfo* ChooseVehicle() const;
    std::optional<BotName> ChooseName();
    void RefreshBotCounter() const;
    void UnregisterBot(int playerId);
    engine::Routine RespawnBot(int playerId);
    engine::Routine RespawnAllCauseMaster();
    engine::Routine FindTeamsEpicenters();

    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnBotKilled(EventId, EventInfo* info);
    void OnNewVehConnected(EventId, EventInfo* info);
    void OnVehLeftTheGame(EventId, EventInfo* info);
    void OnRoomBusyListTrimmed(EventId, EventInfo*) { CheckIfBotsRequired(false); }
    void OnIamMaster(EventId, EventInfo* info);
    void OnReconnect(EventId, EventInfo*) { StopAllRoutines(); }
    void OnNewPlayerConnected(EventId, EventInfo*);
    void OnPlayerDisconnected(EventId, EventInfo* info);
    void OnSwitchMasterFromMe(EventId, EventInfo*) { botDict.clear(); }

    bool drawBotPaths = false;

    IProfile* profile = nullptr;
    Matchmaking::IMatchMaker* matchMaker = nullptr;
    BattleServer* battleServer = nullptr;
    ScoreCounter* scoreCounter = nullptr;
    Dispatcher::Subscriptions subscriptions;

    std::map<int, std::vector<const VehicleInfo*>> vehicleInfos;  // that bots drive, by vehicle group
    std::map<int, engine::Handle<BotAI>> botDict;                 // by player id; only on the master
    std::map<int, engine::Handle<VehicleController>> allBots;
    std::array<Vehicles, 2> teamBots;  // in deathmatch all are in the first
    BotNames tutorialBotNames;
    engine::RoutineHandle topUp, entryLoop, epicenterLoop;
    bool botGenerationDelayed = false;
    engine::Vector3 enemiesEpicenter, friendsEpicenter;
};
