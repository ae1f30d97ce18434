/*
 * Turns the kit catalogue into a list of cards and a label with the best discount. UpdateElements
 * runs on the model's InfoModels notification and on two events, and builds the whole list anew
 * each time.
 */
#include "game/hangar/consumables/ConsumableKitsViewModel.h"

#include "game/hangar/consumables/ConsumableKitsInfoViewModel.h"
#include "game/hangar/consumables/ConsumableKitsModel.h"

ENGINE_MEMBERS(ConsumableKitsViewModel, ViewModelBase) {
    members.Source("consumableKitsModel", &ConsumableKitsViewModel::consumableKitsModel);
    members.Step("UpdateElements", &ConsumableKitsViewModel::UpdateElements)
        .OnChange({"InfoModels"})
        .OnEvent({EventId::AfterHangarInit, EventId::DiscountStateChanged});
    members.Property("ConsumableKitsInfoViewModels", &ConsumableKitsViewModel::ConsumableKitsInfoViewModels);
    members.Property("MaxDiscount", &ConsumableKitsViewModel::MaxDiscount);
}

void ConsumableKitsViewModel::UpdateElements() {
    constexpr int kSortPriority = 5;
    const int percent = consumableKitsModel->MaxConsumableKitsDiscount();
    // 0 stands for no active discount as well as for consumables switched off; either way the
    // label is empty, not "0%".
    Set(maxDiscount, percent < 1 ? "" : std::to_string(percent) + "%", "MaxDiscount");

    ViewModelList rebuilt;
    // New cards rather than updated ones, because a card's discounted price is fixed at
    // construction.
    for (const auto& [id, kit] : consumableKitsModel->InfoModels()) {
        rebuilt.push_back(
            std::make_shared<ConsumableKitsInfoViewModel>(kit, consumableKitsController, kSortPriority));
        rebuilt.back()->Initialize();
    }
    Set(cards, std::move(rebuilt), "ConsumableKitsInfoViewModels");
}
