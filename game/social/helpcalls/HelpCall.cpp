/*
 * Ties a help call's times to the server-corrected clock and renders the call as text for logs.
 * The expiry is the one time stored; the start is computed from it.
 */
#include "game/social/helpcalls/HelpCall.h"

#include "engine/base/Format.h"
#include "game/model/GameData.h"

HelpCall::HelpCall(std::string roomName, int mapId, int vehicleGroup, int vehicleId, double expirationTime,
                   int gameMode, int teamId, VQ::Models::PlayerPtr player)
    : VehicleGroup(vehicleGroup),
      RoomName(std::move(roomName)),
      MapId(mapId),
      VehicleId(vehicleId),
      ExpirationTime(expirationTime),
      GameMode(gameMode),
      TeamId(teamId),
      Player(std::move(player)) {}

double HelpCall::StartTime() const {
    // With an addition of 60 seconds, for instance, a call that expires at 1060 started at 1000.
    return ExpirationTime - GameData::ProlongTimeAddition;
}

bool HelpCall::IsLive() const {
    // The comparison is strict, so a call is over at the very second of its expiry.
    return ExpirationTime > GameData::CorrectedCurrentTimeStamp();
}

std::string HelpCall::ToString() const {
    return engine::Format("VehicleGroup={0}, RoomName={1}, MapId={2}, VehicleId={3}", VehicleGroup, RoomName,
                          MapId, VehicleId) +
           engine::Format("ExpirationTime={0}, PlayerId={1}, Player Nickname={2}", ExpirationTime, PlayerId(),
                          Player ? Player->NickName : "");
}
