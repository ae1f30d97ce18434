/*
 * Feeds simulated device input through the game's own input settings and reads the resulting
 * actions from InputWrapper. A change is read after the next world.Step, which runs
 * Devices::NextFrame.
 */
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/KeymapTouchJoystickHandler.h"
#include "game/ui/tests/ScreenTest.h"

using namespace engine;
using namespace KeymapActions;

namespace {

/// With the game's own input settings.
struct InputTest : testing::Test {
    InputTest() {
        world.Add(FrameStage::Input, {&devices, &Devices::NextFrame});
        InputPlayer::Get().Use(content.Resource<InputSettings>("input/InputSettings"));
    }
    // Devices outlives the test, so pads and pressed buttons must not be left for the next one.
    ~InputTest() override { devices.Reset(); }

    World world;
    Content content;
    Devices& devices = Devices::Get();
};

TEST_F(InputTest, APadDrivesAndFiresAndTheMouseOnlyWhileItIsAllowed) {
    devices.AddPad(1, "pad");
    devices.MoveAxis(1, PadAxis::LeftY, 1);
    devices.MoveAxis(1, PadAxis::RightTrigger, 1);
    world.Step(0.02);
    EXPECT_FLOAT_EQ(InputWrapper::GetAxis(MOVE_FORWARD_BACKWARD), 1);
    EXPECT_TRUE(InputWrapper::GetButtonDown(FIRE_PRIMARY));

    // Removing the pad must also release its trigger, or FIRE_PRIMARY would still be held below.
    devices.RemovePad(1);
    devices.Press(MouseButton::Left);
    world.Step(0.02);
    EXPECT_FALSE(InputWrapper::GetButton(FIRE_PRIMARY));
    InputWrapper::ApplyMouseBattleInputRules(true);
    world.Step(0.02);
    EXPECT_TRUE(InputWrapper::GetButton(FIRE_PRIMARY));
}

TEST_F(InputTest, TheTouchJoystickHasADeadZoneAndReachesFullSpeed) {
    SceneObject& object = SceneObject::Create("Joystick");
    object.Add<UIRect>();
    object.Add<TouchJoystick>().horizontal.SetElementId(InputWrapper::TouchController()->Element("Move X"));
    auto& handler = object.Add<KeymapTouchJoystickHandler>();
    // Below 0.25 the axis stays at 0. From there the value is halved, so 0.79 gives 0.395, but at
    // 0.8 it passes unscaled: -0.8 stays -0.8.
    handler.SetDeadZone(0.25f, true);
    handler.SetSensitivity(0.5f, true);
    for (const auto& [raw, steering] :
         {Vector2{0.24f, 0}, {0.25f, 0.125f}, {0.79f, 0.395f}, {-0.8f, -0.8f}}) {
        object.Get<TouchJoystick>()->onValueChanged({raw, 0});
        world.Step(0.02);
        EXPECT_FLOAT_EQ(InputWrapper::GetAxis(TURN_LEFT_RIGHT), steering) << raw;
    }
}

}  // namespace
