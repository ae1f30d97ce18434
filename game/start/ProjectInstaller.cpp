#include "game/start/ProjectInstaller.h"

#include "game/app/AssetBundleManager.h"
#include "game/app/Dispatcher.h"
#include "game/app/PlayerPrefsController.h"
#include "game/app/RoutineHelper.h"
#include "game/audio/AudioDispatcher.h"
#include "game/audio/AudioSourceInsert.h"
#include "game/audio/AudioSourceTuner.h"
#include "game/audio/BackgroundTracksPlayer.h"
#include "game/battle/BattleEntry.h"
#include "game/battle/BattleStatisticsManager.h"
#include "game/battle/HelpCallMatchMaker.h"
#include "game/battle/MapSelector.h"
#include "game/battle/MatchMaker.h"
#include "game/battle/MatchmakerSettings.h"
#include "game/battle/PlatoonMatchMaker.h"
#include "game/battle/ProlongBattleController.h"
#include "game/battle/ProlongBattleModel.h"
#include "game/battle/RandomMapSelectorItem.h"
#include "game/battle/RealtimeConnectionService.h"
#include "game/battle/RoomInfoManager.h"
#include "game/battle/ScoreCounter.h"
#include "game/economy/BankKitsController.h"
#include "game/economy/BankKitsFactory.h"
#include "game/economy/BankKitsModel.h"
#include "game/economy/BankModel.h"
#include "game/economy/BankProfileDataModel.h"
#include "game/economy/BankServiceController.h"
#include "game/economy/BonusForPurchaseController.h"
#include "game/economy/BonusForPurchaseModel.h"
#include "game/economy/DailyBonusCalendarController.h"
#include "game/economy/DailyBonusDataParser.h"
#include "game/economy/DailyBonusOptionsModel.h"
#include "game/economy/DailyBonusProfileDataModel.h"
#include "game/economy/Entity.h"
#include "game/economy/FlashSaleController.h"
#include "game/economy/FlashSaleModel.h"
#include "game/economy/FortuneWheelController.h"
#include "game/model/GameData.h"
#include "game/model/Profile.h"
#include "game/model/ServerDataSource.h"
#include "game/progression/QuestModel.h"
#include "game/progression/QuestsController.h"
#include "game/progression/QuestsOptionsModel.h"
#include "game/progression/QuestsProfileDataModel.h"
#include "game/server/BattleServer.h"
#include "game/server/Manager.h"
#include "game/services/AnalyticsDispatcher.h"
#include "game/services/AppMetricaWrapper.h"
#include "game/services/AppsFlyerDispatcher.h"
#include "game/services/CrashlyticsInit.h"
#include "game/services/GPGSWrapper.h"
#include "game/services/PushNotifications.h"
#include "game/services/ServiceSettings.h"
#include "game/services/ThirdPartyAdsManager.h"
#include "game/social/BroadcastMessenger.h"
#include "game/social/ClansManager.h"
#include "game/social/FriendsManager.h"
#include "game/social/HelpCallController.h"
#include "game/social/HelpCallMapSelector.h"
#include "game/social/HelpCallOptionsModel.h"
#include "game/social/HelpCallOptionsViewModel.h"
#include "game/social/Platoon.h"
#include "game/social/PlatoonCreationMapSelectorItem.h"
#include "game/social/PlatoonMapSelectorItem.h"
#include "game/social/PlatoonSettings.h"
#include "game/social/PlatoonsController.h"
#include "game/socialnet/AvatarsGetter.h"
#include "game/socialnet/SocialSettings.h"
#include "game/start/AdviceManager.h"
#include "game/start/SceneLauncher.h"
#include "game/tutorial/TutorialsModel.h"
#include "game/tutorial/TutorialsViewModel.h"
#include "game/ui/InputSettingsViewModel.h"
#include "game/ui/Localizer.h"
#include "game/ui/MessageBox.h"
#include "game/ui/QualityManager.h"
#include "game/ui/Settings.h"
#include "game/ui/SplashScreen.h"
#include "game/ui/UIFrame.h"
#include "game/weapons/ConsumableDataParser.h"
#include "game/weapons/ConsumableInventoryController.h"
#include "game/weapons/ConsumableInventoryModel.h"
#include "game/weapons/ConsumableInventoryPanelController.h"
#include "game/weapons/ConsumableInventoryPanelModel.h"
#include "game/weapons/ConsumableInventoryPanelViewModel.h"
#include "game/weapons/ConsumableKitsController.h"
#include "game/weapons/ConsumableKitsModel.h"
#include "game/weapons/ConsumablesController.h"
#include "game/weapons/ConsumablesModel.h"

