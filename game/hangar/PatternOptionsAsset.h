// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/content/Asset.h"

/// How a camouflage is drawn. The digits at the end of the asset's name are its id.
class PatternOptionsAsset : public engine::Asset {
    ENGINE_CLASS(PatternOptionsAsset)
public:
    /// An engine::Error when the name has none.
    int ParsedId() const;

    int Id = 0;
};
