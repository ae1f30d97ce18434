#include "game/server/BattleServer.h"

ENGINE_MEMBERS(BattleServer, engine::Component) {}
