#pragma once

#include <functional>
#include <string_view>

#include "engine/base/Enum.h"
#include "engine/base/Services.h"
#include "engine/base/Value.h"

namespace VQ {
class ILogger;
}

/// Whether the platform has what a reporting service's client library needs.
ENGINE_ENUM(DependencyStatus, Available, UnavailableDisabled, UnavailableMissing, UnavailableOther)

/// The client library of the event analytics service.
class IAnalyticsClient {
public:
    virtual ~IAnalyticsClient() = default;
    /// `done` may be called on any thread.
    virtual void CheckAndFixDependencies(std::function<void(DependencyStatus)> done) = 0;
    virtual void SetCollectionEnabled(bool on) = 0;
    /// `parameters` is a table of strings and 64-bit integers.
    virtual void LogEvent(std::string_view name, const engine::Value& parameters) = 0;
};

/// Writes the events to the log channel "analytics"; nothing leaves the machine.
class LoggingAnalyticsClient : public IAnalyticsClient {
public:
    explicit LoggingAnalyticsClient(engine::Named<"analytics", VQ::ILogger> logger) : logger(logger) {}

    void CheckAndFixDependencies(std::function<void(DependencyStatus)> done) override {
        done(DependencyStatus::Available);
    }
    void SetCollectionEnabled(bool on) override { isEnabled = on; }
    void LogEvent(std::string_view name, const engine::Value& parameters) override;

private:
    VQ::ILogger& logger;
    bool isEnabled = false;
};
