#include <gtest/gtest.h>

#include "engine/system/Files.h"
#include "engine/system/LogFile.h"

using namespace engine;

TEST(LogFile, TheTerminalGetsOnlyWarningsAndErrorsAndMarkupIsStripped) {
    const TemporaryFolder folder;
    const std::string path = folder.Path() + "/logs/game.log";
    testing::internal::CaptureStderr();
    {
        const LogFile log(path);
        LogInfo("<12:00:01> a < b");
        LogWarning("<color=\"green\"><b>low</b></color> fuel");
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "warning: low fuel\n");
    const LogFile next(path);
    EXPECT_EQ(ReadFile(path + ".old"), "<12:00:01> a < b\nwarning: low fuel\n");

    for (int megabyte = 0; megabyte < 40; ++megabyte)
        LogInfo("{0}", std::string(1024 * 1024, 'x'));
    EXPECT_LT(ReadFile(path).size() + ReadFile(path + ".old").size(), 33u * 1024 * 1024);
}
