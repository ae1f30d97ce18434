/*
 * Places a context menu at a row and turns it upward where the room below is too small. Creation
 * and disabling both end in Hide, so ShowAt has to switch the object on again.
 */
#include "game/progression/leaderboards/MenuBehaviour.h"

#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/UIRect.h"
#include "engine/scene/SceneObject.h"
#include "game/model/IProfile.h"
#include "game/social/friends/FriendsManager.h"
#include "game/ui/windows/UIFrame.h"

ENGINE_MEMBERS(MenuBehaviour, engine::Component) {
    members.Field("bgRect", &MenuBehaviour::bgRect);
    members.Operation("Hide", &MenuBehaviour::Hide);
    members.Operation("OpenWindow", &MenuBehaviour::OpenWindow);
    members.Service(&MenuBehaviour::uiFrame);
    members.Service(&MenuBehaviour::friendsManager);
    members.Service(&MenuBehaviour::profile);
}

void MenuBehaviour::Hide() {
    GetObject().SetActive(false);
}

void MenuBehaviour::OpenWindow(std::shared_ptr<engine::Template> window) {
    uiFrame->ForceOpenWindow(std::move(window));
}

void MenuBehaviour::ShowAt(const engine::UIRect& target) {
    GetObject().SetActive(true);
    engine::UIRect& rect = engine::UIRect::Of(*this);
    // The height is read below, after the entries in use have been laid out.
    rect.RebuildLayout();

    engine::Vector3 position = target.GetObject().Position();
    // A menu 300 high at y 200 opens upward; on a screen 1080 high its lower edge is then kept
    // between 0 and 780.
    const bool opensUpward = position.y < rect.ScreenRect().Size().y;
    if (opensUpward)
        position.y =
            engine::Clamp(position.y, 0, engine::InterfaceLoop::ScreenSize().y - rect.ScreenRect().height);
    // Pivot 0 puts the lower edge at the position, 1 the upper one.
    rect.SetPivot({rect.Pivot().x, opensUpward ? 0.0f : 1.0f});
    GetObject().SetPosition(position);
    if (!bgRect) return;
    const engine::Vector3 scale = bgRect->GetObject().LocalScale();
    bgRect->GetObject().SetLocalScale({scale.x, opensUpward ? -1.0f : 1.0f, scale.z});
}
