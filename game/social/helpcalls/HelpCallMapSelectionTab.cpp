/*
 * Keeps the game mode stickers of the map window in step with the help calls. The same refresh
 * runs at creation, when a call arrives or ends, and when another vehicle is installed, because
 * the vehicle decides which calls fit.
 */
#include "game/social/helpcalls/HelpCallMapSelectionTab.h"

#include "engine/interface/UIImage.h"
#include "engine/scene/SceneObject.h"

ENGINE_MEMBERS(HelpCallGameModeSticker) {
    members.Field("GameMode", &HelpCallGameModeSticker::GameMode);
    members.Field("Sprite", &HelpCallGameModeSticker::Sprite);
}

ENGINE_MEMBERS(HelpCallMapSelectionTab, engine::Component) {
    members.Field("helpCallGameModeStickers", &HelpCallMapSelectionTab::helpCallGameModeStickers);
    members.Service(&HelpCallMapSelectionTab::helpCallController);
}

void HelpCallMapSelectionTab::OnCreate() {
    helpCallController->OnNewHelpCall.Add(this, &HelpCallMapSelectionTab::OnNewHelpCall);
    subscriptions.Add(EventId::VehicleInstalled, {this, &HelpCallMapSelectionTab::Refresh});
    Refresh();
}

void HelpCallMapSelectionTab::Refresh(EventId, EventInfo*) {
    for (const HelpCallPtr& call : helpCallController->GetHelpCallsBySender({SenderArea::All})) {
        // Removing before adding leaves exactly one subscription for each call, however often the
        // refresh runs.
        call->OnExpired.Remove(this, &HelpCallMapSelectionTab::OnExpired);
        call->OnExpired.Add(this, &HelpCallMapSelectionTab::OnExpired);
    }
    // A sticker stands for a whole mode, so no room is ruled out here.
    const auto anyRoom = [](const std::string&) { return true; };
    for (const HelpCallGameModeSticker& sticker : helpCallGameModeStickers)
        sticker.Sprite->GetObject().SetActive(
            helpCallController->AnyHelpCallAvailableForGameMode(anyRoom, sticker.GameMode));
}
