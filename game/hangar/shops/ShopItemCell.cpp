/*
 * Connects a list entry's toggle to its shop and draws the marks that entries have in common. Init
 * stores the record and ScrollInit the view and handler; from then on, turning the toggle on
 * scrolls to the cell and reports it. Derived cells draw themselves in UpdateElements with the
 * help of CanDraw, DrawMarks and SetPreview.
 */
#include "game/hangar/shops/ShopItemCell.h"

#include "engine/graphics/Sprite.h"
#include "engine/interface/UIRect.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/EntityData.h"
#include "game/ui/widgets/controls/AdvancedScrollRect.h"

using namespace engine;

ENGINE_MEMBERS(ShopItemCell, engine::Component) {
    members.Field("sprImage", &ShopItemCell::sprImage);
    members.Field("sprLockedImage", &ShopItemCell::sprLockedImage);
    members.Field("disactivated", &ShopItemCell::disactivated);
    members.Field("lblLockedUntilLevel", &ShopItemCell::lblLockedUntilLevel);
    members.Field("icoVipObject", &ShopItemCell::icoVipObject);
    members.Field("ownedMark", &ShopItemCell::ownedMark);
    members.Field("saleSticker", &ShopItemCell::saleSticker);
    members.Field("lblSaleText", &ShopItemCell::lblSaleText);
    members.Service(&ShopItemCell::profile);
}

void ShopItemCell::Init(std::shared_ptr<EntityData> record, const SpriteAtlas*) {
    data = std::move(record);
}

Toggle& ShopItemCell::ItemToggle() const {
    return *Handle(GetObject().Get<Toggle>());
}

void ShopItemCell::ScrollInit(ToggleGroup* toggleGroup, AdvancedScrollRect* scrollRect,
                              SelectHandler onSelect) {
    scrollView = scrollRect;
    selected = onSelect;
    if (toggleGroup) ItemToggle().SetGroup(toggleGroup);
    // Removing first keeps a repeated call from registering twice, which would report each
    // selection twice.
    ItemToggle().onValueChanged.Remove(this, &ShopItemCell::OnToggled);
    ItemToggle().onValueChanged.Add(this, &ShopItemCell::OnToggled);
}

void ShopItemCell::OnToggled(bool on) {
    // Moving the selection turns one toggle off and another on; reacting to the second alone
    // reports it once.
    if (!on) return;
    if (scrollView) scrollView->FocusOn(UIRect::Of(*this));
    selected(*this);
}

bool ShopItemCell::CanDraw() const {
    return Data() && GetObject().IsActiveInTree();
}

// Reads the record without a check, so CanDraw must have returned true before.
void ShopItemCell::DrawMarks(bool isOwned) {
    Show(disactivated, data->LockCondition());
    if (lblLockedUntilLevel) lblLockedUntilLevel->SetText(std::to_string(data->AvailabilityLevel()));
    Show(ownedMark, isOwned);
    Show(icoVipObject, data->IsForVip());
    // An owned item shows no sale sticker even while its discount runs.
    Show(saleSticker, data->HasActiveDiscount() && !isOwned);
    if (lblSaleText && data->HasActiveDiscount()) lblSaleText->SetText(Format("{0}%", data->DiscountVal()));
}

bool ShopItemCell::SetPreview(const SpriteAtlas& atlas, std::string_view name) {
    const auto sprite = atlas.Find(name);
    // When the atlas lacks the name, the former image stays and the caller learns it from the
    // result.
    if (sprite) sprImage->SetSprite(sprite);
    return sprite != nullptr;
}

void ShopItemCell::Show(const Handle<SceneObject>& object, bool shown) {
    if (object) object->SetActive(shown);
}
