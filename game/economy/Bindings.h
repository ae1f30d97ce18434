// The services of the economy. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- For the whole run
void BindFortuneWheel(engine::Container& container);
void BindRewardFactories(engine::Container& container);
void BindBankModels(engine::Container& container);
void BindBonusForPurchaseModel(engine::Container& container);
void BindOfferModels(engine::Container& container);
void BindBankControllers(engine::Container& container);
void BindOfferControllers(engine::Container& container);

// --- In the hangar
void BindHangarEconomy(engine::Container& container);
void BindBankViewModels(engine::Container& container);
void BindDailyBonusViewModel(engine::Container& container);
