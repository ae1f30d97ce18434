/*
 * Tells the container which class stands behind each service interface and which components to set
 * up for reporting, settings, notifications, avatars and ads. The outside clients are bound to
 * logging, null or desktop implementations, so replacing one means changing its binding here and
 * not the code that uses the interface. Components come from a template handed in by the caller,
 * from a template named by its path, or from no template at all.
 */
#include "game/services/Bindings.h"

#include "engine/services/Container.h"
#include "game/services/ServiceSettings.h"
#include "game/services/ads/ThirdPartyAdsManager.h"
#include "game/services/analytics/AnalyticsDispatcher.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/services/analytics/CrashlyticsInit.h"
#include "game/services/attribution/AppsFlyerDispatcher.h"
#include "game/services/attribution/VequorAppsFlyerImpl.h"
#include "game/services/avatars/AvatarsGetter.h"
#include "game/services/promotion/AppLauncher.h"
#include "game/services/push/PushNotifications.h"

using engine::Container;

// Both templates are chosen by the caller; the other functions here name theirs by path or use
// none.
void BindReporting(Container& c, const std::shared_ptr<engine::Template>& analytics,
                   const std::shared_ptr<engine::Template>& installAttribution) {
    c.Bind<IAppMetricaClient>().To<LoggingAppMetricaClient>();
    c.Bind<IAttributionClient>().To<NullAttributionClient>();
    c.Bind<IAppMetricaWrapper>().To<AppMetricaPort>();
    c.Bind<AppMetricaWrapper>().FromTemplate(analytics).AtStart();
    c.Bind<VequorAppsFlyerImpl>().FromTemplate(installAttribution).AtStart();
    c.Bind<CrashlyticsInit>().AtStart();
}

void BindServiceSettings(Container& c) {
    c.Bind<ServiceSettings>().FromTemplate("ProjectContextTemplates/ServiceSettings").AtStart();
}

void BindPushNotifications(Container& c) {
    c.Bind<PushNotifications>().FromTemplate("Common/PushNotifications").AtStart();
}

void BindAnalyticsDispatchers(Container& c) {
    c.Bind<IAnalyticsClient>().To<LoggingAnalyticsClient>();
    c.Bind<AnalyticsWrapper>().AtStart();
    c.Bind<AnalyticsDispatcher>().AtStart();
    c.Bind<AppsFlyerDispatcher>().AtStart();
}

void BindAvatars(Container& c) {
    c.Bind<AvatarsGetter>().AtStart();
}

void BindAds(Container& c) {
    c.Bind<IAndroidActivity>().To<DesktopActivity>();
    // Bound together with its interface, so that code can ask for IThirdPartyAdsManager without
    // knowing the class.
    c.Bind<ThirdPartyAdsManager>()
        .WithInterfaces<IThirdPartyAdsManager>()
        .FromTemplate("ProjectContextTemplates/ThirdPartyAdsManager")
        .AtStart();
}
