// Another player's vehicle, as this client shows it.
#include "engine/rooms/RoomClient.h"
#include "game/app/Events.h"
#include "game/app/tests/EventLog.h"
#include "game/audio/tests/AudioTest.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/hud/indicators/TankIndicator.h"
#include "game/hud/indicators/TankIndicators.h"
#include "game/settings/Settings.h"
#include "game/ui/widgets/SimpleProgressBar.h"
#include "game/vehicle/tests/shared/ProvingGround.h"
#include "game/vehicle/turret/ITurretController.h"
#include "game/weapons/DamageEvent.h"
#include "game/weapons/Shell.h"

namespace {

using namespace engine;

// A second client joins the battle as a guest, and its tank is the copy under test. The script
// commands go to whichever client was last named with "as", while the C++ calls work on this one.
struct Copies : ProvingGround {
    void SetUp() override {
        EnterBattle("data options GameData/respawnTime 30");
        test.Run("as guest\nstart\ninclude parts/enter-battle\nwait 1");
        test.Run("put -41 1 -92.5 24\nwait 2");  // with a clear run ahead, which not every spawn point has
        // With exactly two vehicles, and mine having entered first, the last in the list is the
        // guest's.
        ASSERT_EQ(BattleController::vehicles->GetAllVehiclesCount(), 2);
        copy = BattleController::vehicles->GetAllVehicles().back();
    }
    Handle<VehicleController> copy;
};

TEST_F(Copies, FollowTheirOwnerSmoothlyAndObeyNobodyElse) {
    ASSERT_TRUE(copy->IsAvailable() && !copy->IsMine());
    const Vector3 start = Position(*copy);
    // The copy needs this time to reach full speed, as it is shown with a delay.
    test.Run("hold W\nwait 1.6");
    for (int frame = 0; frame < 15; ++frame) {
        const Vector3 before = Position(*copy);
        RunFrames(1);
        const float speed = Distance(Position(*copy), before) / playtest::Client::kFrameSeconds;
        // Each frame is checked on its own: between 0.4 and 1.6 times the full speed. A frame
        // without movement, or one that makes up for it with a double step, fails, though the
        // average would be right.
        EXPECT_NEAR(speed, copy->MaxSpeed(), copy->MaxSpeed() * 0.6f);
    }
    test.Run("release W\nwait 2");
    EXPECT_GT(Distance(Position(*copy), start), 10);

    // The wait of 2 s above lets the copy catch up with its owner, so a later change of position
    // can't be the rest of the drive.
    const Vector3 parked = Position(*copy);
    EventLog<PlayerEvent> respawns(EventId::VehicleRespawned);
    // The call comes from this client, which doesn't own the tank. It must neither raise the event
    // nor move the copy.
    copy->MakeRespawn(At(20, 0, 0), {}, true);
    Run(1);
    EXPECT_TRUE(respawns.events.empty());
    EXPECT_LT(Distance(Position(*copy), parked), 0.5f);
}

TEST_F(Copies, InterpolateStatesAndSnapToARespawn) {
    // Feeds the copy one state as if it had come from its owner that many seconds ago, and applies
    // it at once without running a frame. The order of the values is that of the stream: position,
    // rotation, velocity, availability, turret.
    const auto receive = [&](double secondsAgo, float x, float turretYaw, bool available) {
        StateStream stream(Value::List({At(x, 0, 0), Quaternion(), Vector3(), available, turretYaw}));
        copy->OnRealtimeSerializeView(stream,
                                      {copy->PlayerId(), RoomClient::Current().NetworkTime() - secondsAgo});
        copy->MoveClone();
    };
    // Copies are shown 0.6 s behind.
    receive(0.7, 10, 350, true);
    EXPECT_EQ(Position(*copy).x, 10) << "no extrapolation";
    // The moment shown, 0.6 s ago, is halfway between the two states, hence x 15. The turret goes
    // from 350 to 30 through 0, which is 40 degrees, and half of that leads to 10.
    receive(0.5, 20, 30, true);
    EXPECT_NEAR(Position(*copy).x, 15, 0.01f);
    EXPECT_NEAR(copy->TurretController()->RotationAngle(), 10, 0.1f) << "the shorter way";

    receive(0.05, 20, 30, false);
    EXPECT_TRUE(copy->IsVisible()) << "until its death is announced, which may come later";
    copy->Explode();
    // The state says that the tank is available, but after the explosion only an announced respawn
    // may show it again.
    receive(0, 20, 30, true);
    EXPECT_FALSE(copy->IsVisible()) << "until its respawn is";

    test.Run("put -41 1 -92.5 24");
    ASSERT_TRUE(test.Host().RunUntil([&] { return copy->IsAvailable(); }));
    EXPECT_NEAR(Position(*copy).x, -41, 0.5f) << "it doesn't slide there";

    // A single such state left the copy visible above. A run of them has to hide it even though no
    // death was announced.
    for (int state = 0; state < 20; ++state)
        receive(0, 20, 30, false);
    EXPECT_FALSE(copy->IsVisible()) << "it has died before this client was told of deaths";
}

TEST_F(Copies, MoveSmoothlyOnASlowAndLossyConnection) {
    // Both ends get the poor line, and the watch starts only after it has settled. Holding W and D
    // drives in a circle, so the direction changes all the time and a wrong guess of it would show
    // as a jump.
    test.Run("line 200 5\nas host\nline 200 5\nwait 2\nwatch-jumps\nas guest\nhold W\nhold D\nwait 8");
    // A copy that stands still would pass the check for jumps without proving anything.
    EXPECT_GT(copy->CurrentSpeed(), 1);
    // A run of lost states may hold it still for a frame, which is 0.3 m at this speed.
    test.Run("as host\nexpect largest-jump < 0.5");
}

TEST_F(Copies, ShowTheirDamageToWhoeverComesBack) {
    const int id = copy->PlayerId();
    // Takes a share of the full armour from the copy by a report to its owner, then cuts this
    // client's line long enough to drop it from the battle, and waits until it fights again.
    const auto lose = [&](float share) {
        const int damage = static_cast<int>(static_cast<float>(copy->MaxArmor()) * share);
        Dispatcher::Send(EventId::ShellHit, DamageEvent{id, damage, Mine().PlayerId()},
                         Dispatcher::ToSpecific, id);
        test.Run("as host\nwait 1\nline 0 100\nwait 6\nline 0 0\nwait fighting = 1 within 20");
        test.Run("put -35 1 -79 204\nwait 1");  // in front of him
        // Coming back builds the vehicles anew, so the old handle can't be used any more and the
        // copy is looked up by its id.
        copy = BattleController::vehicles->TryGetVehicle(id);
    };
    World::Current().Find<VQ::Settings>()->SetGraphicsLevel(GraphicsLevel::NormalQuality);
    TankIndicators& indicators = *World::Current().Find<TankIndicators>();
    lose(0.7f);
    ASSERT_TRUE(indicators.TryGetIndicator(id));
    const auto* bar = indicators.TryGetIndicator(id)->GetObject().GetInChildren<SimpleProgressBar>();
    EXPECT_NEAR(bar->Progress(), 0.3f, 0.01f);
    EXPECT_TRUE(copy->EffectsPoint()->Find("Smoke")->IsActive());

    // The full armour is more than the 0.3 that is left, so this kills it.
    lose(1);
    EXPECT_FALSE(indicators.TryGetIndicator(id)) << "a dead one has no name plate";
}

TEST_F(Copies, HitWhomTheirBarrelReachesInto) {
    World::Current().Find<VQ::Settings>()->SetGraphicsLevel(GraphicsLevel::NormalQuality);
    test.Run("as host\nput -39.2 1 -88.5 24\nwait 2\nas guest");
    // My tank stands so close that the muzzle is inside it. The shot must therefore start
    // somewhere other than at the muzzle, or the shell would begin beyond the surface that it
    // should hit.
    EXPECT_NE(copy->ShotOrigin(), copy->ShotPoint()->Position());
    Dispatcher::Send(EventId::StartBurstFire, ShotEvent{copy->PlayerId(), GunShellInfo::ShellType::Usual});
    const auto shells = [] { return World::Current().FindAll<Shell>(true); };
    ASSERT_TRUE(test.Host().RunUntil([&] { return !shells().empty(); }));
    RunFrames(2);
    const SceneObject& shell = shells()[0]->GetObject();
    // An inactive shell has finished its flight, and the distance below tells that it ended at my
    // tank and not behind it.
    EXPECT_FALSE(shell.IsActive());
    EXPECT_LT(Distance(Position(*copy), shell.Position()), 3) << "it has flown on";
}

TEST_F(Copies, SoundWhereTheyHit) {
    World::Current().Find<VQ::Settings>()->SetGraphicsLevel(GraphicsLevel::NormalQuality);
    const auto shoot = [&] {
        Dispatcher::Send(EventId::StartBurstFire,
                         ShotEvent{copy->PlayerId(), GunShellInfo::ShellType::Usual});
        Run(0.3);
    };
    // My tank is put on the line along which the copy faces, so its shots meet it.
    test.Run("as host\nput -37 1 -84 24\nwait 2");
    shoot();
    EXPECT_FALSE(IsPlaying("Hit") || IsPlaying("GroundHit")) << "it may have missed where it was fired";
    // This report stands for the one that follows a confirmed hit. Only now may the hit be heard,
    // and once.
    Dispatcher::Send(EventId::ShellHit, DamageEvent{Mine().PlayerId(), 10, copy->PlayerId()});
    Run(0.1);
    EXPECT_EQ(Playing("Hit").size(), 1u);

    // My tank leaves and a third player takes its place before the gun, so this client now only
    // watches.
    test.Run("put -60 1 -60 0\nas third\nstart\ninclude parts/enter-battle\nput -37 1 -84 24\nwait 3");
    shoot();
    EXPECT_EQ(Playing("Hit").size(), 1u) << "a bystander hears it too";
    EXPECT_FALSE(IsPlaying("GroundHit"));
}

TEST_F(Copies, IgnoreForgedStates) {
    // The forged place is far from where the copy is parked, so a state that was accepted would
    // show in the position.
    const Vector3 parked = Position(*copy), here = At(0, 0, 0);
    // Each entry breaks one thing: size, NaN, a rotation of length 0, one whose squared length
    // overflows, velocity, an infinite angle, a missing value, a wrong type, and no list at all.
    const Value forgeries[] = {Value::List({Vector3{1e30f, 0, 0}, Quaternion(), Vector3(), true, 0.0f}),
                               Value::List({Vector3{0, NAN, 0}, Quaternion(), Vector3(), true, 0.0f}),
                               Value::List({here, Quaternion{0, 0, 0, 0}, Vector3(), true, 0.0f}),
                               Value::List({here, Quaternion{3e38f, 3e38f, 0, 0}, Vector3(), true, 0.0f}),
                               Value::List({here, Quaternion(), Vector3{0, 0, -3e38f}, true, 0.0f}),
                               Value::List({here, Quaternion(), Vector3(), true, INFINITY}),
                               Value::List({here, Quaternion(), Vector3(), true}),
                               Value::List({here, 5}),
                               Value("state")};
    for (const Value& values : forgeries) {
        StateStream stream(values);
        // The time lies 1 s back, further than the 0.6 s by which copies are shown late, so an
        // accepted state would not have to wait for its moment.
        copy->OnRealtimeSerializeView(stream, {copy->PlayerId(), RoomClient::Current().NetworkTime() - 1});
        copy->MoveClone();
        // The difference of the two addresses is the index of the entry, which names the one that
        // failed.
        EXPECT_LT(Distance(Position(*copy), parked), 0.1f) << &values - forgeries;
        EXPECT_LT(Length(copy->Velocity()), 1) << &values - forgeries;
    }

    // A forged time moves the copy at worst; the next second of the stream replaces it.
    for (const double time : {1e300, -1e300}) {
        StateStream stream(Value::List({here, Quaternion(), Vector3(), true, 0.0f}));
        copy->OnRealtimeSerializeView(stream, {copy->PlayerId(), time});
        Run(1.5);
        EXPECT_LT(Distance(Position(*copy), parked), 0.1f) << time;
    }
}

}  // namespace
