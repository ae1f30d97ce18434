/*
 * Rents out and installs patterns and decals for the installed vehicle. PatternShop and DecalShop
 * share all the logic and differ in the kind record they pass on. FillPanel builds the cells, a
 * selection sets up the action box and announces a kit, and a press in that box comes back as an
 * event that can end in Request. Which kit is installed or owned is read from the profile each
 * time, not stored here. The opened flag decides whether this shop may use the action box.
 */
#include "game/hangar/shops/BodyKitShop.h"

#include "engine/base/Log.h"
#include "game/app/Events.h"
#include "game/audio/AudioDispatcher.h"
#include "game/hangar/HangarController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/services/analytics/AnalyticsWrapper.h"

using namespace engine;
using AnalyticsEnums::Category;
using AnalyticsEnums::Subject;

ENGINE_MEMBERS(BodykitShopItemCell, ShopItemCell) {}
ENGINE_MEMBERS(BodyKitShop, ShopBase) {}
ENGINE_MEMBERS(PatternShop, BodyKitShop) {}
ENGINE_MEMBERS(DecalShop, BodyKitShop) {}

// The values go by position: item type, rent path, install path, form field, the events for
// filled, selected and rented, then the category and subject for analytics.
PatternShop::PatternShop()
    : BodyKitShop({ShopItemType::Pattern, "/shop/buyCamouflage", "/shop/installCamouflage", "camouflageId",
                   EventId::PatternShopFilled, EventId::PatternSelected, EventId::CamouflageBought,
                   Category::CamouflageBuying, Subject::CamouflageID}) {}
void PatternShop::OnCreate() {
    // Set before the base call, which already fills the panel and sends the filled event.
    Instance = this;
    BodyKitShop::OnCreate();
}

DecalShop::DecalShop()
    : BodyKitShop({ShopItemType::Decal, "/shop/buyDecal", "/shop/installDecal", "decalId",
                   EventId::DecalShopFilled, EventId::DecalSelected, EventId::StickerBought,
                   Category::StickerBuying, Subject::StickerID}) {}
void DecalShop::OnCreate() {
    Instance = this;
    BodyKitShop::OnCreate();
}

// --- BodykitShopItemCell

void BodykitShopItemCell::Init(std::shared_ptr<EntityData> record, const SpriteAtlas* atlas) {
    // Null for a record of another type; the base still gets its Init, but the name and the
    // preview are skipped.
    const auto kit = std::dynamic_pointer_cast<BodykitData>(record);
    ShopItemCell::Init(kit, atlas);
    if (!kit || !atlas) return;
    GetObject().SetName(Format("btnBodykit_{0}", kit->Id()));
    if (!SetPreview(*atlas, kit->IdString())) LogError("Preview sprite {0} not found!", kit->IdString());
}

void BodykitShopItemCell::UpdateElements() {
    if (!CanDraw()) return;
    if (sprLockedImage) sprLockedImage->GetObject().SetActive(Data()->LockCondition());
    // The unchecked cast relies on Init, which hands on nothing but BodykitData.
    DrawMarks(static_cast<const BodykitData&>(*Data()).Rental() != nullptr);
}

// --- BodyKitShop

void BodyKitShop::OnCreate() {
    FillPanel();
    subscriptions.Add(EventId::ActionBoxButtonClicked, {this, &BodyKitShop::OnActionBoxButtonClicked});
    for (const EventId id : {EventId::VehicleInstalled, EventId::VehiclesUpgradesReceived})
        subscriptions.Add(id, {this, &BodyKitShop::OnInstalledKitChanged});
    subscriptions.Add(EventId::ProfileInfoLoadedFromServer, {this, &BodyKitShop::Redraw});
    subscriptions.Add(EventId::TimerTick, {this, &BodyKitShop::Redraw});
    subscriptions.Add(EventId::PatternExpired, {this, &BodyKitShop::OnKitExpired});
    subscriptions.Add(EventId::DecalExpired, {this, &BodyKitShop::OnKitExpired});
}

void BodyKitShop::FillPanel() {
    ClearCells();
    firstListedId = 0;
    for (const auto& record : GameData::GetShopItems(kind.type)) {
        if (record->IsHidden()) continue;
        AddCell(record);
        // The first visible kit is the fallback for the selection. 0 means that none is listed,
        // just as InstalledBodykitId uses it for none installed.
        if (firstListedId == 0) firstListedId = record->Id();
        const auto& gains = static_cast<const BodykitData&>(*record).parameters;
        // Keeps the largest gain per parameter over the visible kits: gains of 5, 12 and 8 raise
        // an entry of 0 to 12. Filling again does not reset it.
        for (const auto parameter : VehicleInfo::kAllParameters)
            MaxParameters[parameter] = std::max(MaxParameters[parameter], gains[parameter]);
    }
    ResetSelection();
    Dispatcher::Send(kind.filled);
}

int BodyKitShop::InstalledBodykitId() const {
    const auto upgrades = profile->InstalledVehicleUpgrades();
    if (!upgrades) return 0;
    return kind.type == ShopItemType::Pattern ? upgrades->CamouflageId() : upgrades->DecalId();
}

