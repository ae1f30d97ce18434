// Reports to the event analytics service.
//
//     using namespace AnalyticsEnums;
//     AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
//                                    .SetCategory(Category::VehicleBuying)
//                                    .SetAction(Action::Bought)
//                                    .SetLabel(Subject::VehicleID, id)
//                                    .SetValue(profile.Level()));
#pragma once

#include <string_view>

#include "engine/scene/Component.h"
#include "game/model/records/SocialPlatform.h"
#include "game/services/analytics/AnalyticsParameters.h"

class IAnalyticsClient;

/// The operations are static, so any code can report; the one component only starts the client. Reports made before
/// the client is ready are dropped.
class AnalyticsWrapper : public engine::Component {
    ENGINE_CLASS(AnalyticsWrapper)
public:
    /// True where nothing may be reported: in development (the setting "development"), and in the Xiaomi edition.
    static bool StopLog();

    static void LogEvent(const AnalyticsEventParameters& event);
    static void LogTiming(const AnalyticsTimingParameters& timing);
    static void LogScreen(AnalyticsEnums::Screens screen);
    /// The service only takes the current screen.
    static void LogScreen(std::string_view current, std::string_view previous = {});

    // --- Reports for which this service has no event
    static void LogBuying(const AnalyticsBuyingParameters&) {}
    static void LogError(const AnalyticsErrorParameters&) {}
    static void LogLevelUp(int /*level*/, int /*silverAward*/, int /*goldAward*/) {}
    static void LogCurrencyEarned(const AnalyticsCurrencyParameters&) {}
    static void LogSelection(AnalyticsEnums::Screens, bool /*yes*/) {}
    static void LogSocial(SocialPlatform) {}
    static void LogSocialPost(SocialPlatform, AnalyticsEnums::SocialPostCategory) {}
    static void LogStartTutorialStep(AnalyticsEnums::Subject, std::string_view /*step*/) {}
    static void LogEndTutorialStep(AnalyticsEnums::Subject, std::string_view /*step*/) {}
    static void LogBattleLessonsSkip() {}

protected:
    void OnStart() override;

private:
    static void Send(std::string_view name, const engine::Value& parameters);

    inline static engine::Handle<AnalyticsWrapper> ready;  // set once the client is ready
    IAnalyticsClient* client = nullptr;
};
