#pragma once

#include "engine/base/Math.h"

/// Whether scenery that shells don't break stands between two points: ground, buildings, rocks or a closed gate.
bool IsHidden(engine::Vector3 from, engine::Vector3 to);
