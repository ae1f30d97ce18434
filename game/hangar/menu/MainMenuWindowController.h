#pragma once

#include "game/ui/windows/GenericWindowController.h"

class HangarController;

class MainMenuWindowController : public GenericWindowController {
    ENGINE_CLASS(MainMenuWindowController)
public:
    /// The battle button: a beginner goes straight into a battle, the others choose a map first.
    void OnGoToBattleClick();

private:
    HangarController* hangarController = nullptr;
};
