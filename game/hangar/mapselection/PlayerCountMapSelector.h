#pragma once

#include "game/hangar/mapselection/MapSelectorBase.h"

namespace Matchmaking {

/// An entry of the map selection that follows the lobby's room list.
class IMatchMakable {
public:
    virtual ~IMatchMakable() = default;
    virtual void UpdateRoomStatus(bool showWaitingIndicator, bool updateMatchMakingGroup) = 0;
};

}  // namespace Matchmaking

/// A map entry that shows how many vehicles are in the room that its matchmaker would join.
class PlayerCountMapSelector : public MapSelectorBase, public Matchmaking::IMatchMakable {
    ENGINE_CLASS(PlayerCountMapSelector)
public:
    void UpdateRoomStatus(bool showWaitingIndicator, bool updateMatchMakingGroup) override;
    void SetPlayersCount(int count, bool showWaitingIndicator);

private:
    engine::Handle<engine::Label> lblPlayersCount;
    engine::Handle<engine::SceneObject> waitingIndicator;
};

/// With the regular matchmaker.
class MapSelector : public PlayerCountMapSelector {
    ENGINE_CLASS(MapSelector)
};
