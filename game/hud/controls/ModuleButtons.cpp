/*
 * Three HUD buttons on a common module base. The command button locks itself when the player's own
 * chat command arrives and counts up to the send interval in OnFrame; the settings button toggles
 * the settings, and the statistics button passes its click to the battle controller. The last two
 * also react to the visibility of the statistics table.
 */
#include "game/hud/controls/ModuleButtons.h"

#include "engine/interface/Selectable.h"
#include "engine/scene/World.h"
#include "game/battle/BattleController.h"
#include "game/hud/BattleSettings.h"
#include "game/hud/chat/BattleChatCommands.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ui/widgets/SimpleProgressBar.h"

ENGINE_MEMBERS(ModuleButtonOpenBattleCommands, InterfaceModuleBase) {
    members.Required("delayProgressBar", &ModuleButtonOpenBattleCommands::delayProgressBar);
}

void ModuleButtonOpenBattleCommands::OnCreate() {
    // Before the tutorial is completed the method ends here, so button stays unset and the chat
    // event is not subscribed to.
    if (!profile->IsBattleTutorialCompleted()) {
        SetActive(false);
        return;
    }
    InterfaceModuleBase::OnCreate();
    button = GetObject().Get<engine::Button>();
    subscriptions.Add(EventId::BattleChatCommand,
                      {this, &ModuleButtonOpenBattleCommands::OnBattleChatCommand});
}

void ModuleButtonOpenBattleCommands::OnBattleChatCommand(EventId, EventInfo* info) {
    const auto command = BattleChatCommands::Command::From(info);
    // Other players' commands must not lock this button. The empty result is ruled out first,
    // because senderId is read through it.
    if (!command || command->senderId != BattleController::MyPlayerId()) return;
    // Another own command during the lock starts the interval again from zero.
    counter = 0;
    button->SetInteractable(false);
    SetEnabled(true);
}

void ModuleButtonOpenBattleCommands::OnFrame() {
    const auto interval = static_cast<float>(GameData::battleChatMessageSendInterval);
    counter += engine::World::Current().DeltaTime();
    // The comparison also protects the division: with an interval of 0 it is false and the bar is
    // full. With an interval of 4, a counter of 1 gives 0.25.
    delayProgressBar->SetProgress(counter < interval ? counter / interval : 1);
    if (counter < interval) return;
    button->SetInteractable(true);
    SetEnabled(false);
}

ENGINE_MEMBERS(ModuleButtonOpenBattleSettings, InterfaceModuleBase) {
    members.Operation("ToggleSettings", &ModuleButtonOpenBattleSettings::ToggleSettings);
}

void ModuleButtonOpenBattleSettings::ToggleSettings() {
    BattleSettings::SetActive(!BattleSettings::OnScreen());
}

void ModuleButtonOpenBattleSettings::OnCreate() {
    InterfaceModuleBase::OnCreate();
    subscriptions.Add(EventId::OnStatTableChangeVisibility,
                      {this, &ModuleButtonOpenBattleSettings::HideWhileWindowIsShown});
}

ENGINE_MEMBERS(ModuleButtonOpenBattleStats, InterfaceModuleBase) {
    members.Operation("OnBtnOpenStatisticsInBattle",
                      &ModuleButtonOpenBattleStats::OnBtnOpenStatisticsInBattle);
    members.Service(&ModuleButtonOpenBattleStats::battleController);
}

void ModuleButtonOpenBattleStats::OnStart() {
    InterfaceModuleBase::OnStart();
    subscriptions.Add(EventId::OnStatTableChangeVisibility,
                      {this, &ModuleButtonOpenBattleStats::HideWhileWindowIsShown});
}

void ModuleButtonOpenBattleStats::OnBtnOpenStatisticsInBattle() {
    battleController->OnBackButtonClick();
}
