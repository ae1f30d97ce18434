/*
 * Answers requests for the game service's screens: it first sends an event through the dispatcher,
 * then shows a localized message in the injected message box.
 */
#include "game/progression/Achievements.h"

#include "game/app/Dispatcher.h"
#include "game/ui/localization/ILocalizer.h"
#include "game/ui/windows/IMessageBox.h"

ENGINE_MEMBERS(Achievements, engine::Component) {
    members.Service(&Achievements::messageBox);
}

void Achievements::TellDisabled() {
    Dispatcher::Send(EventId::GameCenterDisabled);
    messageBox->Show(IMessageBox::Type::Info, ILocalizer::Instance->GetText("lblNoGameService"));
}
