/*
 * Fills the container that serves the whole application, in one long sequence of bindings. Their
 * order is also the order in which the AtStart objects come to life, so moving a line can change
 * what exists when a service starts. Many groups are bound by functions of their own modules, and
 * three local helpers gather models, controllers and view models at the end.
 */
#include "game/start/ProjectInstaller.h"

#include "game/app/Dispatcher.h"
#include "game/app/RoutineHelper.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/app/preferences/PlayerPrefsController.h"
#include "game/audio/Bindings.h"
#include "game/battle/Bindings.h"
#include "game/economy/Bindings.h"
#include "game/hangar/Bindings.h"
#include "game/hangar/consumables/Bindings.h"
#include "game/hangar/tutorials/Bindings.h"
#include "game/loading/Bindings.h"
#include "game/model/GameData.h"
#include "game/model/ServerDataSource.h"
#include "game/model/profile/Profile.h"
#include "game/ports/VipState.h"
#include "game/progression/Bindings.h"
#include "game/progression/leaderboards/Leagues.h"
#include "game/server/Manager.h"
#include "game/services/Bindings.h"
#include "game/settings/Bindings.h"
#include "game/settings/Settings.h"
#include "game/social/Bindings.h"
#include "game/socialnet/Bindings.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/SplashScreen.h"
#include "game/ui/windows/UIFrame.h"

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

// Called before BindControllers and BindViewModels, so anything started at once in these groups
// precedes theirs.
void BindModels(Container& c) {
    BindBankModels(c);
    BindQuestModels(c);
    BindBonusForPurchaseModel(c);
    BindConsumableModels(c);
    BindOfferModels(c);
    BindTutorialsModel(c);
    BindHelpCallModel(c);
    BindProlongationModel(c);
}

void BindControllers(Container& c) {
    // Started after the AtStart bindings that InstallBindings makes itself, since this helper runs
    // near its end.
    c.Bind<IPlayerPrefsController>().To<PlayerPrefsController>().AtStart();
    BindBankControllers(c);
    BindQuestsController(c);
    BindConsumableControllers(c);
    BindOfferControllers(c);
    BindHelpCallController(c);
    BindProlongationController(c);
}

// These serve the whole application; the hangar's installer binds view models of its own, such as
// those for bank and quests.
void BindViewModels(Container& c) {
    BindInventoryViewModel(c);
    BindTutorialsViewModel(c);
    BindInputSettingsViewModel(c);
    BindHelpCallViewModel(c);
}

}  // namespace

void ProjectInstaller::InstallBindings(Container& c) {
    // First of the AtStart bindings, so its object exists before those of the services below are
    // created. It also answers requests for IServerClock.
    c.Bind<GameData>()
        .WithInterfaces<IServerClock>()
        .FromTemplate("ProjectContextTemplates/GameData")
        .AtStart();
    BindReporting(c, analytics, installAttribution);
    BindGameServiceEvents(c);
    // Created right here, while the bindings are still being made, and placed under the
    // container's object. The template is dereferenced, so it must be set.
    c.Create(*inputManager, &c.GetObject());
    c.DeclareSignal<UIWindowOpenedSignal>();
    c.DeclareSignal<UIWindowClosedSignal>();
    c.Install("ProjectContextTemplates/Loggers");
    c.Bind<VipState>().Instance(VipState());
    BindSceneLauncher(c);
    BindHangarPorts(c);
    BindServiceSettings(c);
    BindSocialSettings(c);
    // Bound by its interface only, unlike the classes with WithInterfaces, which can be had under
    // both types.
    c.Bind<IProfile>().To<VQ::Profile>().FromTemplate("ProjectContextTemplates/Profile");
    BindClans(c);
    c.Bind<Dispatcher>().FromTemplate("ProjectContextTemplates/Dispatcher").AtStart();
    c.Bind<Localizer>().WithInterfaces<ILocalizer>().AtStart();
    c.Bind<AssetBundles::AssetBundleManager>().AtStart();
    BindPushNotifications(c);
    BindAudio(c);
    c.Bind<SplashScreen>().WithInterfaces<ISplashScreen>().FromTemplate(splashScreen).AtStart();
    c.Bind<MessageBox>().WithInterfaces<IMessageBox>().FromTemplate(messageBox).AtStart();  // beside it
    BindSettings(c);
    BindFriends(c);
    BindAnalyticsDispatchers(c);
    BindFortuneWheel(c);
    BindAds(c);
    c.Bind<RoutineHelper>().AtStart();
    BindLeagues(c);
    BindRoomList(c);
    BindPlatoons(c);
    BindMatchmakers(c);
    c.Bind<Http::Manager>().WithInterfaces<Http::IManager>().OnNewObject("HTTP Manager").AtStart();
    BindBattleSession(c);
    BindAvatars(c);
    BindBroadcastMessenger(c);
    c.Bind<Leagues::Settings>().Instance(leagues);
    BindRewardFactories(c);
    BindAdvices(c);
    // Transient makes a new processor for each request; the data source below isn't marked so.
    c.Bind<IServerDataProcessor>().To<ServerDataProcessor>().Transient();
    c.Bind<IServerDataSource>().To<ServerDataSource>();
    BindModels(c);
    BindControllers(c);
    BindViewModels(c);
}
