#pragma once

class IDecalSystem {
public:
    /// Marks of damage go after so many seconds.
    inline static float disappearTime = 15;
};
