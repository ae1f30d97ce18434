/*
 * Performs the two actions of the update window: opening the market address that the game data
 * supplies, and quitting the game.
 */
#include "game/loading/DownloadNewerVersion.h"

#include "game/app/HelpTools.h"
#include "game/model/GameData.h"

ENGINE_MEMBERS(DownloadNewerVersion, engine::Component) {
    members.Service(&DownloadNewerVersion::gameData);
    members.Operation("OnUpdateClick", &DownloadNewerVersion::OnUpdateClick);
    members.Operation("QuitGame", &DownloadNewerVersion::QuitGame);
}

void DownloadNewerVersion::OnUpdateClick() {
    HelpTools::OpenURL(gameData->MarketURL());
}
void DownloadNewerVersion::QuitGame() {
    GameData::QuitGame();
}
