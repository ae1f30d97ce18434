/*
 * Exercises the battle interface's layout editor with scripts and simulated fingers in a running
 * game. Most tests edit or store a layout, reopen the editor or restart into a battle, and read
 * positions back from the elements, so the layout passes through the preferences in between. One
 * test instead sets positions directly in a battle and changes the screen size.
 */
#include "engine/input/Devices.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/UIRect.h"
#include "engine/system/Preferences.h"
#include "game/hud/layout/BattleInterfaceAgent.h"
#include "game/hud/tests/HudTest.h"

namespace {

using engine::Vector2;

struct LayoutTest : HudTest {
    void OpenEditor() { test.Run("tap EditLayout\nwait window = BattleInterfacePage"); }
    // Looks the element up afresh on each call, so the same name works before and after a restart
    // or a reopened editor.
    static BattleInterfaceAgent& Element(const std::string& name) {
        return *playtest::FindElements("Layout/" + name).at(0)->Get<BattleInterfaceAgent>();
    }
    /// Two fingers on the empty middle of the screen, at each of these distances in turn.
    void Pinch(std::initializer_list<float> distances) {
        auto& devices = engine::Devices::Get();
        devices.TouchDown(1, {500, 250});
        // The second finger lands at the first distance, so the first move leaves the gap as it
        // is. The list must not be empty, since its first and last items are read.
        devices.TouchDown(2, {500 + *distances.begin(), 250});
        for (const float distance : distances) {
            devices.TouchMove(2, {500 + distance, 250});
            test.Run("wait 0.1");
        }
        devices.TouchUp(1, {500, 250});
        devices.TouchUp(2, {500 + *std::rbegin(distances), 250});
        test.Run("wait 0.1");
    }
};

TEST_F(LayoutTest, WhatIsSavedShowsInTheNextBattle) {
    test.Run("touch\nstart\ntap MainMenu/Settings");
    OpenEditor();
    const Vector2 standard = Element("Minimap").Position();
    test.Run("drag Layout/Minimap -200 -100");
    const Vector2 moved = Element("Minimap").Position();
    EXPECT_LT(moved.x, standard.x - 150);
    // The gap passes through zero, which must not spoil the scale, and ends four times as wide as
    // it began, yet the scale stops at 2.
    Pinch({100, 0, 100, 400});
    EXPECT_EQ(Element("Minimap").Scale().x, 2);
    // Closing the gap from 200 to 150 takes the scale from 2 to 2 * 150 / 200 = 1.5.
    Pinch({200, 150});
    EXPECT_EQ(Element("Minimap").Scale().x, 1.5f);

    test.Run("tap Save\nwait window = SettingsWindow");
    OpenEditor();
    // Reset shows the defaults in the editor at once, but with No on the way out the saved layout
    // stays, so the battle below has the moved Minimap.
    test.Run("tap Reset");
    EXPECT_EQ(Element("Minimap").Position(), standard);
    test.Run(
        "tap BattleInterfacePage/Back\ntap No\nwait window = SettingsWindow\nrestart\ninclude "
        "parts/enter-battle");
    EXPECT_LT(Distance(Element("Minimap").Position(), moved), 0.01f);
    EXPECT_EQ(Element("Minimap").Scale().x, 1.5f);
}

TEST_F(LayoutTest, NothingLeavesAScreenOfAnotherShape) {
    EnterBattle("touch");
    const auto isWhole = [](const char* name) {
        const engine::UIRect& rect = engine::UIRect::Of(Element(name));
        const engine::Rect own = rect.ScreenRect();
        // The intersection cuts off what sticks out of the parent, so a smaller result means that
        // a part is lost. Half a unit is left for rounding.
        const engine::Rect shown = Intersection(own, rect.Parent()->ScreenRect());
        return std::abs(shown.width - own.width) < 0.5f && std::abs(shown.height - own.height) < 0.5f;
    };
    Element("Fire").SetPosition({-1150, 90});  // as a left-hander wants it
    Element("Minimap").SetPosition({-1100, -600});
    EXPECT_TRUE(isWhole("Fire") && isWhole("Minimap"));
    const Vector2 fire = engine::UIRect::Of(Element("Fire")).AnchoredPosition();
    // From 16:9 to 4:3 at the same height. The shown place may shift to fit, while Position()
    // keeps the player's choice, so the old width brings back the old place.
    engine::InterfaceLoop::SetScreenSize({960, 720});
    test.Run("wait 0.2");
    EXPECT_TRUE(isWhole("Fire") && isWhole("Minimap"));
    EXPECT_EQ(Element("Fire").Position(), (Vector2{-1150, 90})) << "that is what would be saved";
    engine::InterfaceLoop::SetScreenSize({1280, 720});
    test.Run("wait 0.2");
    EXPECT_EQ(engine::UIRect::Of(Element("Fire")).AnchoredPosition(), fire);
}

TEST_F(LayoutTest, TheQuickChatOpensInTheColumnOfTheFeed) {
    test.Run("start\ntap MainMenu/Settings");
    OpenEditor();
    test.Run(
        "drag Layout/Feed 800 -200\ntap Save\nrestart\ninclude parts/enter-battle\npress T\nwait Thanks");
    const auto screenRect = [](const char* name) {
        return engine::UIRect::Of(*playtest::FindElements(name).at(0))->ScreenRect();
    };
    // The feed was dragged 800 to the right, so the chat's phrases must open in the last third of
    // the screen.
    EXPECT_GT(screenRect("Thanks").x, screenRect("Layout").width * 2 / 3);
}

TEST_F(LayoutTest, ADamagedLayoutKeepsTheDefaults) {
    test.Run("allow \"Error while parsing BattleInterFaceAgents\"\nstart\ntap MainMenu/Settings");
    OpenEditor();
    const Vector2 standard = Element("Minimap").Position();
    // In turn: broken JSON, an object in place of the list, a list with a stray number and
    // unusable values, and a list whose unknown id 99 must not stop the good entry after it.
    const std::pair<const char*, Vector2> cases[] = {
        {"[{", standard},
        {R"({"id": "5"})", standard},
        {R"([7, {"id": "5", "PositionV2": {"x": "a", "y": 1}, "Scale": {"x": 0, "y": 0, "z": 0}}])",
         standard},
        {R"([{"id": 99}, {"id": 5, "PositionV2": {"x": -300, "y": -200.5}}])", {-300, -200.5f}},
    };
    for (const auto& [stored, position] : cases) {
        // Leaving and reopening the editor makes it read the stored text again, which is why it
        // has to be open before the first round.
        test.Run("tap BattleInterfacePage/Back\nwait window = SettingsWindow");
        engine::Preferences::OfDevice().SetText(BattleInterfaceAgent::KEY_SAVE_LOAD, stored);
        OpenEditor();
        EXPECT_EQ(Element("Minimap").Position(), position) << stored;
        EXPECT_EQ(Element("Minimap").Scale().x, 1) << stored;
    }
}

}  // namespace
