/*
 * Checks the settings from both ends. SettingsWindowTest drives a whole game with playtest scripts
 * and then reads services, preferences and key maps, while StoredSettingsTest works on preferences
 * in a temporary profile folder, with objects added by hand. Some state, such as the device
 * description and the keyboard layout, is shared, so the tests that change it put it back.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/content/Content.h"
#include "engine/scene/World.h"
#include "engine/system/Device.h"
#include "engine/system/Preferences.h"
#include "game/model/IProfile.h"
#include "game/playtest/Playtest.h"
#include "game/settings/QualityManager.h"
#include "game/settings/Settings.h"
#include "game/settings/keyboard/KeyboardMaps.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/localization/Localizer.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// The general key comes first, and an emptied slot appears as Key::None instead of being left out.
// The action has to exist in the input settings, since its id is read straight from the result.
std::vector<Key> KeysOf(const ActionName& action, AxisDirection direction = AxisDirection::Positive) {
    const int id = InputPlayer::Get().Settings().Action(action.Text())->id;
    std::vector<Key> keys;
    for (const KeyboardMaps::ActionKeys& row : KeyboardMaps::GetAllMaps()) {
        if (row.actionId != id || row.direction != direction) continue;
        for (const InputBinding& binding : row.bindings)
            keys.push_back(binding.key);
    }
    return keys;
}

struct SettingsWindowTest : testing::Test {
    // Lines in before run ahead of start, for what must be set before the game comes up, such as
    // touch controls or the player's gold.
    void Open(const std::string& before = "") {
        test.Run(before + "\nstart\ntap MainMenu/Settings\nwait window = SettingsWindow");
    }
    VQ::Settings& Settings() { return test.Host().Get<VQ::Settings>(); }
    playtest::Playtest test;
};

// The edits span several tabs and one Apply covers them all. The script waits for the server's
// value before the restart, so what is read afterwards has been loaded again.
TEST_F(SettingsWindowTest, AppliedSettingsSurviveARestart) {
    Open();
    test.Run(R"(
        wait text:Music/Percent = "50%"
        drag Music/Slider -300 0
        wait text:Music/Percent = "0%"
        drag Sound/Slider -300 0
        tap Language/Next
        wait text:GeneralTab/Text = "Allgemein"
        tap Low
        tap ControlsTab
        drag Turret/Slider 300 0
        tap Mouse
        tap Invert
        tap KeysTab
        look settings-keys
        tap FirePrimary/General
        press W
        tap ControlsTab
        expect "*W: feuern*"
        tap OtherTab
        tap OnlyFlags
        tap Apply
        wait window = MainMenu
        wait server:LanguageIndex = 3
        expect server:AvatarOption = ShowOnlyFlags
        restart
    )");
    EXPECT_EQ(Settings().MusicVolume(), 0);
    EXPECT_EQ(Settings().SoundVolume(), 0);
    EXPECT_EQ(QualityManager::CurrentQualityLevel(), 0);
    EXPECT_EQ(Localizer::LanguageOfTexts(), LocalizationLanguage::German);
    EXPECT_EQ(Preferences::OfDevice().GetFloat("TurretRotationSensitivity"), 1);
    EXPECT_FALSE(test.Host().Get<IProfile>().MouseControlledCamera());
    EXPECT_THAT(KeysOf(KeymapActions::FIRE_PRIMARY), ElementsAre(Key::W));
    // W was the general forward key, so giving it to fire leaves that slot empty and the
    // alternative in place.
    EXPECT_THAT(KeysOf(KeymapActions::MOVE_FORWARD_BACKWARD), ElementsAre(Key::None, Key::Up));

    test.Run(R"(
        tap MainMenu/Settings
        wait window = SettingsWindow
        tap KeysTab
        expect text:MoveForward/General/Key = @lblEmpty
        tap ResetKeys
        tap @btnYes
        wait text:MoveForward/General/Key = "W"
    )");
}

// Three listening slots end in three ways: X is bound, Escape cancels and leaves the arrow, and a
// wait of 5.5 seconds outlasts the 5 second timeout, so Y comes too late. With nothing listening,
// the last Escape closes the window and drops the edits.
TEST_F(SettingsWindowTest, ClosingDropsTheEditsAndEscapeOnlyEndsListening) {
    Open();
    test.Run(R"(
        drag Sound/Slider -300 0
        tap Language/Previous
        tap Low
        tap KeysTab
        tap MoveBackward/General
        press X
        tap MoveForward/Alternative
        press Escape
        expect window = SettingsWindow
        expect text:MoveForward/Alternative/Key = "↑"
        tap MoveForward/General
        wait 5.5
        press Y
        expect text:MoveForward/General/Key = "W"
        press Escape
        wait window = MainMenu
    )");
    EXPECT_EQ(Settings().SoundVolume(), VQ::Settings::DEFAULT_SOUND_VOLUME);
    EXPECT_NE(Settings().GraphicsLevel(), GraphicsLevel::LowQuality);
    EXPECT_EQ(Localizer::LanguageOfTexts(), LocalizationLanguage::English);
    // X was in the map in use as soon as it was pressed, so S here shows that closing undid a live
    // change, not just a pending one.
    EXPECT_THAT(KeysOf(KeymapActions::MOVE_FORWARD_BACKWARD, AxisDirection::Negative),
                ElementsAre(Key::S, Key::Down));
}

TEST_F(SettingsWindowTest, TheTouchControlsAreRestoredOnlyAfterAQuestion) {
    Open("touch");
    const auto stored = [] { return Preferences::OfDevice().GetFloat("TurretRotationSensitivity"); };
    test.Run(R"(
        tap ControlsTab
        drag Turret/Slider 300 0
        tap Apply
        tap MainMenu/Settings
        tap ControlsTab
        tap ResetTouch
        tap @btnNo
    )");
    EXPECT_EQ(stored(), 1);
    // No Apply follows: the confirmed reset stores the value by itself, and the default is below
    // the 1 that the drag had left.
    test.Run("tap ResetTouch\ntap @btnYes");
    EXPECT_LT(stored(), 1);
}

TEST_F(SettingsWindowTest, KeysAreNamedAsOnTheKeyboard) {
    Open("language French");
    test.Run("tap KeysTab\nexpect text:TurnLeft/General/Key = \"A\"");
    // A copy of the American names with one entry changed: the physical key A is still bound, but
    // its label must follow the layout and read Q.
    std::vector<std::string> azerty = Devices::AmericanLayout();
    azerty[static_cast<std::size_t>(Key::A)] = "Q";
    Devices::Get().UseLayout(azerty);
    test.Run(R"(
        expect text:TurnLeft/General/Key = "Q"
        expect text:TurnLeft/Alternative/Key = "←"
        tap MoveForward/General
        press RightShift
        wait text:MoveForward/General/Key = "Maj droite"
        tap MoveForward/General
        press Keypad5
        wait text:MoveForward/General/Key = "Num 5"
    )");
    Devices::Get().UseLayout(Devices::AmericanLayout());
}

// The first name is refused and costs nothing, the second takes the gold from 15 to 5, a price of
// 10, and the third can't be paid with the 5 left, so the old name stays. Control and A select the
// old text, so the second name replaces it.
TEST_F(SettingsWindowTest, ANewNicknameIsPaidForOnce) {
    Open("player Gold 15");
    test.Run(R"(
        allow "InternalInvalidNickname"
        tap Nickname/Name
        press End
        type " has a name that is too long"
        tap Apply
        wait message = @lblBadNickName
        press Return
        expect gold = 15
        tap Nickname/Name
        hold LeftControl
        press A
        release LeftControl
        type "Sniper-King-🔥🔥🔥🔥🔥🔥🔥🔥"
        tap Apply
        wait window = MainMenu
        expect name = "Sniper-King-🔥🔥🔥🔥🔥🔥🔥🔥"
        expect gold = 5
        remember old name
        tap MainMenu/Settings
        wait window = SettingsWindow
        tap Nickname/Name
        type "Y"
        tap Apply
        wait @btnOk
        expect name = $old
    )");
}

/// Without the game: only the stored preferences and the input settings.
struct StoredSettingsTest : testing::Test {
    StoredSettingsTest() {
        UseProfileFolder(folder.Path());
        InputPlayer::Get().Use(content.Resource<InputSettings>("input/InputSettings"));
    }
    // Runs before the members are destroyed, so the profile folder is switched away while the
    // temporary one still exists.
    ~StoredSettingsTest() override { UseProfileFolder(""); }

    TemporaryFolder folder;
    World world;
    Content content;
    LogRecorder log;
};

TEST_F(StoredSettingsTest, DamagedValuesFallBackWithOneLogLine) {
    // 9 is outside the levels and "loud" is no number, while 0.25 is valid and has an exact binary
    // form, so it can be compared with EXPECT_EQ.
    Preferences::OfDevice().SetInt("GraphicsLevel", 9);
    Preferences::OfDevice().SetText("MusicVolume", "loud");
    Preferences::OfDevice().SetFloat("SoundVolume", 0.25f);
    const auto& settings = SceneObject::Create("Settings").Add<VQ::Settings>();
    EXPECT_LT(settings.GraphicsLevel(), GraphicsLevel::UltraQuality);
    EXPECT_EQ(settings.MusicVolume(), VQ::Settings::DEFAULT_MUSIC_VOLUME);
    EXPECT_EQ(settings.SoundVolume(), 0.25f);
    EXPECT_EQ(log.Lines().size(), 1u) << log.Text();

    // An empty text, JSON cut short, and well-formed JSON for category 7, where the editable map
    // has category 0.
    for (const char* damaged : {"", "{\"bindings\": [", "{\"category\": 7, \"bindings\": []}"}) {
        log.Clear();
        Preferences::OfDevice().SetText(KeyboardMaps::GetControllerMapPlayerPrefsKey(), damaged);
        KeyboardMaps::LoadAllMaps();
        KeyboardMaps::LoadAllMaps();  // finds the defaults stored
        EXPECT_THAT(KeysOf(KeymapActions::FIRE_PRIMARY), ElementsAre(Key::Space));
        // One line for two loads: the first logs the failure and stores the defaults, so the
        // second has nothing to report.
        EXPECT_EQ(log.Lines().size(), 1u) << log.Text();
    }
}

TEST_F(StoredSettingsTest, GraphicsLevelAppliesWithoutASettingsWindow) {
    Preferences::OfDevice().SetInt("GraphicsLevel", 1);
    SceneObject& services = SceneObject::Create("Services");
    services.Add<VQ::Settings>();
    services.Add<QualityManager>();
    world.Step(0.02);
    EXPECT_EQ(QualityManager::CurrentQualityLevel(), 1);
}

TEST_F(StoredSettingsTest, KeysOfAnOlderVersionAreCarriedOver) {
    // It had fire, on two keys, and an action that has gone; R now belongs to a new one.
    Preferences::OfDevice().SetText(KeyboardMaps::GetControllerMapPlayerPrefsKey(),
                                    R"({"bindings": [{"action": 0, "key": "F"}, {"action": 0, "key": "R"},
                                                    {"action": 99, "key": "W"}]})");
    KeyboardMaps::LoadAllMaps();
    EXPECT_THAT(log.Text(), HasSubstr("Keymap Actions lists are different!"));
    log.Clear();
    // The first load stored the migrated map, so this one finds matching actions and logs nothing.
    KeyboardMaps::LoadAllMaps();
    EXPECT_EQ(log.Text(), "");
    EXPECT_THAT(KeysOf(KeymapActions::FIRE_PRIMARY), ElementsAre(Key::F, Key::R));
    EXPECT_THAT(KeysOf(KeymapActions::CRUISE_CONTROL), ElementsAre(Key::None));
    // The stored W belonged to action 99, which has no defaults, so it is dropped and forward
    // keeps its W.
    EXPECT_THAT(KeysOf(KeymapActions::MOVE_FORWARD_BACKWARD), ElementsAre(Key::W, Key::Up));
}

TEST_F(StoredSettingsTest, TheDefaultLevelFollowsTheDevice) {
    auto& settings = SceneObject::Create("Settings").Add<VQ::Settings>();
    const auto real = Device();
    Device().kind = DeviceKind::Handheld;
    using enum GraphicsLevel;
    // The sizes sit on either side of two limits: 700 is still low, 701 to 2000 medium, and 2001
    // begins normal.
    for (const auto& [megabytes, level] :
         {std::pair(700, LowQuality), {701, MediumQuality}, {2000, MediumQuality}, {2001, NormalQuality}}) {
        Device().memoryMegabytes = megabytes;
        settings.SetDefaultGraphicsLevel();
        EXPECT_EQ(settings.GraphicsLevel(), level) << megabytes;
    }
    Device().kind = DeviceKind::Desktop;
    // Ultra HD has four times the pixels, 8294400 against 2073600, which moves the integrated UHD
    // 620 from normal to low but leaves the GTX 1660 at high.
    constexpr int kFullHd = 1920 * 1080, kUltraHd = 3840 * 2160;
    const struct {
        const char* gpu;
        int version, pixels;
        ::GraphicsLevel level;
    } kDesktops[] = {{"NVIDIA GeForce GTX 1660/PCIe/SSE2", 32, kUltraHd, HighQuality},
                     {"AMD Radeon RX 6600 (radeonsi, navi23)", 32, kFullHd, HighQuality},
                     {"Mesa Intel(R) Arc(tm) A770 Graphics (DG2)", 32, kFullHd, HighQuality},
                     {"Mesa Intel(R) Arc(tm) Graphics (MTL)", 32, kFullHd, NormalQuality},
                     {"Mesa Intel(R) UHD Graphics 620 (KBL GT2)", 32, kFullHd, NormalQuality},
                     {"Mesa Intel(R) UHD Graphics 620 (KBL GT2)", 32, kUltraHd, LowQuality},
                     {"Mesa Intel(R) HD Graphics 4000 (IVB GT2)", 30, kFullHd, MediumQuality},
                     {"Mesa Intel(R) HD Graphics 4000 (IVB GT2)", 30, kUltraHd, LowQuality}};
    for (const auto& desktop : kDesktops) {
        Device().graphicsName = desktop.gpu;
        Device().shaderLevel = desktop.version;
        Device().screenPixels = desktop.pixels;
        settings.SetDefaultGraphicsLevel();
        EXPECT_EQ(settings.GraphicsLevel(), desktop.level) << desktop.gpu << ", " << desktop.pixels;
    }
    Device().hasGpu = false;
    settings.SetDefaultGraphicsLevel();
    EXPECT_EQ(settings.GraphicsLevel(), LowQuality);
    // Device() is shared, so the copy taken at the start goes back.
    Device() = real;
}

}  // namespace
