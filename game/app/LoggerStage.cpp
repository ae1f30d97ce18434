/*
 * Looks up channel settings and writes the messages that reach their channel's level.
 */
#include "game/app/LoggerStage.h"

#include "engine/base/DateTime.h"
#include "engine/base/Log.h"
#include "game/util/ValueExtensions.h"

ENGINE_MEMBERS(VQ::Logger::ChannelOptions) {
    members.Field("name", &ChannelOptions::name);
    members.Field("level", &ChannelOptions::level);
    members.Field("useColor", &ChannelOptions::useColor);
    members.Field("color", &ChannelOptions::color);
}

namespace VQ::Logger {

// Points into the manager's own deque, so edits reach the loggers built on that entry.
ChannelOptions* LogsManager::GetChannel(std::string_view name) {
    for (ChannelOptions& channel : channels) {
        if (channel.name == name) return &channel;
    }
    return nullptr;
}

void LoggerStage::Write(LogLevel level, std::string_view message) {
    // At Warning (300) a Log message (200) is dropped; Disable (999) drops all four kinds.
    if (level < options.level) return;
    const std::string line =
        engine::Format("<{0}> {1}", DateTimeExtensions::GetTimeString(engine::DateTime::Now()), message);
    // Verbose and Log both arrive as Info.
    engine::Log(level >= LogLevel::Error     ? engine::LogLevel::Error
                : level >= LogLevel::Warning ? engine::LogLevel::Warning
                                             : engine::LogLevel::Info,
                line);
    // Dropped messages don't get here.
    if (OnMessageLogged) OnMessageLogged(message);
}

}  // namespace VQ::Logger
