#pragma once

#include <string>

class ILoading {
public:
    /// Whether assets can be loaded from bundles.
    inline static bool IsBundlesLoaded = false;
    /// The last requested scene other than the hangar: the map that a battle's results belong to.
    inline static std::string PreviousScene;
};
