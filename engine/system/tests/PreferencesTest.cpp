/*
 * Drives Preferences through real files: values are set, flushed and then read back by a second
 * object on the same path, so that the disk and not memory is tested. Damage, unreadable files,
 * failed writes and a killed process are staged by writing or deleting files, by putting a folder
 * in a file's place, and by forking. The last test switches the process-wide profile folder
 * instead.
 */
#include <gmock/gmock.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Object.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"

namespace engine {
namespace {

// Members are initialised in the order of declaration, so the folder must stand before the path
// that is built from it. Nothing creates "player" here; storing has to do that.
class PreferencesTest : public testing::Test {
protected:
    TemporaryFolder folder;
    std::string file = JoinPath(folder.Path(), "player/preferences.json");
};

TEST_F(PreferencesTest, KeepTheirTypesAcrossRuns) {
    {
        Preferences stored(file);
        stored.SetText("number", "5");
        stored.SetText("text", "a \"quoted\"\n line, \0 and é");
        stored.SetInt("int", -2147483647 - 1);
        stored.SetFloat("float", 0.1f);
        stored.SetFloat("whole", 2);
        stored.SetFloat("endless", INFINITY);
        stored.SetText("changed", "text");
        stored.SetInt("changed", 7);
        stored.SetInt("deleted", 1);
        stored.Delete("deleted");
        stored.Flush();
    }
    const Preferences read(file);
    EXPECT_EQ(read.GetText("number"), "5");
    // There is no conversion between types: "5" was stored as text, so GetInt gives the default,
    // 3. After "changed" was set as text and then as int, only the int is left.
    EXPECT_EQ(read.GetInt("number", 3), 3);
    EXPECT_EQ(read.GetText("text"), "a \"quoted\"\n line, \0 and é");
    EXPECT_EQ(read.GetInt("int"), -2147483647 - 1);
    EXPECT_EQ(read.GetFloat("float"), 0.1f);
    EXPECT_EQ(read.GetFloat("whole"), 2);
    EXPECT_EQ(read.GetInt("changed"), 7);
    EXPECT_EQ(read.GetText("changed", "none"), "none");
    EXPECT_FALSE(read.Has("deleted"));
    EXPECT_EQ(read.GetFloat("missing", 1.5f), 1.5f);
    // Infinity does not survive storing, as JSON has no number for it; the reader gets its
    // default.
    EXPECT_EQ(read.GetFloat("endless", 1.5f), 1.5f);

    struct stat facts;
    ASSERT_EQ(stat(file.c_str(), &facts), 0);
    // Only the owner may read or write the file.
    EXPECT_EQ(facts.st_mode & 0777, 0600u);
}

TEST_F(PreferencesTest, SurviveAKilledProcess) {
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    for (int round = 0; round < 5; ++round) {
        const pid_t child = fork();
        if (child == 0) {
            Preferences stored(file);
            // The loop has no end condition: the child counts on from the stored value until it is
            // killed.
            for (int i = stored.GetInt("a");; ++i) {
                stored.SetInt("a", i);
                // The length cycles through 0, 5000 and so on up to 30000, so that a shorter file
                // often follows a longer one and a partial overwrite would show.
                stored.SetText("padding", std::string(static_cast<std::size_t>(i % 7) * 5000, 'x'));
                stored.SetInt("b", i);
                stored.Flush();
                // The number is sent only after Flush has returned, so whatever the parent reads
                // has already been stored.
                if (write(ready[1], &i, sizeof(i)) < 0) _exit(1);
            }
        }
        int flushed = 0;
        // Waiting for 5 to 9 flushes moves the kill to different moments. Numbers left in the pipe
        // by an earlier round are not greater than the stored one, so the comparison below still
        // holds.
        for (int i = 0; i < 5 + round; ++i)
            ASSERT_EQ(read(ready[0], &flushed, sizeof(flushed)), 4);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);

        const Preferences stored(file);
        // The child may have flushed again after the last number read, hence "at least". Equal "a"
        // and "b" show that the file comes from one whole flush.
        EXPECT_GE(stored.GetInt("a"), flushed);
        EXPECT_EQ(stored.GetInt("a"), stored.GetInt("b"));
    }
    close(ready[0]);
    close(ready[1]);
}

TEST_F(PreferencesTest, KeepADamagedFileAsideAndGoOn) {
    const std::vector<std::string> damaged = {"", "{\"text\":{\"a\":", "[]", "{\"text\":{}}", "\xFF\xFE"};
    for (const std::string& content : damaged) {
        WriteFile(file, content);
        // The backup is damaged as well, otherwise the values would be restored from it.
        WriteFile(file + ".backup", content);
        testing::internal::CaptureStderr();
        Preferences stored(file);
        EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr(file + ".damaged"));
        EXPECT_FALSE(stored.Has("a"));
        stored.SetInt("a", 1);
        stored.Flush();
        EXPECT_EQ(Preferences(file).GetInt("a"), 1);
    }
    // Each damaged file got the next free number, 1 to 5, and none replaced an earlier one.
    for (std::size_t i = 0; i < damaged.size(); ++i) {
        EXPECT_EQ(ReadFile(file + ".damaged" + std::to_string(i + 1)), damaged[i]);
    }
}

