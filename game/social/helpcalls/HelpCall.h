#pragma once

#include "engine/base/Delegate.h"
#include "game/model/records/Player.h"

/// The channels through which a call has arrived; flags.
ENGINE_ENUM(SenderArea, Country = 1, Friends = 2, All = 3)

/// A player's call to others to join his running battle.
struct HelpCall : engine::Object {
    HelpCall() = default;
    HelpCall(std::string roomName, int mapId, int vehicleGroup, int vehicleId, double expirationTime,
             int gameMode, int teamId, VQ::Models::PlayerPtr player);

    /// The same caller in the same room: a new call updates his earlier one.
    bool operator==(const HelpCall& other) const {
        return RoomName == other.RoomName && PlayerId() == other.PlayerId();
    }
    /// 1 when the other call lasts longer, else -1: the longest sorts first.
    int CompareTo(const HelpCall& other) const { return other.ExpirationTime > ExpirationTime ? 1 : -1; }
    int PlayerId() const { return Player ? Player->Id : 0; }
    /// When it was made, and whether it still lasts; by the server's clock.
    double StartTime() const;
    bool IsLive() const;
    bool ContainsSenderArea(::SenderArea area) const { return (SenderArea & static_cast<int>(area)) != 0; }
    /// Ends it. The caller keeps it alive meanwhile.
    void Dispose() { OnExpired(*this); }
    std::string ToString() const;

    int VehicleGroup = 0;
    std::string RoomName;
    int MapId = 0;
    int VehicleId = 0;
    double ExpirationTime = 0;  // in seconds since 1970; 0 or less withdraws the call
    int GameMode = 0;
    int TeamId = 0;
    int SenderArea = 0;
    VQ::Models::PlayerPtr Player;
    engine::Event<HelpCall&> OnExpired;
};
using HelpCallPtr = std::shared_ptr<HelpCall>;
