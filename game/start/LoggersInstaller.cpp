#include "game/start/LoggersInstaller.h"

#include <algorithm>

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
    VQ::LogLevel level;
    engine::Color32 color;
};
constexpr engine::Color32 MAGENTA{255, 0, 255}, YELLOW{255, 235, 4}, CYAN{0, 255, 255}, SAND{225, 200, 140},
    PINK{255, 185, 175};
constexpr BuiltInChannel BUILT_IN[] = {{"http", VQ::LogLevel::Error, {210, 135, 55}},
                                       {"gameData", VQ::LogLevel::Error, MAGENTA},
                                       {"input", VQ::LogLevel::Warning, YELLOW},
                                       {"options", VQ::LogLevel::Warning, CYAN},
                                       {"camera", VQ::LogLevel::Warning, MAGENTA},
                                       {"adsServices", VQ::LogLevel::Warning, PINK},
                                       {"chat", VQ::LogLevel::Warning, PINK},
                                       {"socials", VQ::LogLevel::Warning, {138, 184, 0}},
                                       {"bank", VQ::LogLevel::Warning, {178, 184, 0}},
                                       {"scenes", VQ::LogLevel::Warning, {130, 175, 175}},
                                       {"vehicles", VQ::LogLevel::Warning, {235, 255, 160}},
                                       {"aiming", VQ::LogLevel::Warning, {235, 218, 106}},
                                       {"battle", VQ::LogLevel::Warning, {180, 180, 180}},
                                       {"tutor", VQ::LogLevel::Warning, SAND},
                                       {"tasks", VQ::LogLevel::Warning, SAND},
                                       {"clan", VQ::LogLevel::Warning, SAND},
                                       {"buffs", VQ::LogLevel::Warning, CYAN}};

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
