#include "game/battle/Bindings.h"

#include "engine/services/Container.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEntry.h"
#include "game/battle/BattleStatisticsManager.h"
#include "game/battle/BonusDispatcher.h"
#include "game/battle/GameManager.h"
#include "game/battle/HelpCallMatchMaker.h"
#include "game/battle/Map.h"
#include "game/battle/MapSelector.h"
#include "game/battle/MapSelectorItemPool.h"
#include "game/battle/MatchMaker.h"
#include "game/battle/MatchmakerSettings.h"
#include "game/battle/PlatoonMatchMaker.h"
#include "game/battle/ProlongBattleController.h"
#include "game/battle/ProlongBattleModel.h"
#include "game/battle/RandomMapSelectorItem.h"
#include "game/battle/RealtimeConnectionService.h"
#include "game/battle/RoomInfoManager.h"
#include "game/battle/ScoreCounter.h"
#include "game/server/BattleServer.h"
#include "game/social/helpcalls/HelpCallMapSelector.h"
#include "game/social/platoons/PlatoonCreationMapSelectorItem.h"
#include "game/social/platoons/PlatoonMapSelectorItem.h"

using engine::Container;

void BindRoomList(Container& c) {
    c.Bind<RoomInfoManager>().AtStart();
}

void BindMatchmakers(Container& c) {
    c.Bind<MatchmakerSettings>().WithInterfaces<IMatchmakerSettings>();
    // Each entry of the map selection owns its matchmaker.
    c.Bind<IMatchMaker>()
        .To<PlatoonMatchMaker>()
        .Transient()
        .WhenInjectedInto<PlatoonMapSelectorItem, PlatoonCreationMapSelectorItem>();
    c.Bind<IMatchMaker>().To<MatchMaker>().Transient().WhenInjectedInto<RandomMapSelectorItem, MapSelector>();
    c.Bind<IMatchMaker>().To<HelpCallMatchMaker>().Transient().WhenInjectedInto<HelpCallMapSelector>();
}

void BindBattleSession(Container& c) {
    c.Bind<IRealtimeConnectionService>().To<RealtimeConnectionService>().AtStart();
    c.Bind<BattleServer>();
    c.Bind<BattleEntry>().WithInterfaces<IBattleEntry>();
    c.Bind<BattleStatisticsManager>().WithInterfaces<IBattleStatistics>();
    c.Bind<ScoreCounter>().WithInterfaces<IScoreCounter>();
}

void BindProlongationModel(Container& c) {
    c.Bind<ProlongBattleModel>().AtStart();
}

void BindProlongationController(Container& c) {
    c.Bind<IProlongBattleController>().To<ProlongBattleController>().AtStart();
}

void BindMapSelection(Container& c, const engine::PoolSettings& pool) {
    c.Bind<MapSelectorItemPool>().Arguments(pool);
}

void BindMap(Container& c) {
    c.Bind<Map>().FromScene();
}

void BindBattleControllers(Container& c) {
    c.Bind<GameManager>().FromScene().AtStart();
    c.Bind<BattleController>().WithInterfaces<IBattleController>().FromScene().AtStart();
}

void BindBonuses(Container& c) {
    c.Bind<BonusDispatcher>().FromScene().AtStart();
}
