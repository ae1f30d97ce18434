#include "game/start/HangarInstaller.h"

#include "game/battle/GameManager.h"
#include "game/battle/MapSelectorItemPool.h"
#include "game/economy/BankKitsViewModel.h"
#include "game/economy/BankServiceController.h"
#include "game/economy/BankViewModel.h"
#include "game/economy/BonusForPurchaseViewModel.h"
#include "game/economy/CurrencyBankItemViewModel.h"
#include "game/economy/DailyBonusCalendarViewModel.h"
#include "game/economy/FlashSaleViewModel.h"
#include "game/economy/PriceLocalizationAgent.h"
#include "game/economy/VIPManager.h"
#include "game/economy/VipStoreItemViewModel.h"
#include "game/economy/VipStoreViewModel.h"
#include "game/hangar/CamLookTransform.h"
#include "game/hangar/HangarCameraController.h"
#include "game/hangar/HangarController.h"
#include "game/hangar/VehicleShop.h"
#include "game/hangar/VehicleStorage.h"
#include "game/progression/Achievements.h"
#include "game/progression/QuestsViewModel.h"
#include "game/services/NotificationsManager.h"
#include "game/services/PushNotifications.h"
#include "game/social/ChatController.h"
#include "game/social/ChatManager.h"
#include "game/social/HelpCallChatAgent.h"
#include "game/social/MyNewPlatoonsHandler.h"
#include "game/ui/ScreenSizeObserver.h"
#include "game/weapons/ConsumableKitsViewModel.h"
#include "game/weapons/ConsumablesViewModel.h"

using engine::Container;

ENGINE_MEMBERS(HangarInstaller, engine::Installer) {
    members.Service(&HangarInstaller::bankServiceController);
    members.Service(&HangarInstaller::pushNotifications);
    members.Field("mapSelectorPool", &HangarInstaller::mapSelectorPool);
    members.Field("defaultUISettings", &HangarInstaller::defaultUISettings);
    members.Field("screenSizeObserveRate", &HangarInstaller::screenSizeObserveRate);
}

namespace {

void BindViewModels(Container& c) {
    c.Bind<BankViewModel>().AtStart();
    c.Bind<CurrencyBankItemViewModel::Factory>();
    c.Bind<VipStoreViewModel>().AtStart();
    c.Bind<VipStoreItemViewModel::Factory>();
    c.Bind<BankKitsViewModel>().AtStart();
    c.Bind<BonusForPurchaseViewModel>().AtStart();
    c.Bind<FlashSaleViewModel>().AtStart();
    c.Bind<ConsumablesViewModel>().AtStart();
    c.Bind<ConsumableKitsViewModel>().AtStart();
    c.Bind<QuestsViewModel>().AtStart();
    c.Bind<DailyBonusCalendarViewModel>().AtStart();
}

}  // namespace

void HangarInstaller::InstallBindings(Container& c) {
    c.InjectAtStart(*bankServiceController);
    c.InjectAtStart(*pushNotifications);
    c.Bind<VehicleStorage>().WithInterfaces<IVehicleStorage>().AtRoot().AtStart();
    c.Bind<VehicleShop>().WithInterfaces<IVehicleShop>().AtRoot().AtStart();
    c.Bind<GameManager>();
    c.Bind<UISettings>().Instance(defaultUISettings);
    c.Bind<HangarController>()
        .WithInterfaces<IHangarController>()
        .FromTemplate("HangarContextTemplates/HangarController")
        .AtStart();
    c.Bind<HangarCameraController>()
        .WithInterfaces<IHangarCamera>()
        .FromTemplate("HangarContextTemplates/HangarCamera")
        .AtStart();
    c.Bind<UIFrame>()
        .WithInterfaces<IUIFrame>()
        .From([settings = defaultUISettings](Container& scope) -> UIFrame& {
            return settings->CreateUIInstance(scope);
        })
        .AtStart();
    c.Bind<ScreenSizeObserver>().Arguments(screenSizeObserveRate).AtStart();
    c.Bind<CamLookTransform::Factory>();
    c.Bind<ChatManager>().AtStart();
    c.Bind<ChatController>().FromScene();
    c.Bind<MyNewPlatoonsHandler>();
    c.Bind<HelpCallChatAgent>();
    c.Bind<MapSelectorItemPool>().Arguments(mapSelectorPool);
    c.Bind<PriceLocalizationAgent>();
    c.Bind<VIPManager>().AtStart();
    c.Bind<Achievements>().WithInterfaces<IAchievements>().AtStart();
    c.Bind<NotificationsManager>().AtStart();
    BindViewModels(c);
}
