#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/base/Enum.h"
#include "engine/base/Object.h"

namespace engine {
class Container;
}

// clang-format off
/// Each scene is named like its value; the numbers name maps in the catalogue and on the server.
ENGINE_ENUM(MapId,
    LoadingScene = 0, DefaultOfflineModeMap = 2,
    scnh_vl2_standart = 33, scnh_vl2_premium = 34, scnh_vl2_standart_ny = 35, scnh_vl2_premium_ny = 36,
    random_map = 1000,
    scnb_vl2_1 = 1401, scnb_vl2_2 = 1402, scnb_vl2_3 = 1403, scnb_vl2_4 = 1404, scnb_vl2_5 = 1405,
    scnb_vl2_6 = 1406, scnb_vl2_7 = 1407, scnb_vl2_9 = 1409, scnb_vl2_10 = 1410)
// clang-format on

/// Switches between hangar and battle, always through the loading scene.
class ISceneLauncher {
public:
    /// Additional bindings for the next scene.
    using ExtraBindings = std::function<void(engine::Container& scene)>;

    virtual ~ISceneLauncher() = default;
    /// The current scene's id; empty in a scene that is not part of the game.
    virtual std::optional<MapId> CurrentMap() const { return {}; }
    /// Without a requested scene the hangar is loaded again.
    virtual void GotoLoadingScene() = 0;
    virtual void EnterBattle(MapId map, ExtraBindings extraBindings = {}) = 0;
    virtual void ReturnToHangar() = 0;
    /// It depends on whether the player is a VIP.
    virtual std::string HangarSceneName() const = 0;
};
