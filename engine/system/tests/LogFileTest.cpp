/*
 * Runs one log path through its whole life: a first run, a continued run, a new run and an
 * overflow. Each LogFile takes the messages only while it lives, so the inner blocks end one run
 * before the next starts.
 */
#include <gmock/gmock.h>

#include "engine/system/Files.h"
#include "engine/system/LogFile.h"

using namespace engine;
using testing::MatchesRegex;

TEST(LogFile, TheTerminalGetsOnlyWarningsAndErrorsAndMarkupIsStripped) {
    const TemporaryFolder folder;
    const std::string path = folder.Path() + "/logs/game.log";
    testing::internal::CaptureStderr();
    {
        const LogFile log(path);
        LogInfo("<12:00:01> a < b");
        LogWarning("<color=\"green\"><b>low</b></color> fuel");
    }
    const std::string time = "[0-9]{4}-[0-9]{2}-[0-9]{2} [0-9]{2}:[0-9]{2}:[0-9]{2}[+-][0-9]{4} ";
    EXPECT_THAT(testing::internal::GetCapturedStderr(), MatchesRegex(time + "warning: low fuel\n"));
    const std::string first = time + "<12:00:01> a < b\n" + time + "warning: low fuel\n";
    {
        const LogFile same(path, LogFile::FormerRun::Continues);
        LogInfo("again");
    }
    // Opening without Continues moves the former log to ".old", which therefore holds both earlier
    // runs.
    const LogFile next(path);
    EXPECT_THAT(ReadFile(path + ".old"), MatchesRegex(first + time + "again\n"));

    // Of 40 MB written, under 33 MB may remain in both files together.
    for (int megabyte = 0; megabyte < 40; ++megabyte)
        LogInfo("{0}", std::string(1024 * 1024, 'x'));
    EXPECT_LT(ReadFile(path).size() + ReadFile(path + ".old").size(), 33u * 1024 * 1024);
}
