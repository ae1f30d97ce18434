#pragma once

#include <deque>
#include <functional>
#include <string>

#include "engine/base/Math.h"
#include "engine/base/Members.h"
#include "game/app/ILogger.h"

namespace VQ::Logger {

/// The settings of one channel. Changes apply from the next message on.
struct ChannelOptions {
    ENGINE_RECORD(ChannelOptions)
    std::string name;
    LogLevel level = LogLevel::Warning;  // the lowest level that is written
    bool useColor = false;
    engine::Color color;
};

class LogsManager {
public:
    explicit LogsManager(std::deque<ChannelOptions> channels) : channels(std::move(channels)) {}

    const std::deque<ChannelOptions>& Channels() const { return channels; }
    /// Null when there is none of that name.
    ChannelOptions* GetChannel(std::string_view name);

private:
    std::deque<ChannelOptions> channels;
};

/// Writes to the console, each message with the time of day before it.
class LoggerStage : public ILogger {
public:
    /// The options must outlive the logger.
    explicit LoggerStage(const ChannelOptions& options) : options(options) {}

    bool IsVerboseEnabled() const override { return options.level <= LogLevel::Verbose; }
    bool IsLogEnabled() const override { return options.level <= LogLevel::Log; }
    bool IsWarningEnabled() const override { return options.level <= LogLevel::Warning; }
    bool IsErrorEnabled() const override { return options.level <= LogLevel::Error; }

    using ILogger::Error;
    using ILogger::Log;
    using ILogger::Verbose;
    using ILogger::Warning;
    void Verbose(std::string_view message) override { Write(LogLevel::Verbose, message); }
    void Log(std::string_view message) override { Write(LogLevel::Log, message); }
    void Warning(std::string_view message) override { Write(LogLevel::Warning, message); }
    void Error(std::string_view message) override { Write(LogLevel::Error, message); }

    /// Called with every message that is written, without the time.
    std::function<void(std::string_view message)> OnMessageLogged;

private:
    void Write(LogLevel level, std::string_view message);

    const ChannelOptions& options;
};

}  // namespace VQ::Logger
