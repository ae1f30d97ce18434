// Penner's easing functions.
#pragma once

#include "engine/base/Enum.h"

namespace engine {

ENGINE_ENUM(Easing, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic,
            InOutCubic, InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo,
            InOutExpo, InCirc, OutCirc, InOutCirc, InElastic, OutElastic, InOutElastic, InBack, OutBack,
            InOutBack, InBounce, OutBounce, InOutBounce, Flash, InFlash, OutFlash, InOutFlash)

/// The eased value at `progress` (0..1): 0 at the start and 1 at the end; it may overshoot in between.
float Ease(Easing easing, float progress);

}  // namespace engine
