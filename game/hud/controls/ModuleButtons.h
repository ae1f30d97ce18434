// The HUD buttons that open something.
#pragma once

#include "game/hud/InterfaceModuleBase.h"

class BattleController;

/// Opens the quick chat. After the player's own command it is locked for the send interval.
class ModuleButtonOpenBattleCommands : public InterfaceModuleBase {
    ENGINE_CLASS(ModuleButtonOpenBattleCommands)
protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnBattleChatCommand(EventId, EventInfo* info);

    engine::Handle<SimpleProgressBar> delayProgressBar;
    engine::Handle<engine::Button> button;
    float counter = 0;  // seconds since the last own command
};

class ModuleButtonOpenBattleSettings : public InterfaceModuleBase {
    ENGINE_CLASS(ModuleButtonOpenBattleSettings)
public:
    void ToggleSettings();

protected:
    void OnCreate() override;
};

class ModuleButtonOpenBattleStats : public InterfaceModuleBase {
    ENGINE_CLASS(ModuleButtonOpenBattleStats)
public:
    void OnBtnOpenStatisticsInBattle();

protected:
    void OnStart() override;

private:
    BattleController* battleController = nullptr;
};
