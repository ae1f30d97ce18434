/*
 * Turns live vehicles into plain entries for the chat panel. A kill is built as an ordinary
 * message sent by the killer, to which the victim and the shell are added. The text itself is not
 * stored but looked up on each call.
 */
#include "game/hud/chat/BattleChatPanelItemData.h"

#include "game/model/GameData.h"
#include "game/ui/localization/Localizer.h"
#include "game/vehicle/VehicleController.h"

BattleChatPanelItemData::BattleChatPanelItemData(const VehicleController& sender,
                                                 BattleChatCommands::MessageId messageId)
    : realtimePlayerId(sender.PlayerId()),
      messageId(messageId),
      PlayerNickname(sender.data.playerName),
      Country(sender.data.hideMyFlag ? GameData::UNKNOWN_FLAG_NAME : sender.data.country) {}

std::string BattleChatPanelItemData::ChatMessage() const {
    // The enumerator's number is part of the key: a message with id 3 looks up
    // battleChatCommand_3. Renumbering MessageId therefore changes which text is found.
    return Localizer::GetText(engine::Format("battleChatCommand_{0}", static_cast<int>(messageId)));
}

BattleInfoPanelKillingItemData::BattleInfoPanelKillingItemData(const VehicleController& killer,
                                                               const VehicleController& victim,
                                                               GunShellInfo::ShellType shellType)
    : BattleChatPanelItemData(killer, BattleChatCommands::MessageId::Killing),
      victimId(victim.PlayerId()),
      VictimName(victim.data.playerName),
      shellType(shellType) {}
