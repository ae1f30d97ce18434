// The bindings of analytics, ads, avatars and promotion. The installers in game/start call these in start order.
#pragma once

#include <memory>

namespace engine {
class Container;
class Template;
}  // namespace engine

// --- For the whole run
void BindReporting(engine::Container& container, const std::shared_ptr<engine::Template>& analytics,
                   const std::shared_ptr<engine::Template>& installAttribution);
void BindServiceSettings(engine::Container& container);
void BindPushNotifications(engine::Container& container);
void BindAnalyticsDispatchers(engine::Container& container);
void BindAvatars(engine::Container& container);
void BindAds(engine::Container& container);
