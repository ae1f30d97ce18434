// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Keeps the graphics quality that the player chose.
class QualityManager : public engine::Component {
    ENGINE_CLASS(QualityManager)
public:
    static std::string_view QualitySuffix() { return "_max"; }
};
