#include "game/settings/Settings.h"

ENGINE_MEMBERS(VQ::Settings, engine::Component) {}
