// Reports to the event analytics service.
//
//     using namespace AnalyticsEnums;
//     AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
//                                    .SetCategory(Category::VehicleBuying)
//                                    .SetAction(Action::Bought)
//                                    .SetLabel(Subject::VehicleID, id)
//                                    .SetValue(profile.Level()));
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/base/Format.h"
#include "game/services/analytics/AnalyticsEnums.h"

/// One event: three texts, each made of an enum value, a subject and an id, and a number. Setters chain.
class AnalyticsEventParameters {
public:
    using Subject = AnalyticsEnums::Subject;
    /// A number, a text or an enum value.
    using Id = std::optional<engine::FormatArg>;

    AnalyticsEventParameters& SetCategory(AnalyticsEnums::Category value, Subject subject = {}, Id id = {});
    AnalyticsEventParameters& SetCategory(Subject subject, Id id = {});
    AnalyticsEventParameters& SetAction(AnalyticsEnums::Action value, Subject subject = {}, Id id = {});
    AnalyticsEventParameters& SetAction(Subject subject, Id id = {});
    AnalyticsEventParameters& SetLabel(AnalyticsEnums::Label value, Subject subject = {}, Id id = {});
    AnalyticsEventParameters& SetLabel(Subject subject, Id id = {});
    AnalyticsEventParameters& SetValue(std::int64_t number);

    const std::string& GetCategory() const { return category; }
    std::string ToString() const;

private:
    std::string category, action, label;
    std::int64_t value = 0;
};

struct AnalyticsTimingParameters {
    AnalyticsTimingParameters& SetTimingCategory(std::string text) {
        timingCategory = std::move(text);
        return *this;
    }
    AnalyticsTimingParameters& SetTimingInterval(std::int64_t milliseconds) {
        timingInterval = milliseconds;
        return *this;
    }

    std::string timingCategory, timingName, timingLabel;
    std::int64_t timingInterval = 0;  // in milliseconds
};

/// UNBUILT: there is no service client yet, so reports are dropped.
class AnalyticsWrapper {
public:
    static void LogEvent(const AnalyticsEventParameters& event);
    static void LogTiming(const AnalyticsTimingParameters& timing);
    static void LogScreen(AnalyticsEnums::Screens screen);
};
