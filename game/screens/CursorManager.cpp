/*
 * Chooses between a free and a captured cursor. Window signals, visibility events, the unlock key
 * and regained focus lead to Refresh, which works out the wanted state, and ApplyVisibility passes
 * it to the window and the signal bus. The last state is remembered, so unforced calls that change
 * nothing stop there.
 */
#include "game/screens/CursorManager.h"

#include "engine/services/Signals.h"
#include "game/app/Events.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/MouseInputAllowedSignal.h"
#include "game/vehicle/camera/CameraControlLockedSignal.h"

using InputWrapper::GetButton;
using InputWrapper::GetButtonDown;
using KeymapActions::UNLOCK_CURSOR;

ENGINE_MEMBERS(CursorManager, engine::Component) {
    members.Service(&CursorManager::uiFrame);
    members.Service(&CursorManager::signalBus);
}

void CursorManager::OnCreate() {
    signalBus->Add<UIWindowOpenedSignal>({this, &CursorManager::OnWindowOpened});
    signalBus->Add<UIWindowClosedSignal>({this, &CursorManager::OnWindowClosed});
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &CursorManager::OnMainVehicleAppeared});
    for (const EventId id : {EventId::MessageBoxChangeVisibility, EventId::OnBattleSettingsChangeVisibility})
        subscriptions.Add(id, {this, &CursorManager::OnElementVisibility});
}

void CursorManager::OnDestroy() {
    subscriptions.Clear();
    // Forced, so that the cursor is handed back free whatever state was remembered.
    ApplyVisibility(true, true);
}

void CursorManager::OnFrame() {
    // A click recaptures the cursor, also after the window system has released it.
    if (GetButtonDown(KeymapActions::SINGLE_TAP) && !GetButton(UNLOCK_CURSOR)) Refresh(true);
    if (GetButtonDown(UNLOCK_CURSOR) || InputWrapper::GetButtonUp(UNLOCK_CURSOR)) Refresh();
}

void CursorManager::OnFocus(bool focused) {
    // Losing focus frees the cursor without asking the interface. Regaining it is forced, because
    // the window's lock may be gone although the remembered state is unchanged.
    focused ? Refresh(true) : ApplyVisibility(true);
}

void CursorManager::Refresh(bool forced) {
    ApplyVisibility(NeedCursorForUI() || GetButton(UNLOCK_CURSOR), forced);
}

void CursorManager::ApplyVisibility(bool isVisible, bool forced) {
    // The new state is stored before the comparison decides whether anyone is told.
    if (std::exchange(cursorIsVisible, isVisible) == isVisible && !forced) return;
    auto& window = engine::Devices::Get().windowRequests;
    window.cursorVisible = isVisible;
    window.cursorLocked = !isVisible;
    // The two signals carry opposite values: a visible cursor locks the camera and disallows mouse
    // input.
    signalBus->Fire(CameraControlLockedSignal{isVisible});
    signalBus->Fire(MouseInputAllowedSignal{!isVisible});
}

void CursorManager::OnElementVisibility(EventId id, EventInfo* info) {
    // The event's name serves as the key, so the message box and the battle settings hold separate
    // requests.
    VisibilityByPage(info->As<SwitchEvent>().isOn, engine::NameOf(id));
}

void CursorManager::VisibilityByPage(bool isVisible, std::string_view uiElementName) {
    // Requests form a set: asking twice under one name counts once, and a single withdrawal ends
    // it.
    if (isVisible)
        uiElementsForCursor.emplace(uiElementName);
    else if (!uiElementsForCursor.erase(std::string(uiElementName)))
        return;
    Refresh();
}
