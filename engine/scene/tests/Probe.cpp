#include "Probe.h"

ENGINE_MEMBERS(engine::Probe, engine::Component) {}
