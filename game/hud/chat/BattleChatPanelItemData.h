#pragma once

#include <string>

#include "game/hud/chat/BattleChatCommands.h"
#include "game/weapons/Weapon.h"

/// One quick-chat message. It copies what it needs of the sender, who may leave while it is shown.
struct BattleChatPanelItemData {
    BattleChatPanelItemData(const VehicleController& sender, BattleChatCommands::MessageId messageId);

    /// In the player's language.
    std::string ChatMessage() const;

    int realtimePlayerId;
    BattleChatCommands::MessageId messageId;
    std::string PlayerNickname;
    std::string Country;  // the name of the flag's sprite
};

/// One kill; the sender is the killer.
struct BattleInfoPanelKillingItemData : BattleChatPanelItemData {
    BattleInfoPanelKillingItemData(const VehicleController& killer, const VehicleController& victim,
                                   GunShellInfo::ShellType shellType);

    int victimId;
    std::string VictimName;
    GunShellInfo::ShellType shellType;
};
