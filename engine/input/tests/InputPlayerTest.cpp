/*
 * Checks how bindings turn the state of devices into actions such as Fire and Drive. Input goes
 * into the shared Devices object, Step runs one frame of the world, whose Input stage calls
 * Devices::NextFrame, and the tests then ask the player about an action. Devices and player are
 * both shared between tests, so the fixture's constructor resets the one and hands new settings to
 * the other before each test. Keys, pads and the custom controller can all feed the same action,
 * which is what many cases are about.
 */
#include <gmock/gmock.h>

#include "engine/input/InputPlayer.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

using testing::ElementsAre;

// The last name is missing from the settings on purpose: asking for it has to give false and 0.
const ActionName fire("Fire"), drive("Drive"), look("Look"), unknown("Dance");

struct InputPlayerTest : testing::Test {
    World world;
    Devices& devices = Devices::Get();
    InputPlayer& player = InputPlayer::Get();

    // NextFrame is part of the world's Input stage, so the tests only call Step. Reset comes
    // first, since keys held by the previous test could otherwise still be down in the shared
    // object.
    InputPlayerTest() {
        devices.Reset();
        world.Add(FrameStage::Input, {&devices, &Devices::NextFrame});
        player.Use(Settings());
    }

    // Builds a new object on each call, so a test may change its maps or damage its entries
    // without touching those of another.
    static std::shared_ptr<InputSettings> Settings() {
        auto settings = std::make_shared<InputSettings>();
        settings->actions = {{.id = 3, .name = "Fire"},
                             {.id = 5, .name = "Drive", .kind = ActionKind::Axis},
                             {.id = 9, .name = "Look", .kind = ActionKind::Axis}};
        // The place in this list is the index that SetAxis takes: Trigger is 0, Stick is 1.
        settings->controllers = {{"touchController", {"Trigger", "Stick"}}};
        // Tests rely on this order: maps[0] is the keyboard's, which names no controller or
        // category and is found under category 0, and maps[3] is the custom controller's. A
        // binding without a direction is positive, so W drives by 1 and S by -1.
        settings->maps = {
            {.assignable = true,
             .bindings = {{.action = "Fire", .key = Key::Space},
                          {.action = "Fire", .key = Key::F, .modifiers = KeyModifiers::Control},
                          {.action = "Drive", .key = Key::W},
                          {.action = "Drive", .direction = AxisDirection::Negative, .key = Key::S}}},
            {.controller = ControllerKind::Mouse,
             .category = 1,
             .bindings = {{.action = "Fire", .mouse = MouseElement::Left},
                          {.action = "Look", .mouse = MouseElement::X, .scale = 0.5f}}},
            {.controller = ControllerKind::Joystick,
             .bindings = {{.action = "Drive", .pad = PadElement::LeftY},
                          {.action = "Fire", .pad = PadElement::RightTrigger}}},
            {.controller = ControllerKind::Custom,
             .bindings = {{.action = "Fire", .element = "Trigger"},
                          {.action = "Drive", .element = "Stick"}}}};
        // A single rule for the mouse maps of category 1, switched off at first.
        settings->ruleSets = {
            {"MouseInputEnable", {{"BattleInputEnable", false, ControllerKind::Mouse, {1}}}}};
        // Checks names and ids, so it has to come after everything is filled in.
        settings->OnLoad();
        return settings;
    }

    void Step(double seconds = 0.02) { world.Step(seconds); }
    // Returns while the release still waits for the next Step. The press is therefore the current
    // frame's news right after the call.
    void Tap(Key key) {
        devices.Press(key);
        Step();
        devices.Release(key);
    }
};

TEST_F(InputPlayerTest, ReportsTheFramesInWhichAnActionBeginsAndEnds) {
    devices.Press(Key::Space);
    Step();
    EXPECT_TRUE(player.WentDown(fire) && player.IsHeld(fire));
    // A second source joins while Space holds the action, so the action doesn't begin anew. It
    // ends only when the last source lets go, and at 0.2 the trigger counts as released.
    devices.AddPad(1, "Pad");
    devices.MoveAxis(1, PadAxis::RightTrigger, 1);
    Step();
    EXPECT_FALSE(player.WentDown(fire)) << "it was held already";
    devices.Release(Key::Space);
    Step();
    EXPECT_TRUE(player.IsHeld(fire)) << "the trigger still holds it";
    devices.MoveAxis(1, PadAxis::RightTrigger, 0.2f);
    Step();
    EXPECT_TRUE(player.WentUp(fire));
    EXPECT_FALSE(player.IsHeld(fire));
    EXPECT_FALSE(player.IsHeld(unknown) || player.WentDown(unknown) || player.Axis(unknown) != 0);
}

