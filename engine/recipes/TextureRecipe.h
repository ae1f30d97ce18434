// Textures from text recipes: patterns, gradients, noise, particles.
//
//     size 64 64
//     box 2 2 60 60 #3C4A57 round 12 to #24303A      # a button, darker towards its foot
//     box 2 2 60 60 #FFFFFF40 round 12 ring 2        # with a light rim
//     star 32 32 20 #FFC83C points 5 glow 6 #FF9A2E
//
// Coordinates are pixels from the lower left corner. RECIPES.md beside this file is the reference.
#pragma once

#include <string_view>

#include "engine/graphics/Image.h"
#include "engine/recipes/RecipeText.h"

namespace engine {

/// Throws an Error with the number of an invalid line.
Image BuildImage(std::string_view text, const IncludedText& include = {});

}  // namespace engine
