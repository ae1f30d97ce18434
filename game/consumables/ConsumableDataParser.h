/*
 * Implements the catalogue parser without any state: reading a consumable includes reading its
 * nested battle item through the second method.
 */
#pragma once

#include "game/consumables/IConsumableDataParser.h"

class ConsumableDataParser : public IConsumableDataParser {
public:
    std::shared_ptr<IConsumableInfoModel> LoadConsumableInfoModelFromData(
        const engine::Value& data, const IProfile& profile) const override;
    ConsumableItemModel LoadConsumableItemModelFromData(const engine::Value& item) const override;
};
