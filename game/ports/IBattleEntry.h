#pragma once

#include <memory>
#include <string>

class UserVehicle;

/// What is settled before a battle's scene exists.
class IBattleEntry {
public:
    virtual ~IBattleEntry() = default;
    /// With this vehicle the player spawns in the next battle.
    virtual void SetMainVehicle(std::shared_ptr<UserVehicle> vehicle) = 0;
    /// The side that the room's master gave to the player.
    virtual int MatchedTeam() const = 0;
    /// Only players with the same version meet.
    virtual std::string RealtimeRoomVersion() const = 0;
};
