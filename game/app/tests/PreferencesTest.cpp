/*
 * Tests stored preferences in three layers: single values, registered items that copy between
 * variables and the storage, and cache entries with an expiry time. They share
 * Preferences::Current(), so a test can plant or inspect a value beneath the layer it checks.
 * Items are loaded by Initialize, saved when WentToBattle is sent and saved again by Dispose.
 */
#include <gmock/gmock.h>

#include "engine/base/DateTime.h"
#include "engine/base/Json.h"
#include "engine/base/tests/LogRecorder.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "game/app/Dispatcher.h"
#include "game/app/preferences/CacheManager.h"
#include "game/app/preferences/PlayerPrefsController.h"

using engine::Preferences;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class PreferencesTest : public testing::Test {
protected:
    PreferencesTest() { engine::UseProfileFolder(folder.Path()); }
    // This body runs before the members are destroyed, so the profile has left the folder by the
    // time the folder goes.
    ~PreferencesTest() override { engine::UseProfileFolder(""); }

    engine::TemporaryFolder folder;
    PlayerPrefsController prefs;
};

TEST_F(PreferencesTest, StoresStringsIntsAndFloats) {
    prefs.SavePrefs("level", 3);
    prefs.SavePrefs("volume", 0.5f);
    prefs.SavePrefs("name", std::string("Ann"));
    EXPECT_EQ(prefs.LoadPrefs("level", 1), 3);
    EXPECT_EQ(prefs.LoadPrefs("volume", 0.f), 0.5f);
    EXPECT_EQ(prefs.LoadPrefs<std::string>("name", ""), "Ann");
    EXPECT_EQ(prefs.LoadPrefs("missing", 7), 7);

    engine::LogRecorder log;
    // A double can't be stored. Saving and loading each log a line, nothing is written, and
    // loading returns the given default.
    prefs.SavePrefs("real", 1.0);
    EXPECT_EQ(prefs.LoadPrefs("real", 2.0), 2.0);
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("Type double is not valid"), HasSubstr("double")));
    EXPECT_FALSE(Preferences::Current().Has("real"));
    prefs.DeletePrefs("level");
    EXPECT_EQ(prefs.LoadPrefs("level", 1), 1);
}

TEST_F(PreferencesTest, ItemsStayInSyncWithTheirValues) {
    using Ids = std::vector<int>;
    Ids ids{1};
    // The converters are deliberately not inverses: three ids become "+++", while "++" becomes {5,
    // 5}. The values thus show which direction ran.
    const auto toText = [](const Ids& all) { return std::string(all.size(), '+'); };
    const auto toIds = [](const std::string& text) { return Ids(text.size(), 5); };
    // The flag lets the item take part in the automatic loading and saving. The returned function
    // reads the current value.
    const auto getter = prefs.AddItem<Ids, std::string>(
        "ids", true, [&] { return ids; }, toText, [&](const Ids& loaded) { ids = loaded; }, toIds);
    int manual = 1;
    const auto same = [](const int& value) { return value; };
    prefs.AddItem<int, int>(
        "manual", false, [&] { return manual; }, same, {}, same);
    EXPECT_THROW((prefs.AddItem<int, int>("manual", false, {}, same, {}, same)), engine::Error);
    // A vector is no storable type, which gives an empty function, whereas the repeated name above
    // throws.
    EXPECT_FALSE((prefs.AddItem<int, Ids>("list", false, {}, {}, {}, {})));

    Preferences::Current().SetText("ids", "++");
    prefs.Initialize();
    EXPECT_THAT(ids, ElementsAre(5, 5));

    ids = {1, 2, 3};
    Dispatcher::Send(EventId::WentToBattle);
    EXPECT_EQ(prefs.Item("ids").GetStringFromPrefs(), "+++");
    EXPECT_EQ(getter().size(), 3);
    EXPECT_FALSE(Preferences::Current().Has("manual"));
    prefs.Item("manual").LoadFromPrefs();  // has no setter
    EXPECT_EQ(manual, 1);

    ids = {1};
    prefs.Dispose();
    EXPECT_EQ(prefs.LoadPrefs<std::string>("ids", ""), "+");
    // Removes the registration and leaves the stored value alone.
    prefs.DeleteItem("ids");
    EXPECT_THROW(prefs.Item("ids"), engine::Error);
    EXPECT_TRUE(Preferences::Current().Has("ids"));
}

TEST_F(PreferencesTest, CorruptItemDoesNotAffectOthers) {
    int level = 1;
    const auto same = [](const int& value) { return value; };
    // Serves as both converters, so the item fails on loading and on saving. Nothing is stored
    // under its name, yet loading already fails.
    const auto fail = [](const int&) -> int { throw engine::Error("damaged"); };
    prefs.AddItem<int, int>(
        "broken", true, [] { return 0; }, fail, [](const int&) {}, fail);
    prefs.AddItem<int, int>(
        "level", true, [&] { return level; }, same, [&](const int& loaded) { level = loaded; }, same);
    Preferences::Current().SetInt("level", 3);
    engine::LogRecorder log;
    prefs.Initialize();
    EXPECT_EQ(level, 3);
    level = 4;
    Dispatcher::Send(EventId::WentToBattle);
    EXPECT_EQ(Preferences::Current().GetInt("level"), 4);
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("loading the preference broken"),
                                         HasSubstr("saving the preference broken")));
    // The lambdas refer to locals that prefs outlives, so it is disposed of while they still
    // exist.
    prefs.Dispose();
}

TEST_F(PreferencesTest, LateRegistrationLoadsTheStoredValue) {
    prefs.Initialize();
    Preferences::Current().SetInt("level", 3);
    int level = 1;
    const auto same = [](const int& value) { return value; };
    // After Initialize, registering loads at once and level becomes 3. Otherwise Dispose would
    // overwrite the stored 3 with 1.
    prefs.AddItem<int, int>(
        "level", true, [&] { return level; }, same, [&](const int& loaded) { level = loaded; }, same);
    prefs.Dispose();
    EXPECT_EQ(Preferences::Current().GetInt("level"), 3);
}

TEST_F(PreferencesTest, CacheEntriesExpire) {
    const std::vector<std::byte> data{std::byte{1}, std::byte{0}, std::byte{255}};
    const double now = engine::DateTime::UtcNow().ToUnix();
    CacheManager::ClearOutdatedCache();
    EXPECT_FALSE(Preferences::Current().Has("expirationData"));

    // The lifetime is in hours: 2 ends 7200 seconds from now, and -1 has already expired.
    CacheManager::Add("good", data, 2);
    CacheManager::Add("old", data, -1);
    EXPECT_NEAR(engine::ParseJson(Preferences::Current().GetText("expirationData"))["good"].ToDouble(),
                now + 7200, 5);
    engine::LogRecorder log;
    // An occupied key gives a warning and keeps its old bytes, as the comparison with data below
    // confirms.
    CacheManager::Add("good", {}, 2);
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("overwrite existing PlayerPrefs key \"good\"!")));

    CacheManager::ClearOutdatedCache();
    EXPECT_FALSE(Preferences::Current().Has("old"));
    EXPECT_TRUE(CacheManager::Check("good"));
    EXPECT_EQ(CacheManager::Get("good"), data);

    Preferences::Current().SetText("forgotten", "x");
    // A value without an expiry time doesn't count as cached, and checking it also deletes it.
    EXPECT_FALSE(CacheManager::Check("forgotten"));
    EXPECT_FALSE(Preferences::Current().Has("forgotten"));
    CacheManager::Delete("good");
    EXPECT_FALSE(CacheManager::Check("good"));
}

}  // namespace
