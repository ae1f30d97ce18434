#pragma once

#include "engine/scene/Component.h"

class FriendsManager;
class IProfile;
class UIFrame;
namespace engine {
class Template;
class UIRect;
}  // namespace engine

/// Base of the context menus of leaderboard and chat rows. A menu starts hidden.
class MenuBehaviour : public engine::Component {
    ENGINE_CLASS(MenuBehaviour)
public:
    void Hide();
    /// For entries that lead to a window.
    void OpenWindow(std::shared_ptr<engine::Template> window);

protected:
    void OnCreate() override { Hide(); }
    void OnDisable() override { Hide(); }  // else it would come back with its window
    /// Shows the menu below the row's pivot, or above it where it would leave the screen. Switch the entries on and off first.
    void ShowAt(const engine::UIRect& target);

    FriendsManager* friendsManager = nullptr;
    IProfile* profile = nullptr;

private:
    engine::Handle<engine::UIRect> bgRect;  // mirrored when the menu opens upward
    UIFrame* uiFrame = nullptr;
};
