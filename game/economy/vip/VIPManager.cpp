#include "game/economy/vip/VIPManager.h"

ENGINE_MEMBERS(VIPManager, engine::Component) {}
