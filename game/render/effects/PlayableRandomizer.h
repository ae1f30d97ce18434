#pragma once

#include "engine/scene/SceneObject.h"

/// Gives the animation on its object a random speed and start time, so that copies don't move in step.
class PlayableRandomizer : public engine::Component {
    ENGINE_CLASS(PlayableRandomizer)
protected:
    void OnEnable() override;

private:
    int seed = 0;
    engine::Vector2 speedRange = {0.5f, 2}, startTimeRange = {0, 10};
};
