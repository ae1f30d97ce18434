/*
 * Sends messages through a logger stage and compares what reaches the console and the
 * OnMessageLogged callback as the channel's level changes.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "game/app/LoggerStage.h"

using testing::ElementsAre;
using testing::MatchesRegex;

namespace {

TEST(LoggerTest, FiltersByLevelAndPrefixesTheTime) {
    VQ::Logger::LogsManager logs({{.name = "http"}, {.name = "chat"}});
    VQ::Logger::LoggerStage http(*logs.GetChannel("http"));
    VQ::ILogger& log = http;
    std::vector<std::string> heard;
    http.OnMessageLogged = [&](std::string_view message) { heard.emplace_back(message); };
    engine::LogRecorder console;

    log.Log("dropped");
    log.Warning("{0} of {1}", 1, "two");
    EXPECT_THAT(console.Lines(), ElementsAre(MatchesRegex("<[0-2][0-9]:[0-5][0-9]:[0-5][0-9]> 1 of two")));

    // The stage obeys a change of its channel's level at once.
    logs.GetChannel("http")->level = VQ::LogLevel::Disable;
    log.Error("dropped");
    EXPECT_FALSE(log.IsErrorEnabled());
    EXPECT_THROW(log.Error("{1}", 1), engine::Error);  // also when nobody would read it

    logs.GetChannel("http")->level = VQ::LogLevel::Verbose;
    // Without arguments the text is not treated as a format.
    log.Verbose("{braces} stay");
    EXPECT_TRUE(log.IsVerboseEnabled());
    // The callback gets the message without the time that the console line has.
    EXPECT_THAT(heard, ElementsAre("1 of two", "{braces} stay"));
    EXPECT_EQ(logs.GetChannel("Http"), nullptr);
}

}  // namespace
