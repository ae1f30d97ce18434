#include "game/start/LoggersInstaller.h"

#include <algorithm>

using VQ::LogLevel;
using VQ::Logger::ChannelOptions;
using VQ::Logger::LoggerStage;
using VQ::Logger::LogsManager;

ENGINE_MEMBERS(LoggersInstaller, engine::Installer) {
    members.Field("defaultChannel", &LoggersInstaller::defaultChannel);
    members.Field("channels", &LoggersInstaller::channels);
}

namespace {

struct BuiltInChannel {
    const char* name;
    LogLevel level;
    engine::Color32 color;
};
constexpr engine::Color32 MAGENTA{255, 0, 255}, YELLOW{255, 235, 4}, CYAN{0, 255, 255}, SAND{225, 200, 140},
    PINK{255, 185, 175};
constexpr BuiltInChannel BUILT_IN[] = {{"http", LogLevel::Error, {210, 135, 55}},
                                       {"gameData", LogLevel::Error, MAGENTA},
                                       {"input", LogLevel::Warning, YELLOW},
                                       {"options", LogLevel::Warning, CYAN},
                                       {"camera", LogLevel::Warning, MAGENTA},
                                       {"adsServices", LogLevel::Warning, PINK},
                                       {"chat", LogLevel::Warning, PINK},
                                       {"socials", LogLevel::Warning, {138, 184, 0}},
                                       {"bank", LogLevel::Warning, {178, 184, 0}},
                                       {"scenes", LogLevel::Warning, {130, 175, 175}},
                                       {"vehicles", LogLevel::Warning, {235, 255, 160}},
                                       {"aiming", LogLevel::Warning, {235, 218, 106}},
                                       {"battle", LogLevel::Warning, {180, 180, 180}},
                                       {"tutor", LogLevel::Warning, SAND},
                                       {"tasks", LogLevel::Warning, SAND},
                                       {"clan", LogLevel::Warning, SAND},
                                       {"buffs", LogLevel::Warning, CYAN}};

}  // namespace

void LoggersInstaller::InstallBindings(engine::Container& container) {
    std::deque<ChannelOptions> all(channels.begin(), channels.end());
    for (const BuiltInChannel& channel : BUILT_IN) {
        if (std::none_of(all.begin(), all.end(),
                         [&](const auto& known) { return known.name == channel.name; }))
            all.push_back({channel.name, channel.level, true, ToColor(channel.color)});
    }
    const auto logs = std::make_shared<LogsManager>(std::move(all));
    container.Bind<LogsManager>().Instance(logs);
    for (const ChannelOptions& channel : logs->Channels())
        container.Bind<VQ::ILogger>()
            .To<LoggerStage>()
            .Instance(std::make_shared<LoggerStage>(channel))
            .Id(channel.name);
    container.Bind<VQ::ILogger>().To<LoggerStage>().Instance(std::make_shared<LoggerStage>(defaultChannel));
}
