/*
 * Fades menus in and out and ties the BACK action to a button. ChangeMenu and ChangeMenuInstant
 * start the same CrossFade with different times, and it replaces currentMenu only at its end. Fade
 * shows or hides a single group and leaves currentMenu alone. All of this shares backButton:
 * OnFrame clicks it, SetBackButtonEventsFrom redirects it, and CrossFade disables it during the
 * transition.
 */
#include "game/ui/pages/UIController.h"

#include "engine/base/Log.h"
#include "engine/scene/World.h"
#include "game/ui/input/InputWrapper.h"

using engine::Routine;
using engine::World;

ENGINE_MEMBERS(UIController, engine::Component) {
    members.Field("currentMenu", &UIController::currentMenu);
    members.Field("backButton", &UIController::backButton);
    members.Operation("ChangeMenu", &UIController::ChangeMenu);
    members.Operation("ChangeMenuInstant", &UIController::ChangeMenuInstant);
    members.Operation("ShowSmooth", &UIController::ShowSmooth);
    members.Operation("HideSmooth", &UIController::HideSmooth);
    members.Operation("SetBackButton", &UIController::SetBackButton);
    members.Operation("SetBackButtonEventsFrom", &UIController::SetBackButtonEventsFrom);
    members.Operation("OnBackButtonClick", &UIController::OnBackButtonClick);
    members.Operation("InvokeButton", &UIController::InvokeButton);
    members.Operation("DestroyChilds", &UIController::DestroyChilds);
}

void UIController::OnFrame() {
    if (InputWrapper::GetButtonDown(KeymapActions::BACK))
        OnBackButtonClick();
    else if (engine::Devices::Get().Keys().WentDown(engine::Key::Menu))
        engine::LogInfo("OnMenuClicked");
}

void UIController::SetBackButton(ButtonHandle button) {
    backButton = button;
}

void UIController::SetBackButtonEventsFrom(ButtonHandle button) {
    // A button that forwarded its clicks to itself would call itself without end.
    if (button == backButton) return;
    backEventsSource = button;
    // Drops the button's own listeners for good. RunBackEvents reads the source's onClick at each
    // click, so listeners added to the source later run too. backButton must be set by now.
    backButton->onClick.Clear();
    backButton->onClick.Add(this, &UIController::RunBackEvents);
}

void UIController::RunBackEvents() {
    if (backEventsSource) backEventsSource->onClick();
}

void UIController::OnBackButtonClick() {
    // A disabled button ignores the key as well, so BACK does nothing during a cross-fade.
    if (backButton && backButton->IsEnabled()) backButton->onClick();
}

void UIController::ChangeMenu(Group nextMenu) {
    if (nextMenu != currentMenu) StartRoutine(CrossFade(nextMenu, MENU_TRANSITION_TIME));
}

void UIController::ChangeMenuInstant(Group nextMenu) {
    // The time is a divisor in CrossFade, so it is tiny instead of zero: a frame of 0.016 s adds
    // 1.6 to the opacity and ends the loop after one pass.
    if (nextMenu != currentMenu) StartRoutine(CrossFade(nextMenu, 0.01f));
}

Routine UIController::CrossFade(Group nextMenu, float seconds) {
    const Group previous = currentMenu;
    nextMenu->GetObject().SetActive(true);
    nextMenu->SetInteractable(false);
    if (previous) previous->SetInteractable(false);
    if (backButton) backButton->SetEnabled(false);

    for (float opacity = 0; opacity < 1; opacity += World::Current().DeltaTime() / seconds) {
        nextMenu->SetOpacity(opacity);
        if (previous) previous->SetOpacity(1 - opacity);
        co_await engine::EndOfFrame();
    }

    // The loop stops at or beyond 1 without showing that value, so the final opacity is set here.
    nextMenu->SetOpacity(1);
    if (previous) {
        previous->GetObject().SetActive(false);
        previous->SetOpacity(0);
    }
    // Runs while currentMenu is still the old menu and the new one does not yet accept input.
    OnMenuChanged(&nextMenu->GetObject(), previous ? &previous->GetObject() : nullptr);
    currentMenu = nextMenu;
    nextMenu->SetInteractable(true);
    if (backButton) backButton->SetEnabled(true);
}

Routine UIController::Fade(Group group, bool show) {
    group->SetInteractable(false);
    // Needed for hiding too, since the group must be active to be seen fading.
    group->GetObject().SetActive(true);
    for (float fraction = 0; fraction < 1; fraction += World::Current().DeltaTime() / MENU_TRANSITION_TIME) {
        group->SetOpacity(show ? fraction : 1 - fraction);
        co_await engine::EndOfFrame();
    }
    group->SetOpacity(show ? 1 : 0);
    group->GetObject().SetActive(show);
    // Also after hiding, so that the group accepts input when it is next activated.
    group->SetInteractable(true);
}
