// Spoken lines from text, as heard over a field radio, all equally loud. A ".speech" file becomes a SoundBank:
//
//     voice flite rms              # or: voice espeak-ng ru
//     Greeting  Welcome back, commander.
//     Hit1      Direct hit!
#pragma once

#include <string_view>
#include <vector>

#include "engine/recipes/SoundRecipe.h"

namespace engine {

/// Runs the synthesiser's program once per line. Throws an Error with the number of an invalid line.
std::vector<NamedWave> BuildSpeech(std::string_view text);

}  // namespace engine
