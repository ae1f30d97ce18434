#pragma once

#include "engine/base/Enum.h"

ENGINE_ENUM(ControlOption, Joystick = 0, Gyroscope = 1)
/// What is shown next to other players' names in battle.
ENGINE_ENUM(AvatarOption, ShowEverything = 0, ShowOnlyFlags = 1, ShowNothing = 2, ShowOnlyAvatars = 3)
