/*
 * Prepares a flash sale's picture and countdown for its window and passes the window's actions on.
 * Two steps follow the model: the sprite is chosen when the sale changes or a hangar starts, while
 * the timer text is also renewed at each tick. Opening and closing go to the controller, and the
 * promotion itself to the bank's coordinator.
 */
#include "game/economy/offers/FlashSaleViewModel.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "game/economy/bank/Products.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/ui/widgets/Countdown.h"

ENGINE_MEMBERS(FlashSaleViewModel, ViewModelBase) {
    members.Property("FlashSaleItemSprite", &FlashSaleViewModel::FlashSaleItemSprite);
    members.Property("FlashSaleTimer", &FlashSaleViewModel::FlashSaleTimer);
    members.Operation("GoToPromo", &FlashSaleViewModel::GoToPromo);
    members.Operation("OnOpenFlashSaleWindow", &FlashSaleViewModel::OnOpenFlashSaleWindow);
    members.Operation("OnCloseFlashSaleWindow", &FlashSaleViewModel::OnCloseFlashSaleWindow);
    members.Source("model", &FlashSaleViewModel::model);
    members.Step("UpdateFlashSaleSprite", &FlashSaleViewModel::UpdateFlashSaleSprite)
        .OnAnyChange()
        .OnEvent({EventId::AfterHangarInit});
    members.Step("UpdateFlashSaleTimer", &FlashSaleViewModel::UpdateFlashSaleTimer)
        .OnAnyChange()
        .OnEvent({EventId::AfterHangarInit, EventId::TimerTick});
}

FlashSaleViewModel::FlashSaleViewModel(FlashSaleModel& model, IFlashSaleController& controller,
                                       IBankModel& bankModel, IBankServiceCoordinator& coordinator)
    : model(&model), controller(controller), bankModel(bankModel), coordinator(coordinator) {}

void FlashSaleViewModel::GoToPromo() {
    coordinator.TriggerPromoteItem(model->FlashSaleItemId());
}

void FlashSaleViewModel::UpdateFlashSaleSprite() {
    if (model->FlashSaleItemId().empty()) return;
    const auto product = bankModel.FindProduct(model->FlashSaleItemId());
    if (!product) return engine::LogError("The bank has no product {0}", model->FlashSaleItemId());
    auto packs = Bank::ActiveProducts(bankModel, product->Type);
    // The sprite depends on the pack's rank by amount among active products of its type. For
    // amounts of 500, 100 and 250, the pack of 250 gets position 1. The sort is stable, so equal
    // amounts keep their order.
    std::ranges::stable_sort(packs, {}, [](const auto& pack) { return Bank::AmountOf(*pack).Value; });
    const auto position = static_cast<int>(std::ranges::find(packs, product) - packs.begin());
    Set(sprite, {AtlasId::Bank, Bank::PackSpriteName(*product, position)}, "FlashSaleItemSprite");
}

void FlashSaleViewModel::UpdateFlashSaleTimer() {
    // Without a sale the end time is 0, which is long past, so the text is empty.
    Set(timer, SecondsUntil(model->LifeTimeEnd()) > 0 ? CountdownText(model->LifeTimeEnd()) : "",
        "FlashSaleTimer");
}
