/*
 * Registers the component with the engine and declares no members for it.
 */
#include "game/services/PushNotifications.h"

ENGINE_MEMBERS(PushNotifications, engine::Component) {}
