/*
 * Runs the list, the selection and the server requests for the shops derived from it. A shop fills
 * its list through AddCell; a cell that is turned on comes back through OnCellSelected, which
 * stores it and calls the shop's OnItemSelected. The selection outlives closing, while the opened
 * flag decides whether toggles count. Requests are built by CreateRequest and passed to Send,
 * whose pending flag lives in the hangar controller and is therefore shared between shops.
 */
#include "game/hangar/shops/ShopBase.h"

#include "engine/base/Log.h"
#include "engine/graphics/Sprite.h"
#include "engine/interface/UIRect.h"
#include "engine/services/Container.h"
#include "game/audio/AudioDispatcher.h"
#include "game/hangar/HangarController.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/EntityData.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/server/ShowError.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/controls/AdvancedScrollRect.h"
#include "game/ui/windows/MessageBox.h"

ENGINE_MEMBERS(ShopBase, engine::Component) {
    members.Field("shopItemCellTemplate", &ShopBase::shopItemCellTemplate);
    members.Field("toggleGroup", &ShopBase::toggleGroup);
    members.Field("scrollableArea", &ShopBase::scrollableArea);
    members.Field("itemsAtlas", &ShopBase::itemsAtlas);
    members.Operation("OnOpen", &ShopBase::OnOpen);
    members.Operation("OnClose", &ShopBase::OnClose);
    members.Service(&ShopBase::profile);
    members.Service(&ShopBase::bankServiceCoordinator);
    members.Service(&ShopBase::hangarController);
    members.Service(&ShopBase::instantiator);
    members.Service(&ShopBase::http);
    members.Service(&ShopBase::messageBox);
    members.Service(&ShopBase::audioDispatcher);
}

// --- The list

void ShopBase::OnEnable() {
    // The toggle is turned on here because SelectItem changes the selection without touching it.
    // This needs opened to be set before the object is enabled.
    if (opened && SelectedShopItem) SelectedShopItem->Select();
}

void ShopBase::OnDisable() {
    // Cleared before the toggles change, so that nothing they trigger can replace the selection.
    opened = false;
    if (toggleGroup) toggleGroup->SetAllOff();
    if (SelectedShopItem) SelectedShopItem->Deselect();
    if (scrollableArea) scrollableArea->ResetPosition();
}

void ShopBase::ClearCells() {
    // SelectedShopItem isn't reset here; after refilling, SelectItem has to point it at one of the
    // new cells.
    scrollableArea->ClearContent();
    cells.Clear();
}

void ShopBase::UpdateCells() {
    for (const auto& [id, cell] : cells)
        cell->UpdateElements();
}

void ShopBase::Redraw(EventId, EventInfo*) {
    UpdateCells();
    // A closed shop still refreshes its cells but leaves the action box alone, since another shop
    // may be using it.
    if (opened) SetupActionBox();
}

ShopItemCell& ShopBase::AddCell(std::shared_ptr<EntityData> record) {
    ShopItemCell& cell = instantiator->Create(shopItemCellTemplate, &scrollableArea->Content()->GetObject());
    // The id must be read before the record is moved into the cell on the next line.
    cells.Set(record->Id(), cell);
    cell.Init(std::move(record), itemsAtlas.get());
    cell.ScrollInit(toggleGroup.Get(), scrollableArea.Get(), {this, &ShopBase::OnCellSelected});
    // Drawn last, because it depends on the record that Init stores.
    cell.UpdateElements();
    return cell;
}

ShopItemCell* ShopBase::FindCell(int id) const {
    const auto* cell = cells.Find(id);
    return cell ? cell->Get() : nullptr;
}

void ShopBase::SelectItem(int id) {
    if (ShopItemCell* cell = FindCell(id)) SelectedShopItem = cell;
}

void ShopBase::OnCellSelected(ShopItemCell& cell) {
    if (!opened) return;
    SelectedShopItem = cell;
    OnItemSelected(cell.Data()->Id());
}

std::shared_ptr<EntityData> ShopBase::SelectedRecord(std::string_view operation) const {
    const auto record = SelectedShopItem ? SelectedShopItem->Data() : nullptr;
    if (!record)
        engine::LogError("{0}.{1}: SelectedShopItem{2} == null", GetClass().name, operation,
                         SelectedShopItem ? ".Data" : "");
    return record;
}

// --- Requests

bool ShopBase::IsWaitingForSaving() const {
    return hangarController->isWaitingForSaving;
}

std::shared_ptr<Http::IRequest> ShopBase::CreateRequest(std::string_view path, int vehicleId,
                                                        const VQ::Price& shownPrice) const {
    auto request = http->CreateRequest(path);
    request->Form().Add("tankId", std::to_string(vehicleId));
    if (shownPrice) request->Form().Add("price", std::to_string(shownPrice.Value));
    return request;
}

void ShopBase::Send(std::shared_ptr<Http::IRequest> request, const ActionBoxPress& press,
                    std::function<void()> succeeded, std::function<void()> failureRead) {
    if (press.lock) press.lock();
    hangarController->isWaitingForSaving = true;
    // The hangar and the shop are held by handles, as either may be gone when the response
    // arrives.
    const auto onResponse = [hangar = hangarController, shop = engine::Handle(this), unlock = press.unlock,
                             succeeded, failureRead](Http::IResponse& response) {
        if (!hangar) return;
        // The lock is released before the shop is checked, so a shop that has disappeared can't
        // keep the others waiting.
        hangar->isWaitingForSaving = false;
        if (unlock) unlock();
        if (!shop) return;
        // The shop is known to exist at this point, which lets callers capture a plain `this` in
        // `succeeded`.
        if (!response.HaveErrors()) return succeeded();
        const auto finish = [shop, failureRead] {
            // Checked again, because the player may answer the message box long after the
            // response.
            if (shop && failureRead) failureRead();
        };
        if (Http::IsExplained(response)) return finish();
        Http::ShowError(response, *shop->http, *shop->messageBox,
                        [finish](IMessageBox::Answer) { finish(); });
    };
    // Both callbacks are the same handler, which unlocks in either case and tells failure from
    // success by HaveErrors.
    http->StartAsyncRequest(std::move(request), onResponse, onResponse);
}
