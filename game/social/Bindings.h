// The services of chat, friends, clans, platoons and help calls. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- For the whole run
void BindClans(engine::Container& container);
void BindFriends(engine::Container& container);
void BindPlatoons(engine::Container& container);
void BindBroadcastMessenger(engine::Container& container);
void BindHelpCallModel(engine::Container& container);
void BindHelpCallController(engine::Container& container);
void BindHelpCallViewModel(engine::Container& container);

// --- In the hangar
void BindChat(engine::Container& container);

// --- In a battle
void BindHelpCallInBattle(engine::Container& container);
void BindPlatoonCounter(engine::Container& container);
