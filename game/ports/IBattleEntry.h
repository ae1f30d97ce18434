#pragma once

#include <memory>
#include <string>

class UserVehicle;

/// Battle settings that are decided before the battle scene exists.
class IBattleEntry {
public:
    virtual ~IBattleEntry() = default;
    /// Sets the vehicle for the next battle.
    virtual void SetMainVehicle(std::shared_ptr<UserVehicle> vehicle) = 0;
    /// The team assigned by the master client.
    virtual int MatchedTeam() const = 0;
    /// Only players with the same version are matched.
    virtual std::string RealtimeRoomVersion() const = 0;
};
