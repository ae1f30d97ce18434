// The services of quests, leagues and achievements. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- For the whole run
void BindGameServiceEvents(engine::Container& container);
void BindLeagues(engine::Container& container);
void BindQuestModels(engine::Container& container);
void BindQuestsController(engine::Container& container);

// --- In the hangar
void BindAchievements(engine::Container& container);
void BindQuestsViewModel(engine::Container& container);
