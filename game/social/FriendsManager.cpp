/*
 * Registers FriendsManager as an engine component with an empty member list.
 */
#include "game/social/FriendsManager.h"

ENGINE_MEMBERS(FriendsManager, engine::Component) {}
