/*
 * Registers two components without members; their behaviour is inline in the header.
 */
#include "game/ui/widgets/state/StateNotifiers.h"

ENGINE_MEMBERS(StateActiveChangeNotifier, engine::Component) {}
ENGINE_MEMBERS(StateEventSender, engine::Component) {}
