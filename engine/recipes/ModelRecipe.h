// Meshes from text recipes: tanks, rocks, trees, houses and whole maps.
//
//     style armour #6F7F45 rough 0.7 vary 0.03       # looks by name
//     style steel #4A4C50 metal 0.8 rough 0.45
//     as armour                                      # for what follows
//     hull -1,0.5,-2 1,0.5,-2 -1.2,0.9,2 1.2,0.9,2 -0.8,1.4,-1.8 0.8,1.4,-1.8 -0.8,1.4,1 0.8,1.4,1 bevel 0.05
//     mirror x                                       # everything below also on the other side
//         repeat 5 step 0 0 0.7
//             cylinder 0.3 0.25 along x at 1.1 0.3 -1.4 as steel
//     dust #C2A678 0 0.8                             # the lower 0.8 m fade to this colour
//     occlusion 1.5                                  # darker where other parts are near
//
// RECIPES.md beside this file is the reference.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/content/Scatter.h"
#include "engine/graphics/MeshData.h"
#include "engine/recipes/RecipeText.h"

namespace engine {

/// What stands at the top of the text, and each "mesh NAME" block on its own: "tank.model" gives content the mesh "tank"
/// and its parts "tank:Turret", "tank:Wheel".
struct ModelMeshes {
    MeshData whole;
    std::vector<std::pair<std::string, MeshData>> parts;

    /// Writes them as the packed form of a Mesh with parts.
    void Pack(PackSource& source, ByteWriter& packed) const;
};

/// Deterministic. Throws an Error with the number of an invalid line.
ModelMeshes BuildModels(std::string_view text, const IncludedText& include = {});
/// Only what stands at the top.
MeshData BuildModel(std::string_view text, const IncludedText& include = {});
/// The same without the ground's painted paths and fields.
MeshData BuildCollisionModel(std::string_view text, const IncludedText& include = {});
/// The last "ground" of the text.
GroundSampler BuildGround(std::string_view text, const IncludedText& include = {});

}  // namespace engine
