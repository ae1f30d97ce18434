#pragma once

#include "engine/scene/Component.h"

class GameData;

/// The window that asks for a newer version of the game.
class DownloadNewerVersion : public engine::Component {
    ENGINE_CLASS(DownloadNewerVersion)
public:
    void OnUpdateClick();
    void QuitGame();

private:
    GameData* gameData = nullptr;
};
