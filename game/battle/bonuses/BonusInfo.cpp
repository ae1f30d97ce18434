#include "game/battle/bonuses/BonusInfo.h"

#include "game/util/RealtimeBytes.h"

using namespace RealtimeBytes;

// Peers have the time alone in the other byte order, and leave the point out when there is none.
std::vector<std::byte> BonusInfo::Serialize(const BonusInfo& record) {
    std::vector<std::byte> bytes;
    Put(bytes, record.amount);
    Put(bytes, record.appearanceTime, std::endian::little);
    Put(bytes, record.ownerId);
    if (record.pointIndex > 0) Put(bytes, record.pointIndex);
    return bytes;
}
std::shared_ptr<BonusInfo> BonusInfo::Deserialize(std::span<const std::byte> bytes) {
    auto record = std::make_shared<BonusInfo>();
    std::size_t index = 0;
    record->amount = Take<int>(bytes, index);
    record->appearanceTime = Take<double>(bytes, index, std::endian::little);
    record->ownerId = Take<int>(bytes, index);
    if (index < bytes.size()) record->pointIndex = Take<int>(bytes, index);
    CheckEnd(bytes, index);
    return record;
}
