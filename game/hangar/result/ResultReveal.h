#pragma once

#include "game/hud/Widgets.h"

/// Opens the result window step by step: its parts appear one after the other, and their numbers count up.
class ResultReveal : public engine::Component {
    ENGINE_CLASS(ResultReveal)
public:
    /// Shows everything at once, with its final numbers.
    void Finish();

protected:
    void OnStart() override { StartRoutine(Run()); }

private:
    engine::Routine Run();
    bool IsCounting() const;

    ObjectList parts;  // inactive at first
    float secondsPerPart = 0.5f;
    engine::Handle<engine::SceneObject> cover;  // takes the press that ends it
};
