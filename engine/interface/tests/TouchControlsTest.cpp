/*
 * Presses on-screen buttons and a joystick with simulated fingers and checks what the input
 * actions report. The fixture hands the shared InputPlayer settings in which one map ties three
 * actions to the elements of a touch controller. The widgets write to those elements by index and
 * the tests read them back by action, so both ends must agree on the order of the elements. Events
 * go into devices first, and Frames() has to run before their effect is checked.
 */
#include <gmock/gmock.h>

#include "engine/interface/ScrollView.h"
#include "engine/interface/TouchControls.h"
#include "engine/interface/tests/Screen.h"

namespace engine {
namespace {

const ActionName fire("Fire"), turn("Turn"), drive("Drive");

struct TouchControlsTest : ScreenTest {
    InputPlayer& player = InputPlayer::Get();

    TouchControlsTest() {
        auto settings = std::make_shared<InputSettings>();
        settings->actions = {
            {.id = 0, .name = "Fire"}, {.id = 1, .name = "Turn"}, {.id = 2, .name = "Drive"}};
        // The place in this list is the number that SetElementId takes: Fire is 0, X is 1 and Y is
        // 2.
        settings->controllers = {{"touchController", {"Fire", "X", "Y"}}};
        settings->maps = {{.controller = ControllerKind::Custom,
                           .bindings = {{.action = "Fire", .element = "Fire"},
                                        {.action = "Turn", .element = "X"},
                                        {.action = "Drive", .element = "Y"}}}};
        settings->OnLoad();
        player.Use(settings);
    }
};

TEST_F(TouchControlsTest, ButtonsAreHeldByOneFinger) {
    auto& button = AddWidget<TouchButton>({0, 0, 100, 100});
    button.target.SetElementId(0);
    devices.TouchDown(1, {50, 50});
    Frames();
    EXPECT_TRUE(player.WentDown(fire)) << "in the very frame of the touch";
    devices.TouchMove(1, {400, 50});
    // Finger 1 has slid off the button but still owns it, so a second finger that comes and goes
    // must not release it.
    devices.TouchDown(2, {50, 50});
    Frames();
    devices.TouchUp(2, {50, 50});
    Frames();
    EXPECT_TRUE(player.IsHeld(fire));
    // Disabling lets go at once, although finger 1 is still down.
    button.SetInteractable(false);
    Frames();
    EXPECT_TRUE(player.WentUp(fire));
    devices.TouchUp(1, {400, 50});
    devices.TouchDown(3, {50, 50});
    Frames();
    EXPECT_FALSE(player.IsHeld(fire) || button.IsHeld());
}

TEST_F(TouchControlsTest, ButtonsStayHeldWhenTheyLieOnSomethingThatCanBeDragged) {
    ScrollView& area = AddWidget<ScrollView>({0, 0, 500, 500});
    auto& button = AddWidget<TouchButton>({0, 0, 100, 100}, UIRect::Of(area.GetObject()));
    button.target.SetElementId(0);
    devices.TouchDown(1, {50, 50});
    Frames();
    // Forty pixels would be a drag for the area beneath; the button has to keep the finger.
    devices.TouchMove(1, {50, 90});
    Frames();
    EXPECT_TRUE(player.IsHeld(fire));
    devices.TouchUp(1, {50, 90});
    Frames();
    EXPECT_FALSE(player.IsHeld(fire));
}

TEST_F(TouchControlsTest, JoysticksFollowTheirFingerAndSpringBack) {
    struct Listener : Object {
        std::vector<Vector2> received;
        void Receive(Vector2 value) { received.push_back(value); }
    } listener;
    auto& stick = AddWidget<TouchJoystick>({0, 0, 200, 200});
    stick.horizontal.SetElementId(1);
    stick.vertical.SetElementId(2);
    stick.onValueChanged.Add({&listener, &Listener::Receive});
    devices.TouchDown(1, {150, 100});
    Frames();
    // The stick is 200 wide with its centre at 100, so a finger at 150 gives (150 - 100) / 100 =
    // 0.5.
    EXPECT_EQ(player.Axis(turn), 0.5f);
    devices.TouchMove(1, {100, 900});
    Frames();
    EXPECT_EQ(player.Axis(turn), 0);
    // The finger is 800 above the centre, far outside the stick, and the value stops at 1.
    EXPECT_EQ(player.Axis(drive), 1);
    stick.vertical.SetElementId(-1);  // somebody else writes it from now on
    player.FindController("touchController")->SetAxis(2, 0.25f);
    devices.TouchUp(1, {100, 900});
    Frames();
    // Springing back must not write to an element that the stick has given up, or this would be 0.
    EXPECT_EQ(player.Axis(drive), 0.25f);
    EXPECT_EQ(stick.Value(), Vector2());
    EXPECT_THAT(listener.received, testing::ElementsAre(Vector2{0.5f, 0}, Vector2{0, 1}, Vector2{}));
}

}  // namespace
}  // namespace engine
