#include "game/loading/DownloadNewerVersion.h"

#include "engine/system/Device.h"
#include "game/model/GameData.h"

ENGINE_MEMBERS(DownloadNewerVersion, engine::Component) {
    members.Service(&DownloadNewerVersion::gameData);
    members.Operation("OnUpdateClick", &DownloadNewerVersion::OnUpdateClick);
    members.Operation("QuitGame", &DownloadNewerVersion::QuitGame);
}

void DownloadNewerVersion::OnUpdateClick() {
    engine::OpenUrl(gameData->MarketURL());
}
void DownloadNewerVersion::QuitGame() {
    GameData::QuitGame();
}
