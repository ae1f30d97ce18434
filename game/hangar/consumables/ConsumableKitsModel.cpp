/*
 * Stores the kits, announces each replacement and works out the largest active discount.
 */
#include "game/hangar/consumables/ConsumableKitsModel.h"

#include "game/model/GameData.h"

int ConsumableKitsModel::MaxConsumableKitsDiscount() const {
    if (!GameData::isConsumableEnabled) return 0;
    int largest = 0;
    for (const auto& [id, kit] : infoModels) {
        // Ended discounts don't count: with 10 and 25 active and 40 over, the result is 25.
        if (kit->HasActiveDiscount()) largest = std::max(largest, kit->DiscountVal());
    }
    return largest;
}

void ConsumableKitsModel::InitializeParameters(InfoModelMap kits) {
    infoModels = std::move(kits);
    OnPropertyChanged("InfoModels");
}
