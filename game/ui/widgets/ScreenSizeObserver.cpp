/*
 * Polls the screen size with a timer that is started anew after each check, and sends an event
 * when the size differs from the shared one.
 */
#include "game/ui/widgets/ScreenSizeObserver.h"

#include "engine/interface/InterfaceLoop.h"
#include "game/app/Dispatcher.h"

void ScreenSizeObserver::Initialize() {
    timer = engine::Timer::Start(observeRate, [this] { OnTimer(); });
}

void ScreenSizeObserver::OnTimer() {
    CheckScreenSize();
    Initialize();
}

void ScreenSizeObserver::CheckScreenSize() {
    if (engine::InterfaceLoop::ScreenSize() == screenSize) return;
    // Stored before sending, so a listener that checks again finds no change.
    UpdateScreenSize();
    Dispatcher::Send(EventId::ScreenSizeChanged, EventInfo_SimpleEvent());
}

void ScreenSizeObserver::UpdateScreenSize() {
    screenSize = engine::InterfaceLoop::ScreenSize();
}
