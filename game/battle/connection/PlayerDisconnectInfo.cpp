/*
 * Turns the record of a dropped-out player into bytes and back. No field names are passed along,
 * so both methods must treat the same fields, with the same types, in the same order.
 */
#include "game/battle/connection/PlayerDisconnectInfo.h"

#include "game/util/RealtimeBytes.h"

using namespace RealtimeBytes;

namespace Disconnect {

std::vector<std::byte> PlayerDisconnectInfo::Serialize(const PlayerDisconnectInfo& record) {
    std::vector<std::byte> bytes;
    Put(bytes, record.InnerId);
    Put(bytes, record.ReconnectTill);
    Put(bytes, record.TeamId);
    return bytes;
}
std::shared_ptr<PlayerDisconnectInfo> PlayerDisconnectInfo::Deserialize(std::span<const std::byte> bytes) {
    auto record = std::make_shared<PlayerDisconnectInfo>();
    std::size_t index = 0;
    record->InnerId = Take<int>(bytes, index);
    record->ReconnectTill = Take<float>(bytes, index);
    record->TeamId = Take<int>(bytes, index);
    // By now the index has moved past all three fields.
    CheckEnd(bytes, index);
    return record;
}

}  // namespace Disconnect
