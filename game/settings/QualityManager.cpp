#include "game/settings/QualityManager.h"

ENGINE_MEMBERS(QualityManager, engine::Component) {}