TEST_F(PreferencesTest, ADamagedFileIsRestoredFromItsBackup) {
    // Nobody calls Flush on this temporary: its destructor stores the value, and the backup as
    // well.
    Preferences(file).SetText("GUID_Europe", "device");
    WriteFile(file, "{\"text\":{\"GUID");
    EXPECT_EQ(Preferences(file).GetText("GUID_Europe"), "device");
    // Without the backup, the value can only come from the main file, which the restore must have
    // rewritten.
    DeleteFile(file + ".backup");
    EXPECT_EQ(Preferences(file).GetText("GUID_Europe"), "device") << "the file itself is good again";
}

TEST_F(PreferencesTest, AReadErrorIsNoDamage) {
    Preferences(file).SetText("GUID_Europe", "device");
    const std::string good = ReadFile(file);
    for (const std::string& unreadable : {file, file + ".backup"}) {
        DeleteFile(file);
        DeleteFile(unreadable);
        MakeFolder(unreadable);  // reading it fails, for root too
        EXPECT_THROW(Preferences{file}, Error);
        // In the first pass the intact backup is the one file left; in the second the main file is
        // deleted and the backup is a folder, so none is.
        EXPECT_EQ(FilesBelow(folder.Path()).size(), unreadable == file ? 1u : 0u)
            << "nothing is made or moved";
        rmdir(unreadable.c_str());
        WriteFile(file, good);
        EXPECT_EQ(Preferences(file).GetText("GUID_Europe"), "device");
    }
}

TEST_F(PreferencesTest, AFailedFlushThrowsAndIsRetried) {
    Preferences stored(file);
    MakeFolder(file);  // a folder stands where the file should be
    stored.SetInt("a", 1);
    EXPECT_THROW(stored.Flush(), Error);
    EXPECT_NO_THROW(stored.TryFlush());
    rmdir(file.c_str());
    // No value was set since the failure, so the failed flush must have kept the change as
    // pending.
    stored.Flush();
    EXPECT_EQ(Preferences(file).GetInt("a"), 1);
    // Text that is not valid UTF-8 is refused at once, and the earlier int stays.
    EXPECT_THROW(stored.SetText("a", "\xFF"), Error);
    EXPECT_EQ(stored.GetInt("a"), 1);
}

TEST_F(PreferencesTest, BackgroundFlushesKeepTheirOrderAndAFailedOneIsRetried) {
    Preferences stored(file);
    for (int value = 1; value <= 5; ++value) {
        stored.SetInt("a", value);
        stored.FlushInBackground();
    }
    // Another object reads the file next, so the last background write has to be finished first.
    stored.WaitForBackgroundFlush();
    EXPECT_EQ(Preferences(file).GetInt("a"), 5);

    DeleteFile(file);
    MakeFolder(file);
    stored.SetInt("a", 6);
    stored.FlushInBackground();
    // The folder is still in the way, so this throws whether or not the background attempt has run
    // already.
    EXPECT_THROW(stored.Flush(), Error);
    rmdir(file.c_str());
    stored.Flush();
    EXPECT_EQ(Preferences(file).GetInt("a"), 6);
}

TEST_F(PreferencesTest, EachProfileHasItsOwn) {
    const std::string one = JoinPath(folder.Path(), "one"), two = JoinPath(folder.Path(), "two");
    UseProfileFolder(one);
    Preferences::Current().SetInt("a", 1);
    UseProfileFolder(two);
    EXPECT_FALSE(Preferences::Current().Has("a"));
    UseProfileFolder(one);
    EXPECT_EQ(Preferences::Current().GetInt("a"), 1);

    Preferences::OfDevice().SetInt("volume", 5);
    UseGuestFolder(two);
    // The device's preferences are apart from the profile's: changing to the guest folder hides
    // "a" but not "volume".
    EXPECT_FALSE(Preferences::Current().Has("a"));
    EXPECT_EQ(Preferences::OfDevice().GetInt("volume"), 5);
    UseProfileFolder("");
}

}  // namespace
}  // namespace engine
