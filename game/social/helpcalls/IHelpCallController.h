#pragma once

#include <functional>
#include <vector>

#include "game/model/GameData.h"
#include "game/social/helpcalls/HelpCall.h"

/// Calls countrymen and friends into a battle that the player has prolonged, and keeps the calls of others.
class IHelpCallController {
public:
    /// Whether the player could join the room of that name.
    using RoomFilter = std::function<bool(const std::string& roomName)>;

    virtual ~IHelpCallController() = default;

    /// Withdraws the player's own call, if he has one.
    virtual void StopHelpCall() = 0;

    /// A call was received or updated; a withdrawal only raises the call's own OnExpired.
    engine::Event<const HelpCallPtr&> OnNewHelpCall;
    /// The player has clicked a call in the chat: the hangar opens the map window.
    engine::Event<> OnMessageClick;
    /// What the chat runs on such a click; empty while help calls are off.
    std::function<void()> MessageClick;

    /// The call to offer on a map for the installed vehicle and the current game mode, or null. A call from the room that
    /// the player has just left comes last.
    virtual HelpCallPtr FindMostSuitableHelpCall(const RoomFilter& action, const MapInfo& mapInfo) const = 0;
    /// The live calls that came through any of these.
    virtual std::vector<HelpCallPtr> GetHelpCallsBySender(
        std::initializer_list<SenderArea> receiverAreas) const = 0;
    virtual bool AnyHelpCallAvailableForGameMode(const RoomFilter& action,
                                                 GameData::GameMode gameMode) const = 0;
};
