#include "game/services/AppMetricaWrapper.h"

ENGINE_MEMBERS(AppMetricaWrapper, engine::Component) {}
