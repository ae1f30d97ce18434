/*
 * Turns the channels from the settings and a built-in table into loggers that other classes get
 * from the container. InstallBindings merges both lists, hands the result to one LogsManager and
 * binds a logger for each channel it lists, by name. A logger requested without a name is the
 * default one.
 */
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
constexpr engine::Color32 kMagenta{255, 0, 255}, kYellow{255, 235, 4}, kCyan{0, 255, 255},
    kSand{225, 200, 140}, kPink{255, 185, 175};
// Level and colour apply only to names that the settings leave out.
constexpr BuiltInChannel kBuiltIn[] = {{"http", VQ::LogLevel::Error, {210, 135, 55}},
                                       {"gameData", VQ::LogLevel::Error, kMagenta},
                                       {"input", VQ::LogLevel::Warning, kYellow},
                                       {"options", VQ::LogLevel::Warning, kCyan},
                                       {"camera", VQ::LogLevel::Warning, kMagenta},
                                       {"adsServices", VQ::LogLevel::Warning, kPink},
                                       {"chat", VQ::LogLevel::Warning, kPink},
                                       {"socials", VQ::LogLevel::Warning, {138, 184, 0}},
                                       {"bank", VQ::LogLevel::Warning, {178, 184, 0}},
                                       {"scenes", VQ::LogLevel::Warning, {130, 175, 175}},
                                       {"vehicles", VQ::LogLevel::Warning, {235, 255, 160}},
                                       {"aiming", VQ::LogLevel::Warning, {235, 218, 106}},
                                       {"battle", VQ::LogLevel::Warning, {180, 180, 180}},
                                       {"tutor", VQ::LogLevel::Warning, kSand},
                                       {"tasks", VQ::LogLevel::Warning, kSand},
                                       {"clan", VQ::LogLevel::Warning, kSand},
                                       {"buffs", VQ::LogLevel::Warning, kCyan}};

}  // namespace

void LoggersInstaller::InstallBindings(engine::Container& container) {
    // A copy, so that the settings themselves stay as they are.
    std::deque<ChannelOptions> all(channels.begin(), channels.end());
    for (const BuiltInChannel& channel : kBuiltIn) {
        // The settings come first and win: if they hold just "chat", the other 16 built-in
        // channels are added to it, and there are 17. Names are compared exactly.
        if (std::none_of(all.begin(), all.end(),
                         [&](const auto& known) { return known.name == channel.name; }))
            all.push_back({channel.name, channel.level, true, ToColor(channel.color)});
    }
    // The list is moved away here, so the loop below asks the manager for the channels.
    const auto logs = std::make_shared<LogsManager>(std::move(all));
    container.Bind<LogsManager>().Instance(logs);
    for (const ChannelOptions& channel : logs->Channels())
        container.Bind<VQ::ILogger>()
            .To<LoggerStage>()
            .Instance(std::make_shared<LoggerStage>(channel))
            .Id(channel.name);
    // Without Id, unlike those above: this answers a request that names no channel.
    container.Bind<VQ::ILogger>().To<LoggerStage>().Instance(std::make_shared<LoggerStage>(defaultChannel));
}