TEST_F(InputPlayerTest, AKeyMeansNothingByItselfWhileItIsPartOfAChord) {
    ControllerMap* map = player.FindMap(ControllerKind::Keyboard, 0);
    // F alone now drives forward, while the settings bind Control with F to Fire, so one key has
    // two meanings.
    map->Create(5, AxisDirection::Positive, Key::F);
    devices.Press(Key::LeftControl);
    devices.Press(Key::F);
    Step();
    EXPECT_TRUE(player.WentDown(fire) && player.IsChord(Key::F));
    EXPECT_EQ(player.Axis(drive), 0);
    devices.Release(Key::LeftControl);
    // Control is up and F still down. Fire ends, but F must not begin to drive until it has been
    // released and pressed again.
    Step();
    EXPECT_FALSE(player.IsHeld(fire));
    EXPECT_EQ(player.Axis(drive), 0) << "the fingers leave the keys one after the other";
    devices.Release(Key::F);
    Step();
    devices.Press(Key::F);
    Step();
    EXPECT_EQ(player.Axis(drive), 1);
}

TEST_F(InputPlayerTest, CountsEachPairOfQuickPressesOnce) {
    std::vector<bool> doubled;
    // Each pause follows its press, so the presses are 0.12 s apart, but the sixth comes 0.52 s
    // after the fifth. The second and the fourth complete a pair; the third and the fifth begin a
    // new one.
    for (const double pause : {0.1, 0.1, 0.1, 0.1, 0.5, 0.1}) {
        Tap(Key::Space);
        doubled.push_back(player.WentDownTwice(fire));
        Step(pause);
    }
    EXPECT_THAT(doubled, ElementsAre(false, true, false, true, false, false)) << "the last came too late";
}

TEST_F(InputPlayerTest, CombinesAnAxisFromAllDevices) {
    devices.Press(Key::W);
    Step();
    EXPECT_EQ(player.Axis(drive), 1);
    player.FindController("touchController")->SetAxis(1, 0.5f);
    Step();
    EXPECT_EQ(player.Axis(drive), 1) << "never more than all";
    // A plain sum of both keys and the stick would be 1 - 1 + 0.5 = 0.5. The expected 0 fits a
    // forward side that is limited to 1 before the backward side is taken off.
    devices.Press(Key::S);
    Step();
    EXPECT_EQ(player.Axis(drive), 0);
    devices.Release(Key::W);
    devices.Release(Key::S);
    Step();
    EXPECT_EQ(player.Axis(drive), 0.5f);
    player.FindController("touchController")->SetAxis(1, 0);
    // No element has the index -1, so this has to change nothing; Drive is expected to be 0 below.
    player.FindController("touchController")->SetAxis(-1, 1);
    devices.AddPad(1, "Pad");
    devices.MoveAxis(1, PadAxis::LeftY, 0.05f);
    Step();
    EXPECT_EQ(player.Axis(drive), 0) << "sticks tremble";
    devices.MoveAxis(1, PadAxis::LeftY, -1);
    Step();
    EXPECT_EQ(player.Axis(drive), -1);
}

TEST_F(InputPlayerTest, TextEntryCapturesTheKeys) {
    devices.Press(Key::W);
    Step();
    devices.windowRequests.textEntry = true;
    // W is still down; text entry alone stops it from driving.
    Step();
    EXPECT_EQ(player.Axis(drive), 0);
    devices.Press(Key::Space);
    devices.Press(MouseButton::Left);
    player.FindController("touchController")->SetAxis(1, 1);
    Step();
    EXPECT_FALSE(player.IsHeld(fire));
    EXPECT_EQ(player.Axis(drive), 1) << "fingers still play";

    devices.windowRequests.textEntry = false;
    player.FindController("touchController")->SetAxis(1, 0);
    Step();
    EXPECT_FALSE(player.IsHeld(fire)) << "the key that ended it is still down";
    devices.Release(Key::Space);
    Step();
    devices.Press(Key::Space);
    Step();
    EXPECT_TRUE(player.WentDown(fire));
    // W has been down since before the text entry and was never pressed anew, so it still doesn't
    // drive.
    EXPECT_EQ(player.Axis(drive), 0);
}

