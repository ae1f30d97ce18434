/*
 * Builds the path of a report one step at a time; both calls return the same object, so they
 * chain.
 */
#include "game/services/AppMetricaWrapper.h"

#include "engine/base/Format.h"

ENGINE_MEMBERS(AppMetricaWrapper, engine::Component) {}

AppMetricaWrapper::ReportEventData& AppMetricaWrapper::ReportEventData::Next(std::string_view text) {
    if (!text.empty()) path.emplace_back(text);
    return *this;
}

// The new step repeats the text of the last one: after "Vehicle", the id 12 makes the path
// "Vehicle", "Vehicle ID 12". With an empty path there is no text to repeat, so the id is dropped.
AppMetricaWrapper::ReportEventData& AppMetricaWrapper::ReportEventData::NextId(int id) {
    return path.empty() ? *this : Next(engine::Format("{0} ID {1}", path.back(), id));
}
