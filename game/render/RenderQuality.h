#pragma once

#include "engine/graphics/Graphics.h"

/// The renderer's quality level, 0 to 4; the lowest where nothing is rendered.
inline int RenderQualityLevel() {
    return engine::Graphics::Exists() ? engine::Graphics::Current().QualityLevel() : 0;
}
