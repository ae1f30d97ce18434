#pragma once

#include <vector>

#include "game/model/catalogue/EntityData.h"
#include "game/ports/IEntity.h"

/// Applies the player's price multiplier to a consumable or kit, if the server has enabled that.
VQ::Price WithPriceMultiplier(VQ::Price price, const IProfile& profile);

/// A bundle of rewards that is sold as one item.
class ConsumableKitsInfoModel : public EntityData {
public:
    ConsumableKitsInfoModel(const JsonPrefs& data, IProfile& profile,
                            Entities::IEntityFactory& entityFactory);

    ShopItemType Type() const override { return ShopItemType::ConsumableKit; }
    /// For this player, without the discount.
    std::optional<VQ::Price> Price() const override;
    /// In the atlas of consumables.
    const std::string& IconName() const { return iconName; }
    const std::string& LocalizationKey() const { return localizationKey; }
    const std::vector<std::shared_ptr<Entities::IEntity>>& Items() const { return items; }

private:
    std::string iconName, localizationKey;
    std::vector<std::shared_ptr<Entities::IEntity>> items;
};
