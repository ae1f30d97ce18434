#pragma once

#include <optional>

#include "game/hud/InterfaceModuleBase.h"

/// The panel of quick-chat commands. They go to the human team mates, or in a deathmatch to all players.
class BattleChatCommands : public InterfaceModuleBase {
    ENGINE_CLASS(BattleChatCommands)
public:
    /// The numbers cross the network. Killing is no command: it marks a line of the kill feed.
    ENGINE_NESTED_ENUM(MessageId, Attack = 0, Affirmative = 1, HelpMe = 2, NotInterfere = 3, Negative = 4,
                       Thanks = 5, Killing = 6)

    /// The payload of EventId::BattleChatCommand.
    struct Command {
        /// None for an id that no player can send.
        static std::optional<Command> From(EventInfo* info);
        int senderId;
        MessageId messageId;
    };

    inline static engine::Handle<BattleChatCommands> Instance;
    static bool OnScreen() { return Instance && Instance->IsActive(); }
    static void SendChatMessage(int realtimePlayerId, int messageId);

    void OnCommandClick(int id);
    void Toggle() { SetActive(!IsActive()); }

protected:
    void OnCreate() override;
    void AfterStateChange() override;

private:
    void OnOtherWindowChangeVisibility(EventId, EventInfo* info);
};
