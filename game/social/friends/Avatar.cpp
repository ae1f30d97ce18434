/*
 * Registers Avatar as a scene component with no bound members.
 */
#include "game/social/friends/Avatar.h"

ENGINE_MEMBERS(Avatar, engine::Component) {}
