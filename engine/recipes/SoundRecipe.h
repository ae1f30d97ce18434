// Sounds and music from text recipes. A cannon:
//
//     layer volume 1                       # the blow
//         sine 140 to 35 over 0.25 for 0.7 decay 0.6
//         drive 3
//     layer volume 0.7                     # the blast
//         noise for 1.2 decay 0.9
//         lowpass 5000 to 250 over 0.5
//     reverb 1.5 0.3
//
// RECIPES.md beside this file is the reference.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/recipes/RecipeText.h"
#include "engine/sound/Wave.h"

namespace engine {

/// The takes of a sound, at least one, which differ by chance. Deterministic. Throws an Error with the number of an
/// invalid line.
std::vector<Wave> BuildTakes(std::string_view text, const IncludedText& include = {});

using NamedWave = std::pair<std::string, Wave>;
/// The "sound NAME" blocks of a ".sounds" recipe.
std::vector<NamedWave> BuildBank(std::string_view text, const IncludedText& include = {});

}  // namespace engine
