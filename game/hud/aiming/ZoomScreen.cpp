#include "game/hud/aiming/ZoomScreen.h"

#include "game/battle/BattleController.h"

ENGINE_MEMBERS(ZoomScreen, InterfaceModuleBase) {
    members.Operation("HideScreen", &ZoomScreen::HideScreen);
}

void ZoomScreen::OnCreate() {
    InterfaceModuleBase::OnCreate();
    HideScreen();
    subscriptions.Add(EventId::ZoomStateChanged, {this, &ZoomScreen::OnZoomStateChanged});
    subscriptions.Add(EventId::VehicleKilled, {this, &ZoomScreen::OnVehicleKilled});
    subscriptions.Add(EventId::BattleEnd, {this, &ZoomScreen::Hide});
}

void ZoomScreen::OnZoomStateChanged(EventId, EventInfo* info) {
    SetActive(info->As<EventInfo_B>().bool1);
}

void ZoomScreen::OnVehicleKilled(EventId, EventInfo* info) {
    if (info->As<EventInfo_III>().int1 == BattleController::MyPlayerId()) HideScreen();
}
