// What the game needs of the vendors' reporting libraries, and stand-ins with which nothing leaves the machine.
#pragma once

#include <cstdint>
#include <string>

#include "game/services/analytics/AnalyticsClient.h"

struct AppMetricaConfig {
    std::string apiKey;
    std::uint32_t sessionTimeoutSeconds = 0;
    bool logs = false, handleFirstActivationAsUpdate = false, statisticsSending = false,
         locationTracking = false;
};

class IAppMetricaClient {
public:
    virtual ~IAppMetricaClient() = default;
    virtual void Activate(const AppMetricaConfig& config) = 0;
    virtual void ResumeSession() = 0;
    virtual void ReportError(std::string_view title, std::string_view details) = 0;
    /// `parameters` is a tree of tables.
    virtual void ReportEvent(std::string_view name, const engine::Value& parameters) = 0;
    /// A table of numbers, strings and flags.
    virtual void ReportUserProfile(const engine::Value& attributes) = 0;
};

/// Called on the main thread, each with a JSON text or an error message.
class IConversionListener {
public:
    virtual ~IConversionListener() = default;
    virtual void onConversionDataSuccess(std::string_view data) = 0;
    virtual void onConversionDataFail(std::string_view /*error*/) {}
    virtual void onAppOpenAttribution(std::string_view /*data*/) {}
    virtual void onAppOpenAttributionFailure(std::string_view /*error*/) {}
};

class IAttributionClient {
public:
    virtual ~IAttributionClient() = default;
    virtual void Initialize(std::string_view developerKey, engine::Handle<IConversionListener> listener) = 0;
    virtual void Start() = 0;
    /// `values` is a table of strings.
    virtual void SendEvent(std::string_view name, const engine::Value& values) = 0;
};

/// Optional: where none is bound, nothing is reported.
class ICrashReporterClient {
public:
    virtual ~ICrashReporterClient() = default;
    /// `done` may be called on any thread.
    virtual void CheckAndFixDependencies(std::function<void(DependencyStatus)> done) = 0;
    virtual void SetUserId(std::string_view id) = 0;
    virtual void SetCustomKey(std::string_view name, std::string_view value) = 0;
    virtual void Log(std::string_view message) = 0;
    virtual void LogNonFatal(std::string_view message) = 0;
};

/// Writes to the log channel "analytics".
class LoggingAppMetricaClient : public IAppMetricaClient {
public:
    explicit LoggingAppMetricaClient(engine::Named<"analytics", VQ::ILogger> logger) : logger(logger) {}

    void Activate(const AppMetricaConfig&) override {}
    void ResumeSession() override {}
    void ReportError(std::string_view title, std::string_view details) override;
    void ReportEvent(std::string_view name, const engine::Value& parameters) override;
    void ReportUserProfile(const engine::Value& attributes) override;

private:
    VQ::ILogger& logger;
};

/// Knows of no campaign. VequorAppsFlyerImpl has logged each event already.
class NullAttributionClient : public IAttributionClient {
public:
    void Initialize(std::string_view, engine::Handle<IConversionListener>) override {}
    void Start() override {}
    void SendEvent(std::string_view, const engine::Value&) override {}
};
