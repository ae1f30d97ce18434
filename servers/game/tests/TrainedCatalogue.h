/*
 * Prepares a catalogue for tests whose players should skip the tutorials, by changing player.json
 * in a copy and leaving the original alone.
 */
#pragma once

#include <filesystem>
#include <string>

#include "engine/base/Json.h"
#include "engine/system/Files.h"

/// Copies the catalogue into the folder, with new players who have done all tutorials. Returns the copy's path.
inline std::string TrainedCatalogue(const std::string& folder) {
    namespace fs = std::filesystem;
    const std::string copy = folder + "/trained";
    // Existing files are overwritten, so a second call for the same folder starts from the
    // original again.
    fs::copy(CATALOGUE, copy, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    engine::Value player = engine::ParseJson(engine::ReadFile(copy + "/player.json"));
    // Replaces the whole entry, so a tutorial that isn't named here doesn't count as done.
    player.Set("CompletedTutorials", engine::Value::Table({{"battleTutorial", true},
                                                           {"enterNickName", true},
                                                           {"vehicleUpgrade", true},
                                                           {"buyCamouflage", true},
                                                           {"goToBattle", true}}));
    engine::WriteFile(copy + "/player.json", engine::WriteJson(player));
    return copy;
}
