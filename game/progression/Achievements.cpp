#include "game/progression/Achievements.h"

ENGINE_MEMBERS(Achievements, engine::Component) {}
