#pragma once

#include "engine/interface/Selectable.h"
#include "game/ui/widgets/ObjectList.h"

/// A button that also tints further graphics when it is disabled, and toggles objects while it is pressed.
class AdvancedButton : public engine::Button {
    ENGINE_CLASS(AdvancedButton)
public:
    /// For events that report the opposite state.
    void SetActiveInverse(bool active) { GetObject().SetActive(!active); }
    void SwitchVisibility();

protected:
    void ShowState(engine::SelectableState state, bool instant) override;

private:
    void ChangeColor(engine::Color color);

    ObjectList transitionObjects;
    std::vector<engine::Handle<engine::Graphic>> extraTargetsGraphic;
    bool wasPressed = false;
};
