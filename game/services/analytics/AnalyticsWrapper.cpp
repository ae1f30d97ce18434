#include "game/services/analytics/AnalyticsWrapper.h"

#include "game/util/EnumExtensions.h"

using namespace AnalyticsEnums;
using EnumExtensions::ToFriendlyString;

namespace {

std::string SubjectText(Subject subject, const AnalyticsEventParameters::Id& id) {
    std::string text = subject == Subject::None ? "" : ToFriendlyString(subject);
    if (id) text += engine::FormatInvariant(" {0}", {*id});
    return text;
}

/// The blank after the value stays even when nothing follows: the service's stored reports have it.
template <class E>
std::string SlotText(E value, Subject subject, const AnalyticsEventParameters::Id& id) {
    return ToFriendlyString(value) + " " + SubjectText(subject, id);
}

}  // namespace

AnalyticsEventParameters& AnalyticsEventParameters::SetCategory(Category value, Subject subject, Id id) {
    category = SlotText(value, subject, id);
    return *this;
}
AnalyticsEventParameters& AnalyticsEventParameters::SetCategory(Subject subject, Id id) {
    category = SubjectText(subject, id);
    return *this;
}
AnalyticsEventParameters& AnalyticsEventParameters::SetAction(Action value, Subject subject, Id id) {
    action = SlotText(value, subject, id);
    return *this;
}
AnalyticsEventParameters& AnalyticsEventParameters::SetAction(Subject subject, Id id) {
    action = SubjectText(subject, id);
    return *this;
}
AnalyticsEventParameters& AnalyticsEventParameters::SetLabel(Label value, Subject subject, Id id) {
    label = SlotText(value, subject, id);
    return *this;
}
AnalyticsEventParameters& AnalyticsEventParameters::SetLabel(Subject subject, Id id) {
    label = SubjectText(subject, id);
    return *this;
}
AnalyticsEventParameters& AnalyticsEventParameters::SetValue(std::int64_t number) {
    value = number;
    return *this;
}

std::string AnalyticsEventParameters::ToString() const {
    return engine::Format(R"(eventCategory="{0}"; eventAction="{1}"; eventLabel="{2}"; eventValue="{3}")",
                          category, action, label, value);
}

void AnalyticsWrapper::LogEvent(const AnalyticsEventParameters&) {}
void AnalyticsWrapper::LogTiming(const AnalyticsTimingParameters&) {}
void AnalyticsWrapper::LogScreen(Screens) {}
