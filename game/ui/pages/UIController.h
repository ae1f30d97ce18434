#pragma once

#include "engine/interface/Canvas.h"
#include "engine/interface/Selectable.h"

/// Switches between the menus of one screen with cross-fades. Its operations are meant for the calls of controls.
class UIController : public engine::Component {
    ENGINE_CLASS(UIController)
public:
    using Group = engine::Handle<engine::UIGroup>;
    using ButtonHandle = engine::Handle<engine::Button>;
    static constexpr float MENU_TRANSITION_TIME = 0.3f;  // seconds

    /// After a cross-fade, with the new menu and the previous one (null when there was none).
    engine::Event<engine::SceneObject*, engine::SceneObject*> OnMenuChanged;

    void ChangeMenu(Group nextMenu);
    void ChangeMenuInstant(Group nextMenu);
    void ShowSmooth(Group group) { StartRoutine(Fade(group, true)); }
    void HideSmooth(Group group) { StartRoutine(Fade(group, false)); }

    void SetBackButton(ButtonHandle button);
    /// From now on going back runs the calls of that button instead of the back button's own.
    void SetBackButtonEventsFrom(ButtonHandle button);
    /// Nothing happens during a cross-fade.
    void OnBackButtonClick();
    void InvokeButton(ButtonHandle button) { button->onClick(); }
    void DestroyChilds(engine::Handle<engine::SceneObject> parent) { parent->DestroyChildren(); }

protected:
    void OnFrame() override;

private:
    engine::Routine CrossFade(Group nextMenu, float seconds);
    engine::Routine Fade(Group group, bool show);
    void RunBackEvents();

    Group currentMenu;
    ButtonHandle backButton, backEventsSource;
};
