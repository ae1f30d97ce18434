/*
 * Registers the social services with the container it is given, split into small functions so that
 * an installer can pick the services its stage of the game needs and place them among others.
 * Services bound with an interface let their users depend on that interface and not on the class.
 * The functions keep no state and do nothing but bind.
 */
#include "game/social/Bindings.h"

#include "engine/services/Container.h"
#include "game/social/broadcast/BroadcastMessenger.h"
#include "game/social/chat/ChatController.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/clans/ClansManager.h"
#include "game/social/friends/FriendsManager.h"
#include "game/social/helpcalls/HelpCallBattleViewModel.h"
#include "game/social/helpcalls/HelpCallChatAgent.h"
#include "game/social/helpcalls/HelpCallController.h"
#include "game/social/helpcalls/HelpCallOptionsModel.h"
#include "game/social/helpcalls/HelpCallOptionsViewModel.h"
#include "game/social/platoons/MyNewPlatoonsHandler.h"
#include "game/social/platoons/Platoon.h"
#include "game/social/platoons/PlatoonSettings.h"
#include "game/social/platoons/PlatoonsController.h"
#include "game/social/platoons/RoomPlatoonPlayersCounter.h"

using engine::Container;

void BindClans(Container& c) {
    c.Bind<ClansManager>().WithInterfaces<IClansManager>().AtStart();
}

void BindFriends(Container& c) {
    c.Bind<FriendsManager>().WithInterfaces<IFriendsManager>().AtStart();
}

void BindPlatoons(Container& c) {
    // The factory and the settings are bound without AtStart; of the three, just the controller is
    // marked to start by itself.
    c.Bind<Platoon::Factory>();
    c.Bind<PlatoonsController>().WithInterfaces<IPlatoonsController>().AtStart();
    c.Bind<PlatoonSettings>().WithInterfaces<IPlatoonSettings>();
}

void BindBroadcastMessenger(Container& c) {
    c.Bind<VQ::Broadcast::BroadcastMessenger>().AtStart();
}

void BindHelpCallModel(Container& c) {
    c.Bind<HelpCallOptionsModel>().WithInterfaces<IHelpCallOptionsModel>().AtStart();
}

void BindHelpCallController(Container& c) {
    c.Bind<HelpCallController>().WithInterfaces<IHelpCallController>().AtStart();
}

void BindHelpCallViewModel(Container& c) {
    c.Bind<HelpCallOptionsViewModel>().AtStart();
}

void BindChat(Container& c) {
    c.Bind<ChatManager>().AtStart();
    // Taken from the scene, unlike the manager above, so a scene that holds this controller has to
    // be there.
    c.Bind<ChatController>().FromScene();
    c.Bind<MyNewPlatoonsHandler>();
    c.Bind<HelpCallChatAgent>();
}

void BindHelpCallInBattle(Container& c) {
    c.Bind<HelpCallBattleViewModel>().AtStart();
}

void BindPlatoonCounter(Container& c) {
    c.Bind<RoomPlatoonPlayersCounter>().AtStart();
}
