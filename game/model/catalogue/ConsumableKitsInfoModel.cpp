/*
 * Builds a bundle from its catalogue record, letting the entity factory turn each listed reward
 * into an object, and prices it for the current player.
 */
#include "game/model/catalogue/ConsumableKitsInfoModel.h"

#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"

// Changes its own copy, so the catalogue's price stays unmultiplied and repeated calls don't
// compound.
VQ::Price WithPriceMultiplier(VQ::Price price, const IProfile& profile) {
    if (GameData::isPriceMultiplierEnabled) price.Value *= profile.CurrentPriceMultiplier();
    return price;
}

ConsumableKitsInfoModel::ConsumableKitsInfoModel(const JsonPrefs& data, IProfile& profile,
                                                 Entities::IEntityFactory& entityFactory)
    : EntityData(data, profile),
      iconName(data.ValueString("icon")),
      localizationKey(data.ValueString("localizationKey")) {
    SetDescription(localizationKey);
    if (!data.Contains("items")) return;
    for (const engine::Value& item : CollectionExtensions::TablesIn(data.ValueObjectList("items"), "items")) {
        // A reward for which the factory returns null is dropped, so the bundle can hold fewer
        // items than the data lists.
        if (auto entity = entityFactory.Create(item)) items.push_back(std::move(entity));
    }
}

std::optional<VQ::Price> ConsumableKitsInfoModel::Price() const {
    const auto listed = EntityData::Price();
    return listed ? WithPriceMultiplier(*listed, profile) : listed;
}
