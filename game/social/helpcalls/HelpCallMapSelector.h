#pragma once

#include "game/hangar/mapselection/PlayerCountMapSelector.h"
#include "game/social/helpcalls/HelpCall.h"

class IHelpCallController;
class IHelpCallOptionsModel;

/// The ordinary entry of the map window. While somebody calls for help on its map, it leads into the caller's room.
class HelpCallMapSelector : public PlayerCountMapSelector {
    ENGINE_CLASS(HelpCallMapSelector)
public:
    using PlayerCountMapSelector::Initialize;
    void Initialize(const Parameters& parameters) override;
    void UpdateRoomStatus(bool showWaitingIndicator, bool updateMatchMakingGroup) override;
    void OnClick() override;

protected:
    void OnCreate() override;

private:
    void OnNewHelpCall(const HelpCallPtr&) { FindMostSuitableHelpCall(); }
    void OnExpired(HelpCall&) { FindMostSuitableHelpCall(); }
    void OnGameModeChanged(EventId, EventInfo*) { FindMostSuitableHelpCall(); }
    void FindMostSuitableHelpCall();

    engine::Handle<engine::SceneObject> helpCallObjectsWrapper;
    HelpCallPtr currentHelpCall;
    bool isWaitingForRooms = true;
    IHelpCallController* helpCallController = nullptr;
    IHelpCallOptionsModel* helpCallOptionsModel = nullptr;
};
