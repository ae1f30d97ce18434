#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <vector>

namespace Disconnect {

/// The place that a room keeps for a player who dropped out.
struct PlayerDisconnectInfo {
    static std::vector<std::byte> Serialize(const PlayerDisconnectInfo& record);
    /// An engine::Error for damaged bytes.
    static std::shared_ptr<PlayerDisconnectInfo> Deserialize(std::span<const std::byte> bytes);

    int InnerId = 0;          // of his profile at the game server
    float ReconnectTill = 0;  // on the room service's clock, in seconds
    int TeamId = 0;
};

}  // namespace Disconnect
