/*
 * Joins both sides of the help call feature in one controller: it broadcasts the player's own call
 * and lists those of others. Initialize hooks it to the prolonging of a battle and to the server
 * data, and Dispose undoes that. Messages from both channels meet in Receive and go on to
 * HandleNewHelpCall, while the const queries only read the list held by the options model.
 */
#pragma once

#include "engine/services/Lifecycle.h"
#include "game/social/broadcast/BroadcastMessenger.h"
#include "game/social/helpcalls/IHelpCallController.h"

class IHelpCallOptionsModel;
class IProlongBattleController;
class ISceneLauncher;

class HelpCallController : public engine::Object,
                           public IHelpCallController,
                           public engine::Initializable,
                           public engine::Disposable {
public:
    static constexpr const char *GAME_DATA_JSONSTRING = "GameData", *HELP_MODE_JSONSTRING = "helpMode";

    HelpCallController(VQ::Broadcast::BroadcastMessenger& broadcastMessenger, IProfile& profile,
                       IServerDataSource& serverDataSource, IHelpCallOptionsModel& helpCallOptionsModel,
                       IProlongBattleController& prolongBattleController, ISceneLauncher& sceneLauncher);
    void Initialize() override;
    void Dispose() override;

    /// Calls others into the current battle.
    void SendHelpCall();
    /// Sends that call, and again after each failure for as long as it lasts.
    void SendHelpCall(const HelpCallPtr& call);
    void StopHelpCall() override;

    /// Lists, updates or ends a call that has arrived.
    void HandleNewHelpCall(HelpCallPtr helpCall, SenderArea sender);
    // Returns null when no call fits the map, the current mode, the installed vehicle's group and
    // the filter.
    HelpCallPtr FindMostSuitableHelpCall(const RoomFilter& action, const MapInfo& mapInfo) const override;
    std::vector<HelpCallPtr> GetHelpCallsBySender(
        std::initializer_list<SenderArea> receiverAreas) const override;
    // Unlike the search above it disregards the map and takes the mode from the caller.
    bool AnyHelpCallAvailableForGameMode(const RoomFilter& action,
                                         GameData::GameMode gameMode) const override;

private:
    using BroadcastMessage = VQ::Broadcast::BroadcastMessage;

    // Prolonging the battle is what triggers a call; each time a new one is built with a fresh
    // expiry.
    void OnProlongGame() { SendHelpCall(); }
    void ReadOptions(engine::Value& options);
    void ReadProfile(engine::Value& data);
    // The two handlers differ only in the channel flag they add, which later decides the chat
    // rooms of the call.
    void HelpHandlerCountry(const BroadcastMessage& message) { Receive(message, SenderArea::Country); }
    void HelpHandlerFriend(const BroadcastMessage& message) { Receive(message, SenderArea::Friends); }
    void Receive(const BroadcastMessage& message, SenderArea sender);
    HelpCallPtr FindListed(const HelpCall& call) const;
    void Unlist(HelpCall& call);
    bool Fits(const HelpCall& call, GameData::GameMode gameMode) const;

    VQ::Broadcast::BroadcastMessenger& broadcastMessenger;
    IProfile& profile;
    IServerDataSource& serverDataSource;
    IHelpCallOptionsModel& helpCallOptionsModel;
    IProlongBattleController& prolongBattleController;
    ISceneLauncher& sceneLauncher;
    // The call now being broadcast, or null. A retry compares itself with it, so replacing or
    // clearing it stops the repeats of an older call.
    HelpCallPtr myHelpCall;
};