using engine::Container;

ENGINE_MEMBERS(ProjectInstaller, engine::Installer) {
    members.Field("analytics", &ProjectInstaller::analytics);
    members.Field("installAttribution", &ProjectInstaller::installAttribution);
    members.Field("inputManager", &ProjectInstaller::inputManager);
    members.Field("splashScreen", &ProjectInstaller::splashScreen);
    members.Field("messageBox", &ProjectInstaller::messageBox);
    members.Field("leagues", &ProjectInstaller::leagues);
}

namespace {

void BindModels(Container& c) {
    c.Bind<BankModel>().WithInterfaces<IBankModel>().AtStart();
    c.Bind<BankProfileDataModel>().AtStart();
    c.Bind<QuestModel>().AtStart();
    c.Bind<QuestsOptionsModel>().AtStart();
    c.Bind<QuestsProfileDataModel>().AtStart();
    c.Bind<BonusForPurchaseModel>().AtStart();
    c.Bind<ConsumablesModel>().WithInterfaces<IConsumablesModel>().AtStart();
    c.Bind<ConsumableKitsModel>().WithInterfaces<IConsumableKitsModel>().AtStart();
    c.Bind<ConsumableInventoryModel>().AtStart();
    c.Bind<ConsumableInventoryPanelModel>().WithInterfaces<IConsumableInventoryPanelModel>().AtStart();
    c.Bind<FlashSaleModel>().AtStart();
    c.Bind<DailyBonusDataParser>().AtStart();
    c.Bind<DailyBonusProfileDataModel>().AtStart();
    c.Bind<DailyBonusOptionsModel>().AtStart();
    c.Bind<BankKitsModel>().AtStart();
    c.Bind<TutorialsModel>().WithInterfaces<ITutorialsModel>().AtStart();
    c.Bind<HelpCallOptionsModel>().AtStart();
    c.Bind<ProlongBattleModel>().AtStart();
}

void BindControllers(Container& c) {
    c.Bind<IPlayerPrefsController>().To<PlayerPrefsController>().AtStart();
    c.Bind<BankServiceController>()
        .WithInterfaces<IBankServiceController, IBankServiceHelper, IBankServiceCoordinator>()
        .AtStart();
    c.Bind<IBonusForPurchaseController>().To<BonusForPurchaseController>().AtStart();
    c.Bind<IQuestsController>().To<QuestsController>().AtStart();
    c.Bind<IConsumableDataParser>().To<ConsumableDataParser>().AtStart();
    c.Bind<IConsumablesController>().To<ConsumablesController>().AtStart();
    c.Bind<IConsumableKitsController>().To<ConsumableKitsController>().AtStart();
    c.Bind<IConsumableInventoryController>().To<ConsumableInventoryController>().AtStart();
    c.Bind<IConsumableInventoryPanelController>().To<ConsumableInventoryPanelController>().AtStart();
    c.Bind<IFlashSaleController>().To<FlashSaleController>().AtStart();
    c.Bind<IDailyBonusCalendarController>().To<DailyBonusCalendarController>().AtStart();
    c.Bind<IBankKitsController>().To<BankKitsController>().AtStart();
    c.Bind<IHelpCallController>().To<HelpCallController>().AtStart();
    c.Bind<IProlongBattleController>().To<ProlongBattleController>().AtStart();
}

void BindViewModels(Container& c) {
    c.Bind<ConsumableInventoryPanelViewModel>().AtStart();
    c.Bind<TutorialsViewModel>().AtStart();
    c.Bind<InputSettingsViewModel>().AtStart();
    c.Bind<HelpCallOptionsViewModel>().AtStart();
}

}  // namespace

