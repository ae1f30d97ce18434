#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <vector>

/// One pick-up on the battlefield, as the room's master announces it.
struct BonusInfo {
    static std::vector<std::byte> Serialize(const BonusInfo& record);
    /// An engine::Error for damaged bytes.
    static std::shared_ptr<BonusInfo> Deserialize(std::span<const std::byte> bytes);

    int amount = 0;             // of silver, gold, experience or missiles
    double appearanceTime = 0;  // on the room service's clock, in seconds
    int pointIndex = 0;         // which of the map's points it occupies; 0 for none
    int ownerId = 0;            // whose destroyed vehicle left it; 0 for one of the map
};
