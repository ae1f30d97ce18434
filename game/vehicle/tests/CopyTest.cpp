// Another player's vehicle, as this client shows it.
#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/vehicle/tests/shared/ProvingGround.h"
#include "game/vehicle/turret/ITurretController.h"

namespace {

using namespace engine;

struct Copies : ProvingGround {
    void SetUp() override {
        EnterBattle();
        test.Run("as guest\nstart\ninclude parts/enter-battle\nwait 1");
        test.Run("put -41 1 -92.5 24\nwait 2");  // with a clear run ahead, which not every spawn point has
        ASSERT_EQ(BattleController::vehicles->GetAllVehiclesCount(), 2);
        copy = BattleController::vehicles->GetAllVehicles().back();
    }
    Handle<VehicleController> copy;
};

TEST_F(Copies, FollowTheirOwnerSmoothlyAndObeyNobodyElse) {
    ASSERT_TRUE(copy->IsAvailable() && !copy->IsMine());
    const Vector3 start = Position(*copy);
    test.Run("hold W\nwait 1.2");
    for (int frame = 0; frame < 15; ++frame) {
        const Vector3 before = Position(*copy);
        RunFrames(1);
        const float speed = Distance(Position(*copy), before) / playtest::Client::kFrameSeconds;
        EXPECT_NEAR(speed, copy->MaxSpeed(), copy->MaxSpeed() * 0.6f);
    }
    test.Run("release W\nwait 1.5");
    EXPECT_GT(Distance(Position(*copy), start), 10);

    const Vector3 parked = Position(*copy);
    EventLog<EventInfo_I> respawns(EventId::VehicleRespawned);
    copy->MakeRespawn(At(20, 0, 0), {}, true);
    Run(1);
    EXPECT_TRUE(respawns.events.empty());
    EXPECT_LT(Distance(Position(*copy), parked), 0.5f);
}

TEST_F(Copies, InterpolateStatesAndSnapToARespawn) {
    const auto receive = [&](double secondsAgo, float x, float turretYaw, bool available) {
        StateStream stream(Value::List({At(x, 0, 0), Quaternion(), Vector3(), available, turretYaw}));
        copy->OnRealtimeSerializeView(stream,
                                      {copy->PlayerId(), RoomClient::Current().NetworkTime() - secondsAgo});
        copy->MoveClone();
    };
    // The templates show copies 0.2 s behind.
    receive(0.3, 10, 350, true);
    EXPECT_EQ(Position(*copy).x, 10) << "no extrapolation";
    receive(0.1, 20, 30, true);
    EXPECT_NEAR(Position(*copy).x, 15, 0.01f);
    EXPECT_NEAR(copy->TurretController()->RotationAngle(), 10, 0.1f) << "the shorter way";

    receive(0.05, 20, 30, false);
    EXPECT_FALSE(copy->IsVisible());
    receive(0, 90, 0, true);
    copy->MoveClone();
    EXPECT_EQ(Position(*copy).x, 90);

    copy->Explode();
    receive(0, 90, 0, true);
    EXPECT_FALSE(copy->IsAvailable()) << "a stale state does not revive it";

    StateStream malformed(Value::List({At(0, 0, 0), 5}));
    EXPECT_THROW(copy->OnRealtimeSerializeView(malformed, {}), Error);
}

}  // namespace
