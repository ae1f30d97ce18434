#pragma once

#include <string>

#include "game/ports/ISceneLauncher.h"

/// How far the application has loaded, and which scene comes next.
struct LoadingState {
    /// Whether assets can be loaded from bundles.
    bool IsBundlesLoaded = false;
    /// The last requested scene other than the hangar: the map that a battle's results belong to.
    std::string PreviousScene;

    // --- For the loading scene
    std::string sceneToLoad;  // empty for the hangar
    ISceneLauncher::ExtraBindings extraBindingsToPass;
};
