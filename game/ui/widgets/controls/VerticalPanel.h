// A vertical stack of buttons in the 3D scene. It closes the gap when one is hidden.
#pragma once

#include "engine/scene/SceneObject.h"
#include "game/ui/widgets/state/StateNotifiers.h"

class PanelButton : public StateEventSender {
    ENGINE_CLASS(PanelButton)
public:
    /// Sets the height to that of the world bounding box of its renderers; 0 without any.
    void CalculateHeight();

    float height = 0;
    int priority = 0;  // for whoever fills the panel
};

class VerticalPanel : public engine::Component {
    ENGINE_CLASS(VerticalPanel)
public:
    ENGINE_NESTED_ENUM(AlignType, Top, Center, Bottom)

    /// Makes it a child. -1 appends it; one that is there already stays where it is.
    void AddButton(PanelButton& button, int index = -1);
    int ButtonsCount() const { return static_cast<int>(buttons.size()); }
    int GetActiveButtonsCount() const;
    /// Now, or when the panel is next enabled.
    void Align();

protected:
    void OnStart() override;
    void OnEnable() override;

private:
    void OnButtonStateChanged(StateEventSender&, bool) { Align(); }
    std::vector<PanelButton*> ShownButtons() const;
    /// `direction` is -1 from the top down and 1 from the bottom up.
    void AlignFromEdge(float direction);
    void AlignByCenter();

    float startYPos = 0;  // of the first button; the negated centre for Center
    float spaceBetweenButtons = 10;
    AlignType alignBy = AlignType::Top;
    std::vector<engine::Handle<PanelButton>> buttons;
    bool doAlignOnEnable = false;
};
