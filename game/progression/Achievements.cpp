#include "game/progression/Achievements.h"

#include "game/app/Dispatcher.h"
#include "game/ui/ILocalizer.h"
#include "game/ui/IMessageBox.h"

ENGINE_MEMBERS(Achievements, engine::Component) {
    members.Service(&Achievements::messageBox);
}

void Achievements::TellDisabled() {
    Dispatcher::Send(EventId::GameCenterDisabled);
    messageBox->Show(IMessageBox::Type::Info, ILocalizer::Instance->GetText("lblNoGameService"));
}
