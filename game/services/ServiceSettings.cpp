#include "game/services/ServiceSettings.h"

ENGINE_MEMBERS(ServiceSettings, engine::Component) {}