bool BodyKitShop::IsOwned(int id) const {
    const auto upgrades = profile->InstalledVehicleUpgrades();
    return upgrades && upgrades->GetPurchasedBodykit(kind.type, id);
}

void BodyKitShop::ResetSelection() {
    // The installed kit may have no cell, because it is hidden or there is none; the first listed
    // one is selected then.
    SelectItem(FindCell(InstalledBodykitId()) ? InstalledBodykitId() : firstListedId);
}

void BodyKitShop::OnInstalledKitChanged(EventId id, EventInfo*) {
    // Newly received upgrades leave the player's selection alone while the shop is open, but
    // another vehicle resets it in either case.
    if (id == EventId::VehicleInstalled || !opened) ResetSelection();
}

void BodyKitShop::OnKitExpired(EventId, EventInfo*) {
    UpdateCells();
    SetupActionBox();
}

void BodyKitShop::OnOpen() {
    opened = true;
    // Announces the installed kit, not the selected one. With none installed the event carries 0,
    // even though the first cell is selected.
    if (SelectedRecord("OnOpen")) OnItemSelected(InstalledBodykitId());
}

void BodyKitShop::OnClose() {
    // Cleared first, so that the calls below leave the action box alone. The last one announces
    // the installed kit again, which takes back one that was only tried on.
    opened = false;
    ResetSelection();
    OnItemSelected(InstalledBodykitId());
}

void BodyKitShop::OnItemSelected(int id) {
    SetupActionBox();
    Dispatcher::Send(kind.selected, ItemEvent{id});
}

void BodyKitShop::SetupActionBox() {
    // The pattern and decal shops share one action box, so a closed shop must not write to it.
    if (!opened || !ActionBoxModule::Instance) return;
    if (const auto kit = SelectedRecord("SetupActionBox"))
        ActionBoxModule::Instance->Setup(ActionFor(*kit), kit);
}

// The order of the tests is their priority. A locked kit is Inaccessible even if it is installed,
// and the installed one must be found before the test for ownership, or it would show as Rented.
ActionBoxType BodyKitShop::ActionFor(const EntityData& kit) const {
    if (kit.IsComingSoon()) return ActionBoxType::ComingSoon;
    if (kit.LockCondition()) return ActionBoxType::Inaccessible;
    if (kit.Id() == InstalledBodykitId()) return ActionBoxType::Renting;
    if (IsOwned(kit.Id())) return ActionBoxType::Rented;
    return kit.HasActiveDiscount() ? ActionBoxType::RentSale : ActionBoxType::Rent;
}

void BodyKitShop::OnActionBoxButtonClicked(EventId, EventInfo* info) {
    const auto press = ActionBoxPress::From(info);
    // Each shop hears each press, so one whose object is inactive has to ignore it. Presses during
    // a save or without a selection are dropped too.
    if (!press || IsWaitingForSaving() || !GetObject().IsActiveInTree() || !SelectedShopItem) return;
    const auto kit = SelectedShopItem->Data();
    if (press->type == ActionBoxType::Rent || press->type == ActionBoxType::RentSale) {
        // An unmet VIP condition leads to the VIP shop before any money is checked.
        if (!kit->VipCondition()) return hangarController->NavigateToVipShop(true);
        bankServiceCoordinator->TriggerMoneyAvailabilityActions(
            press->price, [&] { Request(kind.RentPath, kit->Id(), *press); });
    } else if (press->type == ActionBoxType::Rented && kit->Id() != InstalledBodykitId() &&
               IsOwned(kit->Id())) {
        Request(kind.InstallPath, kit->Id(), *press);
    }
}

void BodyKitShop::Request(std::string_view path, int id, const ActionBoxPress& press) {
    // Compares the text of the paths, so the two paths of a kind must differ.
    const bool isRent = path == kind.RentPath;
    // Installing a rented kit is free, so its request carries a default price whatever the button
    // showed.
    const auto request = CreateRequest(path, profile->InstalledVehicle(), isRent ? press.price : VQ::Price());
    request->Form().Add(kind.BodykitFieldName, std::to_string(id));
    // Runs at the response, after Request has returned, and therefore copies id and isRent.
    const auto succeeded = [this, id, isRent] {
        if (opened)
            SetupActionBox();
        else
            OnClose();  // closing restored the previous kit; this shows the new one
        audioDispatcher->PlayClip(kind.type == ShopItemType::Pattern ? UIHangarSoundEnum::InstallPattern
                                                                     : UIHangarSoundEnum::InstallDecal);
        if (isRent) OnRentSuccess(id);
    };
    Send(request, press, succeeded);
}

void BodyKitShop::OnRentSuccess(int id) {
    // The cells are redrawn before listeners hear of the rental. Installing a kit does not come
    // through here.
    UpdateCells();
    Dispatcher::Send(kind.rented, ItemEvent{id});
}

void BodyKitShop::OnRentNotEnoughMoney(const BodykitData& kit) const {
    auto event = AnalyticsEventParameters()
                     .SetCategory(kind.category)
                     .SetAction(AnalyticsEnums::Action::NotEnoughMoney, kind.subject, kit.Id());
    // One refusal makes two log entries, the first labelled with the vehicle, the second with the
    // player's level.
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::VehicleID, profile->InstalledVehicle()));
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::PlayerLevel, profile->Level()));
}
