/*
 * Writes reports to a logger instead of a reporting service, with events and attributes as JSON
 * text. Attributes go out at the verbose level, unlike events and errors.
 */
#include "game/services/analytics/ReportingClients.h"

#include "engine/base/Json.h"
#include "game/app/ILogger.h"

void LoggingAppMetricaClient::ReportError(std::string_view title, std::string_view details) {
    logger.Log("Error report: {0} {1}", title, details);
}

void LoggingAppMetricaClient::ReportEvent(std::string_view name, const engine::Value& parameters) {
    logger.Log("{0} {1}", name, engine::WriteJson(parameters));
}

void LoggingAppMetricaClient::ReportUserProfile(const engine::Value& attributes) {
    logger.Verbose("User profile {0}", engine::WriteJson(attributes));
}
