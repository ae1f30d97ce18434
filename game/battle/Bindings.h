// The services of the battle session. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- For the whole run
void BindRoomList(engine::Container& container);
void BindBattleSession(engine::Container& container);
void BindProlongationModel(engine::Container& container);
void BindProlongationController(engine::Container& container);

// --- In a battle
void BindMap(engine::Container& container);
void BindBattleControllers(engine::Container& container);
void BindBonuses(engine::Container& container);
