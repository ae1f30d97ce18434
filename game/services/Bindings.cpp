#include "game/services/Bindings.h"

#include "engine/services/Container.h"
#include "game/services/AnalyticsDispatcher.h"
#include "game/services/AppMetricaWrapper.h"
#include "game/services/AppsFlyerDispatcher.h"
#include "game/services/CrashlyticsInit.h"
#include "game/services/GPGSWrapper.h"
#include "game/services/NotificationsManager.h"
#include "game/services/PushNotifications.h"
#include "game/services/ServiceSettings.h"
#include "game/services/ThirdPartyAdsManager.h"
#include "game/services/analytics/AnalyticsClient.h"
#include "game/services/analytics/AnalyticsWrapper.h"

using engine::Container;

void BindReporting(Container& c, const std::shared_ptr<engine::Template>& analytics,
                   const std::shared_ptr<engine::Template>& installAttribution) {
    c.Bind<AppMetricaWrapper>().WithInterfaces<IAppMetricaWrapper>().FromTemplate(analytics).AtStart();
    c.Bind<GPGSWrapper>().WithInterfaces<IGPGSWrapper>().AtStart();
    c.Create(*installAttribution, &c.GetObject());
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

void BindAds(Container& c) {
    c.Bind<ThirdPartyAdsManager>()
        .WithInterfaces<IThirdPartyAdsManager>()
        .FromTemplate("ProjectContextTemplates/ThirdPartyAdsManager")
        .AtStart();
}

void BindNotifications(Container& c) {
    c.Bind<NotificationsManager>().AtStart();
}
