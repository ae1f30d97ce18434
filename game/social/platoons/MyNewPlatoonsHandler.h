#pragma once

#include "game/social/IdTablePreference.h"

class PlatoonsController;
namespace VQ {
class ILogger;
}
namespace VQ::Models {
struct FriendsRoom;
}

/// Remembers, across runs, which platoons of friends the player has seen in the chat.
class MyNewPlatoonsHandler {
public:
    static constexpr const char* LAST_PLATOON_IDS_PREFS_KEY = "LastPlatoonIds";

    MyNewPlatoonsHandler(PlatoonsController& platoonsController, VQ::ILogger& logger);

    /// Whether the last check found one that he has not seen.
    bool IsNewPlatoon() const { return isNewPlatoon; }
    void CheckNewPlatoons(const VQ::Models::FriendsRoom& friendsRoom);
    /// Marks those of the last check as seen; the next check clears IsNewPlatoon.
    void SaveLastPlatoonIds();

private:
    IdTable newPlatoonIds, lastPlatoonIds;  // by friend
    bool isNewPlatoon = false;
    PlatoonsController& platoonsController;
    VQ::ILogger& logger;
};
