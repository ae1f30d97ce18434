#pragma once

#include <memory>

#include "game/consumables/IConsumableInfoModel.h"

class IProfile;

/// Reads the server's catalogue. A key that is missing or unreadable takes its default.
class IConsumableDataParser {
public:
    virtual ~IConsumableDataParser() = default;
    /// An engine::Error for a record without "effects" or "item".
    virtual std::shared_ptr<IConsumableInfoModel> LoadConsumableInfoModelFromData(
        const engine::Value& data, const IProfile& profile) const = 0;
    virtual ConsumableItemModel LoadConsumableItemModelFromData(const engine::Value& item) const = 0;
};
