/*
 * Writes an event as its name and JSON parameters, or drops it while collection is off.
 */
#include "game/services/analytics/AnalyticsClient.h"

#include "engine/base/Json.h"
#include "game/app/ILogger.h"

void LoggingAnalyticsClient::LogEvent(std::string_view name, const engine::Value& parameters) {
    if (isEnabled) logger.Log("{0} {1}", name, engine::WriteJson(parameters));
}
