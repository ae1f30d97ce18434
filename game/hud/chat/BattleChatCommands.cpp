/*
 * Runs the quick-chat panel and sends its commands. A click goes through SendChatMessage to each
 * receiver separately, and the reading side turns the event back into a checked Command. Every
 * change of state is announced, and the panel hides when another window opens.
 */
#include "game/hud/chat/BattleChatCommands.h"

#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"

ENGINE_MEMBERS(BattleChatCommands, InterfaceModuleBase) {
    members.Operation("OnCommandClick", &BattleChatCommands::OnCommandClick);
    members.Operation("Toggle", &BattleChatCommands::Toggle);
}

std::optional<BattleChatCommands::Command> BattleChatCommands::Command::From(EventInfo* info) {
    const auto [senderId, id] = info->As<ChatCommandEvent>();
    // Checked before the cast, because the number comes from another player: 0 to 5 pass, while -1
    // and 6, which is Killing, give no command.
    if (id < 0 || id >= static_cast<int>(MessageId::Killing)) return std::nullopt;
    return Command{senderId, static_cast<MessageId>(id)};
}

void BattleChatCommands::OnCreate() {
    // Set before the base's OnCreate, which may already call SetActive and so send an event whose
    // listeners ask OnScreen.
    Instance = this;
    InterfaceModuleBase::OnCreate();
    for (const EventId id : {EventId::OnStatTableChangeVisibility, EventId::MessageBoxChangeVisibility,
                             EventId::OnBattleSettingsChangeVisibility})
        subscriptions.Add(id, {this, &BattleChatCommands::OnOtherWindowChangeVisibility});
}

void BattleChatCommands::AfterStateChange() {
    Dispatcher::Send(EventId::OnBattleChatCommandsChangeVisibility, SwitchEvent{IsActive()});
}

void BattleChatCommands::OnOtherWindowChangeVisibility(EventId, EventInfo* info) {
    // The test for IsActive avoids announcing a hidden panel as hidden once more.
    if (info->As<SwitchEvent>().isOn && IsActive()) SetActive(false);
}

void BattleChatCommands::OnCommandClick(int id) {
    if (BattleController::MyVehicle()) SendChatMessage(BattleController::MyPlayerId(), id);
}

void BattleChatCommands::SendChatMessage(int realtimePlayerId, int messageId) {
    const ChatCommandEvent command{realtimePlayerId, messageId};
    for (const int receiver : BattleController::vehicles->GetMessageReceivers())
        Dispatcher::Send(EventId::BattleChatCommand, command, Dispatcher::ToSpecific, receiver);
}
