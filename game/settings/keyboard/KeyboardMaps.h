// The player's own keyboard map: editing it, and keeping it in the stored preferences.
#pragma once

#include <vector>

#include "engine/input/InputPlayer.h"

namespace KeyboardMaps {

/// The keys of one action in one direction: the general one, then the alternative.
struct ActionKeys {
    int actionId;
    engine::AxisDirection direction;
    std::vector<engine::InputBinding> bindings;
};

/// Of the map in use: the actions in the order in which they first appear, the positive direction first.
std::vector<ActionKeys> GetAllMaps();
/// Binds a key to a slot of an action and removes it from any other binding. Does not save.
void Remap(int actionId, engine::AxisDirection direction, std::size_t slot, engine::Key key);
/// Whether a fixed map uses the key, such as the back key.
bool IsReserved(engine::Key key);

/// Replaces the map in use by the stored one. When the game's actions have changed since it was stored, its keys are
/// carried over to the new default map. A missing or damaged one gives the defaults.
void LoadAllMaps();
void SaveAllMaps();
/// Goes back to the default keys, and stores them.
void ResetOnDefault();

/// Where the editable map is stored.
std::string GetControllerMapPlayerPrefsKey();

}  // namespace KeyboardMaps
