// The vehicle on the stage and the camera around it, in the real game.
#include <gtest/gtest.h>

#include "engine/graphics/Renderer.h"
#include "game/hangar/camera/HangarCameraController.h"
#include "game/hangar/shops/VehicleShop.h"
#include "game/hangar/stage/HangarVehicle.h"
#include "game/playtest/Playtest.h"
#include "game/vehicle/bodykits/BodykitController.h"

using namespace engine;

namespace {

// The helpers search the current world on each call instead of keeping a reference, so they still
// find the right object after a "restart" or a change of vehicle. They dereference what they find,
// so a test must run "start" before it uses them.
struct StageTest : testing::Test {
    static HangarCameraController& Rig() { return *World::Current().Find<HangarCameraController>(); }
    static SceneObject& Eye() { return *Rig().GetObject().Find("Camera"); }
    static HangarVehicle& Vehicle() { return *World::Current().Find<HangarVehicle>(); }
    static SceneObject& Part(std::string_view path) { return *Vehicle().Bodykit()->GetObject().Find(path); }

    playtest::Playtest test;
};

TEST_F(StageTest, ADragOrbitsWithinThePitchLimitsAndTheWheelZoomsIn) {
    test.Run("start\nwait 3");
    const float yaw = Rig().GetObject().EulerAngles().y;
    // The yaw is compared with DeltaAngle, so passing through zero does no harm: from 3 to 350
    // degrees counts as -13, not 347.
    test.Host().Stroke({600, 500}, {400, 500});
    EXPECT_LT(DeltaAngle(yaw, Rig().GetObject().EulerAngles().y), -5);

    // This stroke is meant to run into the pitch limit, and the wait lets the motion settle, so
    // the check reads the limit of 2 degrees and not the length of the stroke.
    test.Host().Stroke({640, 200}, {640, 600});
    test.Run("wait 3");
    EXPECT_NEAR(Rig().GetObject().EulerAngles().x, 2, 0.1) << "the camera stays above the floor";

    const float depth = Eye().LocalPosition().z;
    Devices::Get().TurnWheel({0, 1});
    test.Run("wait 1");
    // Zooming in raises the local z, which is why the minimum distance is an upper bound here.
    EXPECT_GT(Eye().LocalPosition().z, depth);
    EXPECT_LE(Eye().LocalPosition().z, Vehicle().CamParams()->minDistanceToVehicle);
}

TEST_F(StageTest, TheCameraReachesAModuleFromTheFarSideAndReturnsHome) {
    test.Run("start\nwait 3");
    const Vector3 home = Rig().GetObject().Position();
    // Home is read before this turn. A yaw of 270 makes the camera start its way to the engine
    // from the far side.
    Rig().GetObject().SetRotation(Quaternion::Euler(8, 270, 0));
    test.Run("tap Modules\ntap List/Engine");
    // Waiting for the state, not for a fixed time, matters because the distance below means
    // nothing while the camera still moves.
    ASSERT_TRUE(test.Host().RunUntil([] { return Rig().State() == HangarCameraController::States::Still; }));
    EXPECT_LT(Distance(Eye().Position(), Vehicle().CamParams()->LookPoints()->Engine->Position()), 0.15f);
    EXPECT_TRUE(Part("EngineBlock").IsActive());

    test.Run("tap Back\nwait 5");
    EXPECT_EQ(Rig().State(), HangarCameraController::States::Orbiting);
    EXPECT_EQ(Rig().GetObject().Position(), home);
    EXPECT_FALSE(Part("EngineBlock").IsActive());
}

TEST_F(StageTest, ADeliveredModuleShowsOnTheModelOfItsOwnVehicleOnly) {
    test.Run("start\ntap Modules\ntap Buy\nwait Deliver");
    // Buying alone must not change the model: the part appears after the delivery, and step B
    // stays hidden because step A was the one bought.
    EXPECT_FALSE(Part("Body/Turret/Cannon/01_gun_step_A").IsActive());
    test.Run("tap Deliver\nwait Buy");
    EXPECT_TRUE(Part("Body/Turret/Cannon/01_gun_step_A").IsActive());
    EXPECT_FALSE(Part("Body/Turret/Cannon/01_gun_step_B").IsActive());

    test.Run("tap Back\ntap Vehicles\ntap btnVehicle_02\nwait 1");
    EXPECT_EQ(Vehicle().IdFromObjectName(), 2);
    // Vehicle 2 has a step A of its own, which would be active here if the delivery had been
    // applied to the wrong vehicle.
    EXPECT_FALSE(Part("Body/Turret/Cannon/02_gun_step_A").IsActive());
}

TEST_F(StageTest, APrizeIsPutOnAndNewsOfTheVehicleEndNoTrial) {
    test.Run(R"(
        data economy wheel/weights {"3": 1}
        start
        tap Offers/Wheel
        tap Spin
        wait Take
        tap Take
        tap Close
        wait 0.5
    )");
    EXPECT_EQ(Vehicle().Bodykit()->CurrentCamoId(), 11);
    test.Run("tap Camouflage\nexpect Renting\ntap Back");

    test.Run("restart\ntap Camouflage\ntap btnBodykit_2\nwait 0.5");
    // Sent by hand while camouflage 2 is being tried on; handling the news must not put the
    // installed one back.
    Dispatcher::Send(EventId::VehiclesUpgradesReceived,
                     EventInfo_SimpleEvent());  // such as with a new module
    test.Run("wait 0.5");
    EXPECT_EQ(Vehicle().Bodykit()->CurrentCamoId(), 2);
}

TEST_F(StageTest, AVehicleThatIsComingSoonIsASilhouette) {
    test.Run("data tanks 1/comingSoon 1\nstart\ntap Vehicles\ntap btnVehicle_02\nwait ComingSoon\nwait 1");
    EXPECT_EQ(Vehicle().BodyRenderer()->SharedMaterial()->Shader(),
              VehicleShop::Instance->ComingSoonMaterial()->Shader());
}

TEST_F(StageTest, ASeasonalObjectFollowsItsSwitchInTheOffers) {
    test.Run("start");
    EXPECT_FALSE(Vehicle().Bodykit()->HasSpecialObjects());
    test.Run("data options DiscountOfferItems/isNewYear true\nrestart");
    // An assertion, because the next line reads element 0. The restart comes first so that the
    // changed option is read.
    ASSERT_TRUE(Vehicle().Bodykit()->HasSpecialObjects());
    EXPECT_EQ(Vehicle().Bodykit()->SpecialObjectTransforms()[0]->Parent(), &Part("Body"));
}

}  // namespace
