/*
 * Sets the panel's activity from MessageBox::IsShown, on start and again at every
 * MessageBoxChangeVisibility event.
 */
#include "game/ui/pages/RightPanel.h"

#include "engine/scene/SceneObject.h"
#include "game/ui/windows/MessageBox.h"

ENGINE_MEMBERS(RightPanel, engine::Component) {}

void RightPanel::OnCreate() {
    subscriptions.Add(EventId::MessageBoxChangeVisibility, {this, &RightPanel::OnMessageBoxChangeVisibility});
}

void RightPanel::UpdateVisibility() {
    GetObject().SetActive(!MessageBox::IsShown());
}
