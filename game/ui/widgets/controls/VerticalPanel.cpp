/*
 * Stacks the shown buttons along the local y axis. The start, an added button and a button's state
 * change all lead to Align, which picks a layout by alignBy, or sets a flag for OnEnable while the
 * panel is not running. Both layouts take their buttons from ShownButtons, in list order, and use
 * the stored heights without measuring, so a height must be set before Align is called.
 */
#include "game/ui/widgets/controls/VerticalPanel.h"

#include <algorithm>

#include "engine/graphics/Renderer.h"

ENGINE_MEMBERS(PanelButton, StateEventSender) {
    members.Field("height", &PanelButton::height);
    members.Field("priority", &PanelButton::priority);
}

ENGINE_MEMBERS(VerticalPanel, engine::Component) {
    members.Field("startYPos", &VerticalPanel::startYPos);
    members.Field("spaceBetweenButtons", &VerticalPanel::spaceBetweenButtons);
    members.Field("alignBy", &VerticalPanel::alignBy);
    members.Field("buttons", &VerticalPanel::buttons);
}

void PanelButton::CalculateHeight() {
    // Without renderers top - bottom is -INFINITY, which the last line turns into 0. Renderers
    // from 1 to 3 and from 2 to 6 give 6 - 1 = 5.
    float top = -INFINITY, bottom = INFINITY;
    for (const engine::Renderer* renderer : GetObject().GetAllInChildren<engine::Renderer>(true)) {
        top = std::max(top, renderer->WorldBounds().Max().y);
        bottom = std::min(bottom, renderer->WorldBounds().Min().y);
    }
    height = std::max(top - bottom, 0.0f);
}

void VerticalPanel::OnStart() {
    for (const auto& button : buttons) {
        if (!button) continue;
        // If it was added before the start.
        button->StateChanged.Remove(this, &VerticalPanel::OnButtonStateChanged);
        button->StateChanged.Add(this, &VerticalPanel::OnButtonStateChanged);
    }
    Align();
}

void VerticalPanel::OnEnable() {
    if (std::exchange(doAlignOnEnable, false)) Align();
}

void VerticalPanel::AddButton(PanelButton& button, int index) {
    if (std::find(buttons.begin(), buttons.end(), &button) != buttons.end()) return;
    button.GetObject().SetParent(&GetObject(), engine::KeepTransform::Local);
    const int count = static_cast<int>(buttons.size());
    // With three buttons, -1 and 7 both insert at 3, the end, and -2 inserts at 0.
    buttons.emplace(buttons.begin() + (index == -1 ? count : std::clamp(index, 0, count)), button);
    button.StateChanged.Add(this, &VerticalPanel::OnButtonStateChanged);
    Align();
}

int VerticalPanel::GetActiveButtonsCount() const {
    // Tests the button's own active flag, while ShownButtons also needs active parents and an
    // enabled component. In a hidden panel this can count buttons that the layout leaves out.
    return static_cast<int>(std::ranges::count_if(
        buttons, [](const auto& button) { return button && button->GetObject().IsActive(); }));
}

std::vector<PanelButton*> VerticalPanel::ShownButtons() const {
    std::vector<PanelButton*> shown;
    for (const auto& button : buttons) {
        if (button && button->IsEnabled() && button->GetObject().IsActiveInTree())
            shown.push_back(button.Get());
    }
    return shown;
}

void VerticalPanel::Align() {
    if (!IsRunning())
        doAlignOnEnable = true;
    else if (alignBy == AlignType::Center)
        AlignByCenter();
    else
        AlignFromEdge(alignBy == AlignType::Top ? -1 : 1);
}

void VerticalPanel::AlignFromEdge(float direction) {
    float y = startYPos;
    for (PanelButton* button : ShownButtons()) {
        engine::SceneObject& object = button->GetObject();
        // Keeps x but sets z to 0; the centred layout keeps both.
        object.SetLocalPosition({object.LocalPosition().x, y, 0});
        // Steps by the height of the button just placed. From 0 downwards, with heights 40 and 20
        // and a space of 10, the buttons are at 0, -50 and -80.
        y += direction * (button->height + spaceBetweenButtons);
    }
}

void VerticalPanel::AlignByCenter() {
    const std::vector<PanelButton*> shown = ShownButtons();
    // Slots are symmetric about 0: three buttons get -1, 0 and 1, four get -1.5 to 1.5. With
    // startYPos 0, height 40 and space 10, three buttons are at 50, 0 and -50, the first on top.
    float slot = -(static_cast<float>(shown.size()) - 1) / 2;
    for (PanelButton* button : shown) {
        engine::Vector3 position = button->GetObject().LocalPosition();
        position.y = -startYPos - slot++ * (button->height + spaceBetweenButtons);
        button->GetObject().SetLocalPosition(position);
    }
}
