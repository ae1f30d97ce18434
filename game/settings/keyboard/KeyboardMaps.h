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
/// Puts a key into a slot of an action, and takes it from whichever other binding has it. Nothing is stored.
void Remap(int actionId, engine::AxisDirection direction, std::size_t slot, engine::Key key);
/// Whether a map that the player can't change uses the key, as the one for going back.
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
