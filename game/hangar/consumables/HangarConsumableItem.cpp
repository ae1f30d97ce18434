/*
 * Shows one consumable in a list, sells it, and asks for it to be put into a battle slot or taken
 * out. Initialize ties the cell to its catalogue entry and its panel; after that, events for
 * language, profile and slots lead back to the virtual UpdateElements. The cell doesn't change
 * slots itself: it sends a request, and the toggle follows when the panel announces the result.
 * The super weapon cell adds a timer that watches for the end of the rent.
 */
#include "game/hangar/consumables/HangarConsumableItem.h"

#include "engine/base/Format.h"
#include "game/app/Events.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/hangar/HangarController.h"
#include "game/hangar/consumables/ConsumableShop.h"
#include "game/hangar/consumables/ConsumablesInventoryPanel.h"
#include "game/hangar/consumables/IConsumablesController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/records/ConsumableProfileData.h"
#include "game/ports/IConsumablesModel.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/PriceRenderer.h"

ENGINE_MEMBERS(HangarConsumableItem, FactoryItem) {
    using Item = HangarConsumableItem;
    members.Field("lblDescription", &Item::lblDescription);
    members.Field("lblEffect", &Item::lblEffect);
    members.Field("lblCount", &Item::lblCount);
    members.Field("lblLotSize", &Item::lblLotSize);
    members.Required("toBattleToggle", &Item::toBattleToggle);
    members.Required("imgBonus", &Item::imgBonus);
    members.Required("priceRenderer", &Item::priceRenderer);
    members.Required("btnBuy", &Item::btnBuy);
    members.Required("vipIcon", &Item::vipIcon);
    members.Service(&Item::profile);
    members.Service(&Item::consumablesModel);
    members.Service(&Item::consumablesController);
    members.Service(&Item::hangarController);
    members.Operation("OnBuyClick", &Item::OnBuyClick);
    members.Operation("OnItemClick", &Item::OnItemClick);
}

void HangarConsumableItem::OnCreate() {
    subscriptions.Add(EventId::OnLanguageChange, {this, &HangarConsumableItem::Refresh});
    subscriptions.Add(EventId::ProfileInfoLoadedFromServer, {this, &HangarConsumableItem::Refresh});
    subscriptions.Add(EventId::ConsumableInventoryStateChanged,
                      {this, &HangarConsumableItem::OnSlotStateChanged});
}

void HangarConsumableItem::Initialize(int consumableId, InventoryBase& inventoryPanel,
                                      const engine::SpriteAtlas& atlas) {
    consumable = consumablesModel->InfoModels().At(consumableId);
    targetInventoryPanel = inventoryPanel;
    imgBonus->SetSprite(atlas.Find(consumable->Icon()));
    UpdateElements();
}

int HangarConsumableItem::ConsumableId() const {
    // Before Initialize there is no catalogue entry, and the cell answers with the id of an empty
    // slot.
    return consumable ? consumable->Id() : InventoryBase::EMPTY_CELL_ID;
}

int HangarConsumableItem::Count() const {
    // HaveConsumable is asked first, so At is used only for an id that the stock holds.
    return profile->HaveConsumable(ConsumableId()) ? profile->ConsumableInventory().At(ConsumableId())->count
                                                   : 0;
}

bool HangarConsumableItem::IsAlive() const {
    // A count of at least 1 also means that the record exists for the next line. The end itself is
    // no longer alive: a deathTime of 100 passes at 99 and fails at 100.
    return Count() >= 1 &&
           profile->ConsumableInventory().At(ConsumableId())->deathTime > GameData::CurrentTimeStamp();
}

bool HangarConsumableItem::IsSlotted() const {
    return targetInventoryPanel && targetInventoryPanel->HasFactoryItemWithContentId(ConsumableId());
}

void HangarConsumableItem::Refresh(EventId, EventInfo*) {
    // OnCreate subscribes before Initialize has set the consumable, so an event can arrive while
    // there is nothing to show.
    if (consumable) UpdateElements();
}

void HangarConsumableItem::OnSlotStateChanged(EventId, EventInfo* info) {
    if (info->As<ConsumableSlotEvent>().consumableId == ConsumableId()) UpdateElements();
}

void HangarConsumableItem::UpdateElements() {
    if (lblCount) lblCount->SetText(std::to_string(Count()));
    if (lblEffect) lblEffect->SetText(consumable->LocalizedBonus());
    if (lblLotSize)
        lblLotSize->SetText(
            engine::Format("{0} {1}", consumable->CountToBuy(), Localizer::GetText("pieces")));
    UpdateOffer();
}

void HangarConsumableItem::UpdateOffer() {
    if (lblDescription) lblDescription->SetText(consumable->LocalizedDescription());
    priceRenderer->SetPrice(consumable->Price());
    vipIcon->SetActive(consumable->IsVip());
    btnBuy->SetInteractable(!consumable->IsHidden());
    toBattleToggle->SetOnSilently(IsSlotted());
}

void HangarConsumableItem::OnBuyClick() {
    if (consumable->IsEnabledByVipStatus()) return consumablesController->BuyConsumable(*consumable);
    Dispatcher::Send(EventId::VipConsumableClicked, ItemEvent{ConsumableId()});
    // The callback holds a copy of the id, so it doesn't depend on this cell still being there.
    hangarController->NavigateToVipShop(true, {},
                                        [id = ConsumableId()] { ConsumableShop::StartVipEventChain(id); });
}

void HangarConsumableItem::OnItemClick() {
    // The toggle shows the slots, not the click: all of them may be taken.
    toBattleToggle->SetOnSilently(IsSlotted());
    // Only a request. If the panel carries it out, its ConsumableInventoryStateChanged event
    // updates the toggle through OnSlotStateChanged.
    RequestSlotState(!IsSlotted());
}

void HangarConsumableItem::RequestSlotState(bool isSlotted) const {
    constexpr int kAnySlot = -1;
    Dispatcher::Send(EventId::ChangeConsumableInventoryState,
                     ConsumableSlotEvent{ConsumableId(), isSlotted, kAnySlot});
}

ENGINE_MEMBERS(HangarSuperWeaponItem, HangarConsumableItem) {}

void HangarSuperWeaponItem::OnCreate() {
    subscriptions.Add(EventId::TimerTick, {this, &HangarSuperWeaponItem::OnTimerTick});
    HangarConsumableItem::OnCreate();
}

void HangarSuperWeaponItem::UpdateElements() {
    UpdateOffer();
    // Recorded at each update, so that OnTimerTick has a state to compare with. A cell that starts
    // with an expired weapon records false and does nothing on later ticks.
    lastLifeState = IsAlive();
}

void HangarSuperWeaponItem::OnTimerTick(EventId, EventInfo*) {
    // Returning before the exchange keeps lastLifeState, so a tick on a hidden cell doesn't use up
    // the change.
    if (!GetObject().IsActiveInTree()) return;
    // Acts only on the step from alive to expired: true then false goes on, while false then false
    // returns at the next tick.
    const bool wasAlive = std::exchange(lastLifeState, IsAlive());
    if (lastLifeState || !wasAlive) return;
    profile->ConsumableInventory().Remove(ConsumableId());
    RequestSlotState(false);
}
