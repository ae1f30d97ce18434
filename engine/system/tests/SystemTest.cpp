// Files, digests, options, settings and facts about the device.
#include <future>
#include <gmock/gmock.h>
#include <sys/stat.h>

#include "engine/base/Object.h"
#include "engine/system/Device.h"
#include "engine/system/Files.h"
#include "engine/system/Hash.h"
#include "engine/system/Options.h"
#include "engine/system/Settings.h"
#include "engine/system/tests/ScopedSetting.h"

namespace engine {
namespace {

TEST(Files, JoinPathRejectsPathTraversal) {
    EXPECT_EQ(JoinPath("/data", "common/texts"), "/data/common/texts");
    // Dots are refused only when ".." is a whole component, so "..a" and "b..c" pass.
    EXPECT_EQ(JoinPath("/data/", "..a/b..c"), "/data/..a/b..c");
    // "a/.." is refused although it would not leave the folder. The explicit length 3 keeps the
    // zero byte in the last name, which a system call would take for the end of the path.
    for (const std::string& name : std::vector<std::string>{"", "/etc/passwd", "..", "a/../../b", "../b",
                                                            "a/..", "a\\b", std::string("a\0b", 3)}) {
        EXPECT_THROW(JoinPath("/data", name), Error) << name;
    }
}

TEST(Files, WritesAreAtomic) {
    const TemporaryFolder folder;
    const std::string file = JoinPath(folder.Path(), "a/b/text");
    WriteFile(file, "first and long");
    // The second content is shorter, so that remains of the first would show; the length 7 carries
    // the zero byte along.
    WriteFile(file, std::string_view("se\0cond", 7));
    EXPECT_EQ(ReadFile(file), std::string("se\0cond", 7));
    EXPECT_EQ(FileSize(file), 7);

    MakeFolder(JoinPath(folder.Path(), "taken"));
    // A file can replace neither a folder nor have another file below it, and both attempts must
    // throw.
    EXPECT_THROW(WriteFile(JoinPath(folder.Path(), "taken"), "x"), Error);
    EXPECT_THROW(WriteFile(file + "/below", "x"), Error);
    WriteFile(JoinPath(folder.Path(), "a/a"), "");
    // The exact list also shows that the failed writes left no temporary file behind. The empty
    // folder "taken" is not listed.
    EXPECT_THAT(FilesBelow(folder.Path()), testing::ElementsAre("a/a", "a/b/text"));

    DeleteFile(file);
    // Deleting a file that is already gone is no error.
    DeleteFile(file);
    EXPECT_FALSE(FileExists(file));
    EXPECT_THAT([&] { ReadFile(file); },
                testing::ThrowsMessage<Error>(testing::HasSubstr(file + ": No such file")));
    EXPECT_GT(ReadFile("/proc/self/status").size(), 100u);  // a file that does not tell its size
}

TEST(Files, ContentIsReachedByItsVirtualName) {
    const TemporaryFolder folder;
    WriteFile(JoinPath(folder.Path(), "Android/sounds"), "bundle");
    UseContentFolder(folder.Path());
    EXPECT_EQ(ReadFile(JoinPath(ContentFolder(), "Android/sounds")), "bundle");
    EXPECT_THAT(FilesBelow(ContentFolder()), testing::ElementsAre("Android/sounds"));
    EXPECT_EQ(SystemPath("content:bases"), "content:bases");
    // The content folder is process-wide, so it must not keep pointing into this test's folder.
    UseContentFolder("");
}

// Fixed digests from outside the engine pin the algorithms and the lowercase hexadecimal form,
// which a round trip could not do.
TEST(Hash, GivesTheKnownDigests) {
    EXPECT_EQ(Sha512("abc"),
              "ddaf35a193617abacc417349ae20413112e6fa4e89a97ea20a9eeee64b55d39a"
              "2192992a274fc1a836ba3c23a3feebbd454d4423643ce80e2a9ac94fa54ca49f");
    EXPECT_EQ(Md5(""), "d41d8cd98f00b204e9800998ecf8427e");
}

TEST(Options, AreReadOrRefused) {
    Options options;
    options.Add("offscreen", "", "runs without a window");
    options.Add("picture", "FILE", "writes the last frame");
    const auto read = [&](std::vector<const char*> words) {
        // Reading starts after the program's name, as in main's arguments. The words are taken by
        // value, so inserting it changes only the copy.
        words.insert(words.begin(), "game");
        options.Read(static_cast<int>(words.size()), words.data());
    };
    EXPECT_EQ(options.Get("picture", "none"), "none");
    // The word after an option that needs a value is that value, even if it starts with dashes.
    read({"--offscreen", "--picture", "--a.png"});
    EXPECT_TRUE(options.Has("offscreen"));
    EXPECT_EQ(options.Get("picture"), "--a.png");
    // Only the first "=" separates: the name is "picture", the value "b=c". This later reading
    // also replaces the earlier value.
    read({"--picture=b=c"});
    EXPECT_EQ(options.Get("picture"), "b=c");
    // Refused are unknown names, a missing or empty value, a value for an option that takes none,
    // and words that are no option. "--pictures" shows that a known beginning is not enough.
    for (const char* wrong :
         {"--pictures", "--picture", "--picture=", "--offscreen=yes", "picture", "-", "--", "="}) {
        EXPECT_THROW(read({wrong}), Error) << wrong;
    }
    // The description starts 22 characters after the dashes: 14 for "--picture FILE" and 8 spaces.
    EXPECT_THAT(options.Help(), testing::HasSubstr("--picture FILE        writes the last frame\n"));
}

TEST(Settings, ComeFromTheEnvironmentThenFromTheFile) {
    const TemporaryFolder folder;
    const std::string file = JoinPath(folder.Path(), "settings.json");
    WriteFile(file, R"({"game_server": "file", "port": 81, "wrong": "8o"})");
    const ScopedSetting settings("VELLOA_SETTINGS", file);
    EXPECT_EQ(Setting("game_server", "other"), "file");
    EXPECT_EQ(Setting("port", 80), 81);
    // "8o" is no whole number, so the default is used rather than the leading 8.
    EXPECT_EQ(Setting("wrong", 80), 80);
    EXPECT_EQ(Setting("missing", "other"), "other");
    // The variable is the setting's name in capitals after "VELLOA_", and it wins over the file.
    const ScopedSetting variable("VELLOA_GAME_SERVER", "environment");
    EXPECT_EQ(Setting("game_server"), "environment");

    const ScopedSetting none("VELLOA_SETTINGS", file + ".none");
    testing::internal::CaptureStderr();
    // The file gave 81 before. Getting 80 now shows that a changed path is noticed, and that a
    // missing file leads to a message and defaults, not to an exception.
    EXPECT_EQ(Setting("port", 80), 80);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("settings.json.none"));
}

TEST(Device, ReadsThePlayersLocale) {
    // Both variables take precedence over LANG, so the values of the machine that runs the test
    // have to be overridden.
    const ScopedSetting all("LC_ALL", "");
    const ScopedSetting messages("LC_MESSAGES", "");
    // Encoding and "@" modifier are dropped and "_" becomes "-". "C" and "POSIX" name no language
    // and give "en-US".
    for (const auto& [value, name] :
         std::vector<std::pair<std::string, std::string>>{{"ru_RU.UTF-8", "ru-RU"},
                                                          {"de_AT@euro", "de-AT"},
                                                          {"fr", "fr"},
                                                          {"C.UTF-8", "en-US"},
                                                          {"POSIX", "en-US"},
                                                          {"", "en-US"}}) {
        const ScopedSetting language("LANG", value);
        EXPECT_EQ(DeviceLocale().Name(), name) << value;
    }
}

TEST(Device, ReportsItsSpecs) {
    const DeviceSpecs& device = Device();
    // The values differ between machines, so only plausible bounds are checked.
    EXPECT_GT(device.memoryMegabytes, 100);
    EXPECT_GT(device.processorCount, 0);
    EXPECT_THAT(device.operatingSystem, testing::HasSubstr("Linux"));
    EXPECT_GT(SecondsSinceStart(), 0);
    EXPECT_LT(SecondsSinceStart(), 400);  // ctest's timeout
    EXPECT_GT(PeakMegabytes(), 1);
}

TEST(Device, KnowsInstalledPackages) {
    const TemporaryFolder folder;
    WriteFile(JoinPath(folder.Path(), "applications/com.a.b.desktop"), "");
    // The first folder of the list does not exist, so the search has to go on to the second.
    const ScopedSetting dirs("XDG_DATA_DIRS", "/none:" + folder.Path());
    EXPECT_TRUE(IsInstalled("com.a.b"));
    // "com.a" is merely the beginning of an installed name, and the last one would lead to the
    // existing file if it were joined to the path unchecked.
    for (const char* id : {"com.a", "", "../applications/com.a.b"})
        EXPECT_FALSE(IsInstalled(id)) << id;
    EXPECT_FALSE(StartPackage("com.a"));
}

TEST(Device, OpensPagesOnlyAndWithoutAShell) {
    const TemporaryFolder folder;
    const std::string browser = JoinPath(folder.Path(), "browser"),
                      opened = JoinPath(folder.Path(), "opened");
    // The script writes SDL_APP_NAME directly followed by the number of arguments, then the first
    // argument. The expected "1|" thus means one argument and no SDL_APP_NAME, although this
    // process sets it below.
    WriteFile(browser, "#!/bin/sh\nprintf '%s|%s' \"$SDL_APP_NAME$#\" \"$1\" >'" + opened + "'\n");
    chmod(browser.c_str(), 0700);
    mkfifo(opened.c_str(), 0600);  // reading it waits for the browser
    const ScopedSetting setting("VELLOA_BROWSER", browser),
        name("SDL_APP_NAME", "our name, not the browser's");

    // Quotes, "$(", ";" and "&" have to arrive unchanged in a single argument, which they would
    // not if a shell read the command. The scheme may be in capitals.
    for (const std::string url :
         {"https://localhost/a?b=$(touch%20x);'\"&c", "market://details?id=com.a", "HTTP://a/"}) {
        OpenUrl(url);
        EXPECT_EQ(ReadFile(opened), "1|" + url);
    }
    for (const std::string url : {"", "file:///etc/passwd", "javascript:alert(1)", "/etc/passwd", "--help",
                                  "mailto:a@b", "https://a b", "https://a\n"}) {
        // A plain local is enough here: a refused address is reported before OpenUrl returns.
        bool hasFailed = false;
        OpenUrl(url, [&] { hasFailed = true; });
        EXPECT_TRUE(hasFailed) << url;
    }
    for (const char* program : {"there is none", "false"}) {  // "false" ends with an error
        const ScopedSetting none("VELLOA_BROWSER", program);
        // These failures show only once the program is started or has ended, so the callback may
        // come later, and the promise waits for it. The limit of 60 seconds makes a lost callback
        // fail the test instead of hanging it.
        std::promise<void> failure;
        OpenUrl("https://localhost/", [&] { failure.set_value(); });
        EXPECT_EQ(failure.get_future().wait_for(std::chrono::seconds(60)), std::future_status::ready)
            << program;
    }
}

}  // namespace
}  // namespace engine
