/*
 * Draws one inventory cell and reports clicks on it. The cell doesn't decide what it holds: its
 * panel sets the id, UpdateElements looks it up in the catalogue and the profile, and a click only
 * sends a request for the panel to act on. A loaded profile redraws the cell, because the counts
 * come from there.
 */
#include "game/hangar/consumables/ConsumablesInventoryItem.h"

#include "game/consumables/IConsumableInfoModel.h"
#include "game/hangar/consumables/ConsumablesInventoryPanel.h"
#include "game/model/IProfile.h"
#include "game/model/records/ConsumableProfileData.h"
#include "game/ports/IConsumablesModel.h"

ENGINE_MEMBERS(ConsumablesInventoryItem, FactoryItem) {
    members.Required("countWrapper", &ConsumablesInventoryItem::countWrapper);
    members.Required("lblCount", &ConsumablesInventoryItem::lblCount);
    members.Required("imgBonus", &ConsumablesInventoryItem::imgBonus);
    members.Required("sprEmptyCell", &ConsumablesInventoryItem::sprEmptyCell);
    members.Service(&ConsumablesInventoryItem::profile);
    members.Service(&ConsumablesInventoryItem::consumablesModel);
    members.Operation("OnItemClick", &ConsumablesInventoryItem::OnItemClick);
}

void ConsumablesInventoryItem::OnCreate() {
    subscriptions.Add(EventId::ProfileInfoLoadedFromServer,
                      {this, &ConsumablesInventoryItem::OnProfileLoaded});
}

void ConsumablesInventoryItem::Initialize(int slot, std::shared_ptr<engine::SpriteAtlas> atlas,
                                          engine::ActionList<>* clickOverride) {
    slotIndex = slot;
    consumablesAtlas = std::move(atlas);
    onClickOverrided = clickOverride;
    // Tells the cells of a panel apart: "Cell" in slot 2 becomes "Cell_2".
    GetObject().SetName(GetObject().Name() + "_" + GetUniqId());
    UpdateElements();
}

void ConsumablesInventoryItem::SetContentId(int id) {
    contentId = id;
    UpdateElements();
}

void ConsumablesInventoryItem::UpdateElements() {
    const IConsumableInfoModel* consumable = consumablesModel->GetInfo(contentId);
    const auto* owned = profile->ConsumableInventory().Find(contentId);
    // With either one missing the cell looks empty, though it keeps its id and IsEmpty() stays
    // false.
    const bool isFilled = consumable && owned;
    countWrapper->SetActive(isFilled);
    imgBonus->SetSprite(isFilled ? consumablesAtlas->Find(consumable->Icon()) : sprEmptyCell);
    // Owning 7 with a battle limit of 3 shows 3; a negative count shows 0.
    lblCount->SetText(
        isFilled ? std::to_string(std::max(0, std::min((*owned)->count, consumable->MaxInBattle()))) : "");
}

void ConsumablesInventoryItem::OnItemClick() {
    // An override takes the click even on an empty cell.
    if (onClickOverrided)
        (*onClickOverrided)();
    else if (!IsEmpty())
        Dispatcher::Send(EventId::ChangeConsumableInventoryState,
                         ConsumableSlotEvent{contentId, false, slotIndex});
}
