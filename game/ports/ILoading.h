#pragma once

#include <string>

class ILoading {
public:
    /// The bundles can be asked for their assets.
    inline static bool IsBundlesLoaded = false;
    /// The last scene that was asked for; empty before the first.
    inline static std::string PreviousScene;
};