void ProjectInstaller::InstallBindings(Container& c) {
    c.Bind<GameData>()
        .WithInterfaces<IServerClock>()
        .FromTemplate("ProjectContextTemplates/GameData")
        .AtStart();
    c.Bind<AppMetricaWrapper>().WithInterfaces<IAppMetricaWrapper>().FromTemplate(analytics).AtStart();
    c.Bind<GPGSWrapper>().WithInterfaces<IGPGSWrapper>().AtStart();
    c.Create(*installAttribution, &c.GetObject());
    c.Bind<CrashlyticsInit>().AtStart();
    c.Create(*inputManager, &c.GetObject());
    c.DeclareSignal<UIWindowOpenedSignal>();
    c.DeclareSignal<UIWindowClosedSignal>();
    c.Install("ProjectContextTemplates/Loggers");
    c.Bind<SceneLauncher>().WithInterfaces<ISceneLauncher>().AtStart();
    c.Bind<ServiceSettings>().FromTemplate("ProjectContextTemplates/ServiceSettings").AtStart();
    c.Bind<SocialSettings>()
        .WithInterfaces<ISocialSettings>()
        .FromTemplate("ProjectContextTemplates/SocialSettings")
        .AtStart();
    c.Bind<IProfile>().To<VQ::Profile>().FromTemplate("ProjectContextTemplates/Profile");
    c.Bind<ClansManager>().WithInterfaces<IClansManager>().AtStart();
    c.Bind<Dispatcher>().FromTemplate("ProjectContextTemplates/Dispatcher").AtStart();
    c.Bind<Localizer>().WithInterfaces<ILocalizer>().AtStart();
    c.Bind<AssetBundles::AssetBundleManager>().AtStart();
    c.Bind<PushNotifications>().FromTemplate("Common/PushNotifications").AtStart();
    c.Bind<AudioSourceInsert::Factory>();
    c.Bind<AudioSourceInsert::FactorySei>();
    c.Bind<AudioDispatcher>().FromTemplate("ProjectContextTemplates/AudioDispatcher").AtStart();
    c.Bind<AudioSourceTuner>().AtStart();
    c.Bind<BackgroundTracksPlayer>().FromTemplate("ProjectContextTemplates/BackgroundTracksPlayer").AtStart();
    c.Bind<SplashScreen>().WithInterfaces<ISplashScreen>().FromTemplate(splashScreen).AtStart();
    c.Bind<MessageBox>().WithInterfaces<IMessageBox>().FromTemplate(messageBox).AtStart();  // beside it
    c.Bind<QualityManager>().AtStart();
    c.Bind<VQ::Settings>().AtStart();
    c.Bind<FriendsManager>().AtStart();
    c.Bind<AnalyticsDispatcher>().AtStart();
    c.Bind<AppsFlyerDispatcher>().AtStart();
    c.Bind<FortuneWheelController>().AtStart();
    c.Bind<ThirdPartyAdsManager>()
        .WithInterfaces<IThirdPartyAdsManager>()
        .FromTemplate("ProjectContextTemplates/ThirdPartyAdsManager")
        .AtStart();
    c.Bind<RoutineHelper>().AtStart();
    c.Bind<Leagues>().WithInterfaces<ILeagues>();
    c.Bind<RoomInfoManager>().AtStart();
    c.Bind<Platoon::Factory>();
    c.Bind<PlatoonsController>().AtStart();
    c.Bind<PlatoonSettings>().WithInterfaces<IPlatoonSettings>();
    c.Bind<MatchmakerSettings>().WithInterfaces<IMatchmakerSettings>();
    // Each entry of the map selection owns its matchmaker.
    c.Bind<IMatchMaker>()
        .To<PlatoonMatchMaker>()
        .Transient()
        .WhenInjectedInto<PlatoonMapSelectorItem, PlatoonCreationMapSelectorItem>();
    c.Bind<IMatchMaker>().To<MatchMaker>().Transient().WhenInjectedInto<RandomMapSelectorItem, MapSelector>();
    c.Bind<IMatchMaker>().To<HelpCallMatchMaker>().Transient().WhenInjectedInto<HelpCallMapSelector>();
    c.Bind<Http::Manager>().WithInterfaces<Http::IManager>().OnNewObject("HTTP Manager").AtStart();
    c.Bind<IRealtimeConnectionService>().To<RealtimeConnectionService>().AtStart();
    c.Bind<BattleServer>();
    c.Bind<BattleEntry>().WithInterfaces<IBattleEntry>();
    c.Bind<BattleStatisticsManager>().WithInterfaces<IBattleStatistics>();
    c.Bind<ScoreCounter>().WithInterfaces<IScoreCounter>();
    c.Bind<AvatarsGetter>().AtStart();
    c.Bind<BroadcastMessenger>().AtStart();
    c.Bind<Leagues::Settings>().Instance(leagues);
    c.Bind<Entities::IEntityFactory>().To<Entities::Entity::Factory>();
    c.Bind<BankKits::IFactory>().To<BankKits::Factory>();
    c.Bind<AdviceManager>().FromTemplate("ProjectContextTemplates/Advices");
    c.Bind<IServerDataProcessor>().To<ServerDataProcessor>().Transient();
    c.Bind<IServerDataSource>().To<ServerDataSource>();
    BindModels(c);
    BindControllers(c);
    BindViewModels(c);
}
