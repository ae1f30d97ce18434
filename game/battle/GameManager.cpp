#include "game/battle/GameManager.h"

ENGINE_MEMBERS(GameManager, engine::Component) {}
