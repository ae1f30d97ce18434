#pragma once

#include <string>

class ILoading {
public:
    /// Whether assets can be loaded from bundles.
    inline static bool IsBundlesLoaded = false;
    /// The last requested scene; empty before the first.
    inline static std::string PreviousScene;
};
