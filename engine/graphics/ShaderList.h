#pragma once

#include <string>
#include <vector>

#include "engine/content/Asset.h"

namespace engine {

/// The variants of shaders that a part of the game draws. A driver takes up to a tenth of a second for each, which is a hitch
/// when it's first seen in the middle of a fight.
class ShaderList : public Asset {
    ENGINE_CLASS(ShaderList)
public:
    /// The paths of its shaders.
    std::vector<std::string> Shaders() const;
    /// Call each frame behind a loading screen until it returns true. Compiles those whose shaders are in memory, for the
    /// present graphics level and scene.
    bool Compile() const;

    /// What was compiled for meshes since the start of the program, as a list names it. The same name returns for another
    /// graphics level or scene.
    static std::vector<std::string>& Compiled();

private:
    std::vector<std::string> variants;  // "Lit _TEXTURED": without the keywords that are set for all shaders
};

}  // namespace engine
