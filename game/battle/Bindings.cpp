/*
 * Registers the battle's services with the container, in groups that an installer can place
 * separately in the start order. Ports that the core asks for are bound either to the class that
 * does the work or to an adapter from CorePorts.h that forwards to static battle state. What lives
 * in the battle scene is bound with FromScene instead. Nothing is returned or kept here: the
 * container passed in holds the result.
 */
#include "game/battle/Bindings.h"

#include "engine/services/Container.h"
#include "game/battle/CorePorts.h"
#include "game/battle/bonuses/BonusDispatcher.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/connection/RealtimeConnectionService.h"
#include "game/battle/connection/RoomInfoManager.h"
#include "game/battle/map/Map.h"
#include "game/battle/prolong/ProlongBattleController.h"
#include "game/battle/prolong/ProlongBattleModel.h"
#include "game/battle/score/BattleStatisticsManager.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/bots/BotDispatcher.h"
#include "game/model/IProfile.h"
#include "game/model/IServerDataSource.h"
#include "game/server/BattleServer.h"

using engine::Container;

void BindRoomList(Container& c) {
    c.Bind<RoomInfoManager>().AtStart();
}

void BindBattleSession(Container& c) {
    c.Bind<IMatchmakerSettings>().To<MatchmakerSettingsPort>();
    c.Bind<IRealtimeConnectionService>().To<RealtimeConnectionService>().AtStart();
    c.Bind<BattleServer>();
    c.Bind<IBattleController>().To<BattleControllerPort>();
    c.Bind<IStatTable>().To<StatTablePort>();
    c.Bind<IBattleEntry>().To<BattleEntryPort>();
    // The core reaches the statistics through this adapter, whose constructor also empties the
    // tables.
    c.Bind<IBattleStatistics>().To<BattleStatisticsPort>();
    c.Bind<ScoreCounter>().WithInterfaces<IScoreCounter>();
}

void BindProlongationModel(Container& c) {
    c.Bind<ProlongBattleModel>().WithInterfaces<IProlongBattleModel>().AtStart();
}

void BindProlongationController(Container& c) {
    c.Bind<IProlongBattleController>().To<ProlongBattleController>().AtStart();
}

void BindMap(Container& c) {
    c.Bind<Map>().FromScene();
}

void BindBattleControllers(Container& c) {
    // These come from the loaded scene, so this group belongs to a battle and not to the whole
    // run.
    c.Bind<GameManager>().FromScene().AtStart();
    c.Bind<BattleController>().FromScene().AtStart();
    c.Bind<BattleConnectManager>().FromScene();
    c.Bind<BattleStatisticsManager>().FromScene();
    c.Bind<BotDispatcher>().FromScene();
}

void BindBonuses(Container& c) {
    c.Bind<BonusDispatcher>().FromScene().AtStart();
}
