/*
 * Places a page at its configured local position and switches it on or off, by operations or,
 * after AfterLocalizationLoad, by moving and hiding it.
 */
#include "game/ui/pages/ShowHideGUIPage.h"

ENGINE_MEMBERS(ShowHideGUIPage, engine::Component) {
    members.Field("defaultPagePosition", &ShowHideGUIPage::defaultPagePosition);
    members.Operation("MoveToDefaultPosition", &ShowHideGUIPage::MoveToDefaultPosition);
    members.Operation("MoveToDefaultPositionAndShow", &ShowHideGUIPage::MoveToDefaultPositionAndShow);
    members.Operation("Hide", &ShowHideGUIPage::Hide);
}

void ShowHideGUIPage::OnCreate() {
    subscriptions.Add(EventId::AfterLocalizationLoad, {this, &ShowHideGUIPage::OnLocalizationLoaded});
}

void ShowHideGUIPage::OnLocalizationLoaded(EventId, EventInfo*) {
    MoveToDefaultPosition();
    Hide();
}

void ShowHideGUIPage::MoveToDefaultPositionAndShow() {
    // Moved before it is activated, so that it does not appear at its old place first.
    MoveToDefaultPosition();
    GetObject().SetActive(true);
}
