#pragma once

#include "engine/scene/Component.h"

/// Shows a value from 0 to 1 by the width of its target.
class SimpleProgressBar : public engine::Component {
    ENGINE_CLASS(SimpleProgressBar)
public:
    float Progress() const { return progress; }
    void SetProgress(float value);

protected:
    virtual void UpdateScale();
    engine::Handle<engine::SceneObject> target;

private:
    float progress = 1;
};