TEST_F(InputPlayerTest, RulesSwitchMapsOnlyWhenTheyAreApplied) {
    devices.MoveMouse({}, {40, 0});
    Step();
    EXPECT_EQ(player.Axis(look), 0) << "off at first, as the settings say";
    MapRule* rule = player.FindRule("MouseInputEnable", "BattleInputEnable");
    ASSERT_TRUE(rule);
    rule->enabled = true;
    // Movement counts for one frame only, so each check needs a move of its own.
    devices.MoveMouse({}, {40, 0});
    Step();
    EXPECT_EQ(player.Axis(look), 0);
    player.ApplyRules();
    devices.MoveMouse({}, {40, 0});
    Step();
    // The movement of 40 times the binding's scale of 0.5.
    EXPECT_EQ(player.Axis(look), 20);
    EXPECT_FALSE(player.FindRule("MouseInputEnable", "None") || player.FindRule("None", "BattleInputEnable"));
}

TEST_F(InputPlayerTest, NoticesWhichControllerIsInUse) {
    struct Listener : Object {
        std::vector<ControllerKind> received;
        void Receive(ControllerKind kind) { received.push_back(kind); }
    } listener;
    // Touches count as the custom controller. This one begins before the listener is added, so its
    // beginning isn't recorded.
    devices.TouchDown(1, {});
    Step();
    player.LastActiveControllerChanged.Add(&listener, &Listener::Receive);
    devices.Press(Key::A);
    Step();
    // A frame in which the key is merely held must not report the keyboard again.
    Step();
    devices.Press(MouseButton::Right);
    Step();
    // The resting finger never took over from the keyboard or the mouse, but lifting it does.
    devices.TouchUp(1, {});
    Step();
    EXPECT_THAT(listener.received,
                ElementsAre(ControllerKind::Keyboard, ControllerKind::Mouse, ControllerKind::Custom));
}

TEST_F(InputPlayerTest, PlayersChangeTheirKeysAndKeepThem) {
    ControllerMap* map = player.FindMap(ControllerKind::Keyboard, 0);
    devices.Press(Key::K);
    devices.Press(Key::Space);
    Step();
    EXPECT_THAT(player.HeldKeys(), ElementsAre(Key::K, Key::Space));
    // Moves the binding of Space to K; 3 is the id of Fire. No binding is numbered 77, so the
    // second call returns false.
    EXPECT_TRUE(map->Replace(0, 3, AxisDirection::Positive, Key::K));
    EXPECT_FALSE(map->Replace(77, 3, AxisDirection::Positive, Key::K));
    const int added = map->Create(5, AxisDirection::Negative, Key::X);
    EXPECT_EQ(map->Bindings().back().id, added);
    devices.Release(Key::Space);
    devices.Press(Key::X);
    Step();
    EXPECT_TRUE(player.IsHeld(fire));
    EXPECT_EQ(player.Axis(drive), -1);

    const std::string stored = map->ToText();
    // Gives Fire back to Space, which was released above. K is still down but no longer bound.
    player.LoadDefaultMaps(ControllerKind::Keyboard);
    Step();
    EXPECT_FALSE(player.IsHeld(fire));
    player.ClearAssignableMaps(ControllerKind::Keyboard);
    EXPECT_FALSE(player.FindMap(ControllerKind::Keyboard, 0));
    EXPECT_EQ(player.AddMap(stored).ToText(), stored);
    Step();
    EXPECT_TRUE(player.IsHeld(fire));
    for (const char* damaged : {"", "{", "{}", "[1]"})
        EXPECT_THROW(player.AddMap(damaged), Error) << damaged;
    // The three maps of the other controllers and the one added back: the damaged texts left none
    // behind.
    EXPECT_EQ(player.Maps().size(), 4u);

    InputBehavior& feel = player.Behaviors()[0];
    feel.doublePressTime = 1;
    const std::string kept = feel.ToText();
    // Overwritten so that the 1 expected below can only come from the stored text.
    feel.doublePressTime = 0;
    feel.FromText(kept);
    EXPECT_EQ(feel.doublePressTime, 1);
}

TEST_F(InputPlayerTest, RejectsSettingsWithUnknownNames) {
    // Settings has already loaded the same object once without an error, so what OnLoad throws
    // here comes from the damage.
    const auto refuses = [](auto damage) {
        const auto settings = Settings();
        damage(*settings);
        EXPECT_THROW(settings->OnLoad(), Error);
    };
    refuses([](InputSettings& settings) { settings.maps[0].bindings[0].action = "Dance"; });
    refuses([](InputSettings& settings) { settings.maps[3].bindings[0].element = "Wheel"; });
    // Gives Drive the id of Fire; ids have to be unique.
    refuses([](InputSettings& settings) { settings.actions[1].id = 3; });
    // Without settings the player still has to answer: it isn't ready, and nothing is held.
    player.Use(nullptr);
    Step();
    EXPECT_FALSE(player.IsReady() || player.IsHeld(fire));
}

}  // namespace
}  // namespace engine
