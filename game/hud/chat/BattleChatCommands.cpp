#include "game/hud/chat/BattleChatCommands.h"

#include "game/battle/BattleController.h"

ENGINE_MEMBERS(BattleChatCommands, InterfaceModuleBase) {
    members.Operation("OnCommandClick", &BattleChatCommands::OnCommandClick);
    members.Operation("Toggle", &BattleChatCommands::Toggle);
}

std::optional<BattleChatCommands::Command> BattleChatCommands::Command::From(EventInfo* info) {
    const std::vector<engine::Value>& values = info->As<EventInfo_U>().objects;
    if (values.size() != 2) return std::nullopt;
    const int id = values[1].ToInt(-1);
    if (id < 0 || id >= static_cast<int>(BattleChatCommands::MessageId::Killing)) return std::nullopt;
    return Command{values[0].ToInt(), static_cast<BattleChatCommands::MessageId>(id)};
}

void BattleChatCommands::OnCreate() {
    Instance = this;
    InterfaceModuleBase::OnCreate();
    for (const EventId id : {EventId::OnStatTableChangeVisibility, EventId::MessageBoxChangeVisibility,
                             EventId::OnBattleSettingsChangeVisibility})
        subscriptions.Add(id, {this, &BattleChatCommands::OnOtherWindowChangeVisibility});
}

void BattleChatCommands::AfterStateChange() {
    Dispatcher::Send(EventId::OnBattleChatCommandsChangeVisibility, EventInfo_B(IsActive()));
}

void BattleChatCommands::OnOtherWindowChangeVisibility(EventId, EventInfo* info) {
    if (info->As<EventInfo_B>().bool1 && IsActive()) SetActive(false);
}

void BattleChatCommands::OnCommandClick(int id) {
    if (BattleController::MyVehicle()) SendChatMessage(BattleController::MyPlayerId(), id);
}

void BattleChatCommands::SendChatMessage(int realtimePlayerId, int messageId) {
    EventInfo_U command({realtimePlayerId, messageId});
    for (const int receiver : BattleController::vehicles->GetMessageReceivers())
        Dispatcher::Send(EventId::BattleChatCommand, command, Dispatcher::ToSpecific, receiver);
}
