/*
 * Fills one offer card from a catalogue record and leads its button to a shop. Initialize has to
 * run first, since the click handler reads the record stored there. A click buys nothing: it
 * selects the item and opens the shop window.
 */
#include "game/economy/offers/OfferItem.h"

#include "engine/base/Culture.h"
#include "engine/interface/Font.h"
#include "game/hangar/shops/BodyKitShop.h"
#include "game/hangar/shops/VehicleShop.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/ui/windows/UIFrame.h"

ENGINE_MEMBERS(OfferItem, ComparableItem) {
    members.Required("spriteAtlas", &OfferItem::spriteAtlas);
    members.Required("image", &OfferItem::image);
    members.Required("priceRenderer", &OfferItem::priceRenderer);
    members.Required("oldPrice", &OfferItem::oldPrice);
    members.Required("lblInfo", &OfferItem::lblInfo);
    members.Required("shopWindow", &OfferItem::shopWindow);
    members.Operation("OnBuyButtonClick", &OfferItem::OnBuyButtonClick);
    members.Service(&OfferItem::uiFrame);
}

void OfferItem::Initialize(std::shared_ptr<EntityData> offered, int sortPriority) {
    record = std::move(offered);
    SetOrderPriority(sortPriority);
    const auto* kit = dynamic_cast<const BodykitData*>(record.get());
    lblInfo->SetText(engine::TextCulture().Upper(kit ? kit->GetBonusesText() : record->Description()));
    priceRenderer->SetPrice(record->DiscountedPrice().value_or(VQ::Price()));
    oldPrice->SetText(record->Price().value_or(VQ::Price()).LocalizedValue());
    // Sprites are named by the id with at least two digits: 7 gives "07", 12 gives "12".
    const auto sprite = spriteAtlas->Find(engine::Format("{0:00}", record->Id()));
    // A record that is no kit keeps the template's image when its sprite is missing.
    if (sprite || kit) image->SetSprite(sprite);
}

void OfferItem::OnBuyButtonClick() {
    ShopBase* shop = VehicleShop::Instance.Get();
    if (record->Type() == ShopItemType::Pattern) shop = PatternShop::Instance.Get();
    if (record->Type() == ShopItemType::Decal) shop = DecalShop::Instance.Get();
    // Without a shop instance the window still opens, just with nothing selected.
    if (shop) shop->SelectItem(record->Id());
    uiFrame->OpenWindow(shopWindow, false);
}
