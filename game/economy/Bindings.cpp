/*
 * Registers the economy's services in the container that the caller passes in. Each function adds
 * one group of bindings and keeps no state of its own, so the order of services is set by the
 * order of the calls and of the lines inside them. Factories and the price agent are bound without
 * AtStart, unlike the models, controllers and view models.
 */
#include "game/economy/Bindings.h"

#include "engine/services/Container.h"
#include "game/economy/PriceLocalizationAgent.h"
#include "game/economy/bank/BankModel.h"
#include "game/economy/bank/BankServiceController.h"
#include "game/economy/bank/BankViewModel.h"
#include "game/economy/daily/DailyBonusCalendarController.h"
#include "game/economy/daily/DailyBonusCalendarViewModel.h"
#include "game/economy/kits/BankKitsViewModel.h"
#include "game/economy/kits/Kits.h"
#include "game/economy/offers/BonusForPurchaseViewModel.h"
#include "game/economy/offers/FlashSaleViewModel.h"
#include "game/economy/rewards/Entity.h"
#include "game/economy/vip/VIPManager.h"
#include "game/economy/vip/VipStoreViewModel.h"
#include "game/economy/wheel/FortuneWheelController.h"

using engine::Container;

void BindFortuneWheel(Container& c) {
    c.Bind<FortuneWheelController>().AtStart();
}

void BindRewardFactories(Container& c) {
    // Users ask for the interface alone, so the concrete factory can be exchanged here without
    // touching them.
    c.Bind<Entities::IEntityFactory>().To<Entities::Entity::Factory>();
    c.Bind<BankKits::IFactory>().To<BankKits::Factory>();
}

void BindBankModels(Container& c) {
    // Bound under its own class and as IBankModel, so it can be asked for either way.
    c.Bind<Bank::BankModel>().WithInterfaces<IBankModel>().AtStart();
    c.Bind<Bank::BankProfileDataModel>().AtStart();
}

void BindBonusForPurchaseModel(Container& c) {
    c.Bind<BonusForPurchaseModel>().AtStart();
}

void BindOfferModels(Container& c) {
    c.Bind<FlashSaleModel>().AtStart();
    c.Bind<DailyBonusDataParser>().AtStart();
    c.Bind<DailyBonusProfileDataModel>().AtStart();
    c.Bind<DailyBonusOptionsModel>().AtStart();
    c.Bind<Bank::BankKitsModel>().AtStart();
}

void BindBankControllers(Container& c) {
    // One binding covers the class and its three interfaces; separate bindings could give their
    // users separate controllers.
    c.Bind<Bank::BankServiceController>()
        .WithInterfaces<IBankServiceController, IBankServiceHelper, IBankServiceCoordinator>()
        .AtStart();
    c.Bind<BonusForPurchaseController>().AtStart();
}

void BindOfferControllers(Container& c) {
    // These three are bound by interface only, unlike the bank's controller above, which can also
    // be asked for by its class.
    c.Bind<IFlashSaleController>().To<FlashSaleController>().AtStart();
    c.Bind<IDailyBonusCalendarController>().To<DailyBonusCalendarController>().AtStart();
    c.Bind<IBankKitsController>().To<Bank::BankKitsController>().AtStart();
}

void BindHangarEconomy(Container& c) {
    c.Bind<PriceLocalizationAgent>();
    c.Bind<VIPManager>().AtStart();
}

void BindBankViewModels(Container& c) {
    c.Bind<BankViewModel>().AtStart();
    // A factory for single items, bound next to the view models of the pages.
    c.Bind<CurrencyBankItemViewModel::Factory>();
    c.Bind<VipStoreViewModel>().AtStart();
    c.Bind<VipStoreItemViewModel::Factory>();
    c.Bind<BankKitsViewModel>().AtStart();
    c.Bind<BonusForPurchaseViewModel>().AtStart();
    c.Bind<FlashSaleViewModel>().AtStart();
}

void BindDailyBonusViewModel(Container& c) {
    c.Bind<DailyBonusCalendarViewModel>().AtStart();
}
