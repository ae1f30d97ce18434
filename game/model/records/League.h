#pragma once

#include "engine/base/Enum.h"

/// A higher number is a higher league.
ENGINE_ENUM(League, None = 0, Bronze = 1, Silver = 2, Gold = 3)
