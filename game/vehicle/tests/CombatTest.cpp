// Aiming, shells, damage and effects.
#include "engine/graphics/Camera.h"
#include "engine/rooms/RoomClient.h"
#include "engine/services/Signals.h"
#include "game/app/Events.h"
#include "game/app/tests/EventLog.h"
#include "game/audio/tests/AudioTest.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/score/PlayerStat.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/vehicle/aiming/AimingController.h"
#include "game/vehicle/bodykits/BodykitController.h"
#include "game/vehicle/tests/shared/ProvingGround.h"
#include "game/vehicle/turret/ITurretController.h"
#include "game/vehicle/turret/TurretBehaviours.h"
#include "game/weapons/DamageEvent.h"
#include "game/weapons/Shell.h"
#include "game/weapons/ShellHitDispatcher.h"

namespace {

using namespace engine;
using Combat = ProvingGround;
using ShellType = GunShellInfo::ShellType;
using Parameter = VehicleEffect::ParameterType;
using Modifier = VehicleEffect::ModifierType;

// Reports damage straight to the game without a shell, so the amount doesn't depend on aim, armour
// side or flight time.
void Damage(const VehicleController& victim, int damage, int attackerId) {
    Dispatcher::Send(EventId::VehicleTakesDamage, DamageEvent{victim.PlayerId(), damage, attackerId});
}

// Fills in the fields that these tests don't vary. The values are matched by position, so they
// must follow the order of the fields in VehicleEffect.
VehicleEffect Effect(Parameter parameter, Modifier modifier, float value, float seconds) {
    return {0, parameter, modifier, value, seconds, 0, BonusType::Consumable, IEIcon::None, 0};
}

// What the room is told about the local player, as opposed to what the tank itself holds. It is a
// reference into the live properties, so it is read at once and not kept for a later comparison.
const Value& Published(std::string_view key) {
    return RoomClient::Current().LocalPlayer()->properties[key];
}

TEST_F(Combat, FiresWithinTwoFramesReloadsAndKills) {
    // The short respawn time serves the last part of the test, in which my own tank dies and comes
    // back.
    EnterBattle("data options GameData/respawnTime 1");
    TankControllerVL& enemy = AddEnemy(At(0, 0, 60), 90);
    EventLog<WeaponEvent> shots(EventId::MyVehicleShots);
    EventLog<KillEvent> kills(EventId::VehicleKilled);
    const Weapon& gun = Mine().GetWeapon(ShellType::Usual);

    devices.Press(MouseButton::Left);
    RunFrames(2);
    EXPECT_EQ(shots.events.size(), 1u);
    devices.Release(MouseButton::Left);
    test.Run("wait 1\npress Space");
    EXPECT_EQ(shots.events.size(), 1u) << "it is still reloading";
    // ROF counts shots per minute, so 60 / ROF is the whole reload in seconds. About 1.1 s of it
    // have passed since the shot: at a ROF of 10 about 4.9 s would be left of 6.
    EXPECT_NEAR(gun.ReloadRemainingSeconds(), 60 / Mine().ROF() - 1.1f, 0.2f);
    EXPECT_LT(enemy.Armor(), enemy.MaxArmor());

    test.Run("press Space 9");
    EXPECT_EQ(shots.events.size(), 1u) << "each shot needs a press of its own";

    // The limit of 12 ends the loop even if the shots stop doing damage. The count of kills below
    // then fails, and the test doesn't hang.
    for (int shot = 0; shot < 12 && enemy.IsAvailable(); ++shot) {
        ASSERT_TRUE(test.Host().RunUntil([&] { return gun.IsReloaded(); }));
        test.Run("press Space\nwait 1");
    }
    ASSERT_EQ(kills.events.size(), 1u);
    EXPECT_EQ(kills.events[0].victimId, enemy.PlayerId());
    EXPECT_EQ(Mine().Statistics()->kills, 1);
    EXPECT_FALSE(Mine().TargetAimed());
    // The argument true also finds inactive shells, so those waiting for reuse are counted. A new
    // object for each shot would exceed 2 after this many.
    EXPECT_LE(World::Current().FindAll<Shell>(true).size(), 2u) << "shells are pooled";

    ASSERT_TRUE(test.Host().RunUntil([&] { return gun.IsReloaded(); }));
    // The gun is fired just before the death, so it would still be reloading at the respawn if the
    // respawn didn't reset it.
    test.Run("press Space");
    Dispatcher::Send(EventId::VehicleKilled, KillEvent{Mine().PlayerId(), enemy.PlayerId()});
    // The death needs these frames to take effect. Without them the tank would still be available
    // and the wait below would end at once.
    RunFrames(2);
    ASSERT_TRUE(test.Host().RunUntil([] { return Mine().IsAvailable(); }));
    RunFrames(2);
    EXPECT_TRUE(gun.IsReloaded()) << "whoever comes back can fire at once";
}

TEST_F(Combat, ShellsDoNoDamageToTeamMates) {
    EnterBattle("", "mode Team");
    TankControllerVL& target = AddEnemy(At(0, 0, 30), 90);
    const int myTeam = Mine().data.teamId;
    // The team mate comes first because the target's armour is not restored between the passes.
    // The second shot, which must do damage, also proves that the first one was well aimed.
    for (const bool isMate : {true, false}) {
        target.data.teamId = isMate ? myTeam : 1 - myTeam;
        ASSERT_TRUE(test.Host().RunUntil([] { return Mine().GetWeapon(ShellType::Usual).IsReloaded(); }));
        test.Run("press Space\nwait 1");
        EXPECT_EQ(target.Armor() == target.MaxArmor(), isMate);
    }
}

TEST_F(Combat, ShellsDoMoreDamageToTurretAndBack) {
    EnterBattle();
    TankControllerVL& target = AddEnemy(At(0, 0, 30));
    // Returns the armour lost to one shot. Waiting for the reload first makes sure that the press
    // really fires, and the target is put back each time so that only its yaw differs.
    const auto damageAt = [&](float yaw) {
        Put(target, At(0, 0, 30), yaw);
        const int before = target.Armor();
        EXPECT_TRUE(test.Host().RunUntil([] { return Mine().GetWeapon(ShellType::Usual).IsReloaded(); }));
        test.Run("press Space\nwait 1");
        return before - target.Armor();
    };
    // At yaw 180 the target faces my tank at the origin, at yaw 0 it shows its back. The front is
    // the measure for the other two hits.
    const int front = damageAt(180);
    EXPECT_GT(front, 0);
    EXPECT_GT(damageAt(0), front * 3 / 2) << "the back";
    // The wall is 1.3 high and stands 4 before the target, so it covers the hull and leaves the
    // turret free. The target faces front again, so any extra damage comes from the turret.
    AddBlock(At(0, 0.65f, 26), {10, 1.3f, 1});
    EXPECT_GT(damageAt(180), front * 3 / 2) << "the turret, above a wall";
}

TEST_F(Combat, AShotThroughTheGunSightHardlyMovesTheView) {
    EnterBattle();
    test.Run("press MouseRight\nwait 1");
    // Follows a fixed point 100 ahead, in fractions of the view's height, so the result doesn't
    // depend on the window's size.
    const auto heightInView = [] { return Camera::Main()->WorldToViewport(At(0, 2, 100)).y; };
    const float before = heightInView();
    EventLog<WeaponEvent> shots(EventId::MyVehicleShots);
    test.Run("press Space");
    float largestJump = 0;
    for (int frame = 0; frame < 20; ++frame) {
        RunFrames(1);
        largestJump = std::max(largestJump, std::abs(heightInView() - before));
    }
    EXPECT_EQ(shots.events.size(), 1u);
    // Some recoil has to stay visible: the view must jump by more than 0.5% of its height, but by
    // less than 4%.
    EXPECT_GT(largestJump, 0.005f);
    EXPECT_LT(largestJump, 0.04f);
}

TEST_F(Combat, AHitSoundsOnceAndUnlikeAMiss) {
    EnterBattle();
    TankControllerVL& enemy = AddEnemy(At(0, 0, 30));
    EventLog<ShotEvent> misses(EventId::VehicleShotMissed);
    // The 0.45 s give the shell time to cover the 30 to the enemy, while the sound of the hit is
    // still playing.
    test.Run("wait 1\npress Space\nwait 0.45");
    EXPECT_EQ(Playing("Hit").size(), 1u) << "the report to the victim's owner comes back here";
    EXPECT_TRUE(!IsPlaying("GroundHit") && misses.events.empty());
    // The enemy goes behind my tank and a wall takes its place at the same distance, so the second
    // shot hits something that is no vehicle.
    Put(enemy, At(0, 0, -30));
    AddBlock(At(0, 2, 30), {10, 4, 1});
    // The wait lets the gun reload and the first hit's sound end. Otherwise the check that no hit
    // is playing would fail on the old sound.
    test.Run("wait 4\npress Space\nwait 0.3");
    EXPECT_TRUE(IsPlaying("GroundHit") && !IsPlaying("Hit"));
    EXPECT_EQ(misses.events.size(), 1u);
}

TEST_F(Combat, ModulesAndPaintBoughtInTheHangarCountInBattle) {
    // The second script runs in the hangar before the battle starts. It buys a module and rents a
    // camouflage and a decal, and each changes a different parameter, so the checks below can tell
    // them apart.
    EnterBattle("player Silver 5000",
                "tap Modules\ntap Buy\nwait Deliver\ntap Deliver\nwait Buy\ntap Back\n"
                "tap Camouflage\ntap btnBodykit_2\ntap Act\nwait Renting\ntap Back\n"
                "tap Decals\ntap Act\nwait Renting\ntap Back");
    using enum VehicleInfo::VehicleParameter;
    const VehicleInfo::Parameters& base = Mine().VehicleInfo().baseParams;
    // Attack is a whole number, and the product with 1.06 seldom is, hence the tolerance of 1.
    EXPECT_NEAR(Mine().Attack(), base[Damage] * 1.06f, 1) << "the gun's first step";
    EXPECT_NEAR(Mine().ROF(), base[RoF] * 1.01f, 0.01f) << "decal 1";
    EXPECT_EQ(Mine().MaxArmor(), base[Armor]);
    // The other players only know the published value, so it has to include the module too.
    EXPECT_EQ(Published("at").ToInt(), Mine().Attack());
    EXPECT_EQ(Mine().BodykitController()->CurrentCamoId(), 2);
    EXPECT_EQ(Mine().BodykitController()->CurrentDecalId(), 1);

    test.Run("hold W\nwait 2");
    // The catalogue's speed is in other units than MaxSpeed, and speedRatio converts between them.
    const float baseSpeed = base[Speed] / GameData::speedRatio;
    EXPECT_NEAR(Mine().MaxSpeed(), baseSpeed * 1.02f, 0.01f) << "camouflage 2";
    EXPECT_NEAR(Mine().CurrentSpeed(), Mine().MaxSpeed(), 0.3f);
}

TEST_F(Combat, AimsAtEveryVehicleAboveBelowAndNotThroughCover) {
    EnterBattle();
    for (const auto& [id, info] : GameData::vehicleInfos) {
        TankControllerVL& enemy = AddEnemy(At(0, 0, 50), 0, id);
        for (const float distance : {8.0f, 120.0f}) {
            // The sideways shift and a yaw that differs with the id keep the aim from depending on
            // a target that stands exactly in line.
            Put(enemy, At(0.5f, 0, distance), 30.0f * id);
            EXPECT_EQ(Mine().Target(), &enemy) << id << " at " << distance;
        }
        // Each vehicle leaves the line of fire before the next one comes, or the nearer of the two
        // might be aimed at.
        Put(enemy, At(-100, 0, 10.0f * id - 80));
    }

    TankControllerVL& far = AddEnemy(At(0, 0, 80));
    // The log starts when the far tank is already there, so it only holds the change of target:
    // first the near one is aimed at, then the far one is let go.
    EventLog<TargetEvent> aimed(EventId::TargetAimed);
    TankControllerVL& near = AddEnemy(At(0, 0, 40));
    ASSERT_EQ(aimed.events.size(), 2u);
    EXPECT_TRUE(aimed.events[0].targetId == near.PlayerId() && aimed.events[0].isAimed);
    EXPECT_TRUE(aimed.events[1].targetId == far.PlayerId() && !aimed.events[1].isAimed);
    EXPECT_TRUE(near.IsMarked() && !far.IsMarked());

    // The wall stands between my tank and both enemies, and reaches up to 4. The target must be
    // dropped, and the shot must end at the wall.
    SceneObject& wall = AddBlock(At(0, 2, 20), {10, 4, 1});
    test.Run("wait 0.2\npress Space\nwait 1");
    EXPECT_EQ(Mine().TargetId(), -1);
    EXPECT_EQ(near.Armor(), near.MaxArmor());
    wall.DestroyNow();

    // The ledge's top is at 11.5 + 0.5 = 12, just where the near tank is put. The far tank moves
    // aside so that it can't be chosen instead.
    AddBlock(At(0, 11.5f, 40), {4, 1, 3});
    Put(near, At(0, 12, 40), 90);
    Put(far, At(50, 0, 80));
    test.Run("wait 4\npress Space\nwait 1");
    EXPECT_LT(near.Armor(), near.MaxArmor()) << "the gun elevates by itself";
}

TEST_F(Combat, AHitScanShotDamagesAtOnceOrReportsAMiss) {
    EnterBattle();
    TankControllerVL& enemy = AddEnemy(At(0, 0, 60), 90);
    EventLog<ShotEvent> misses(EventId::VehicleShotMissed);
    // The qualified name calls the base class's version even where a derived class overrides it.
    // That one hits by a ray, with no shell in flight, so the damage is checked without running a
    // frame.
    ASSERT_TRUE(Mine().TankController::PrimaryFire());
    EXPECT_LT(enemy.Armor(), enemy.MaxArmor());
    EXPECT_FALSE(Mine().TankController::PrimaryFire()) << "reloading";
    EXPECT_TRUE(misses.events.empty());

    // The first shot has already done damage, so the second is compared with this value and not
    // with the maximum.
    const int armor = enemy.Armor();
    AddBlock(At(0, 2, 20), {10, 4, 1});
    // Five seconds let the gun reload and the new wall take effect, so the next shot is refused by
    // nothing but has its ray blocked.
    Run(5);
    ASSERT_TRUE(Mine().TankController::PrimaryFire());
    EXPECT_EQ(enemy.Armor(), armor);
    EXPECT_EQ(misses.events.size(), 1u);
}

TEST_F(Combat, TheCannonPitchesToItsTargetAndBack) {
    EnterBattle();
    AddBlock(At(0, 11.5f, 40), {4, 1, 3});
    TankControllerVL& enemy = AddEnemy(At(0, 12, 40), 90);
    ASSERT_EQ(Mine().Target(), &enemy);
    // The controller gets signals of its own. The type of signal is declared before the controller
    // and the behaviour that depend on them are set up.
    Signals signals(nullptr);
    signals.Declare<PositionFocusedSignal>();
    AimingController aiming(Mine(), test.Host().Get<IProfile>(), {}, signals);
    aiming.Initialize();
    TurretCannonAimingBehaviour pitch(aiming);
    pitch.Initialize(*Mine().TurretController());
    // Runs 30 frames, one second. In each the controller aims first and the behaviour then moves
    // the cannon by the result. The forward vector has length 1, so the arcsine of its y is the
    // elevation.
    const auto elevationAfterASecond = [&] {
        for (int frame = 0; frame < 30; ++frame) {
            RunFrames(1);
            aiming.Aiming();
            pitch.Execute();
        }
        return std::asin(Mine().Turret()->Find("Cannon")->Forward().y) * kDegrees;
    };
    EXPECT_NEAR(elevationAfterASecond(), 15, 1);
    // Straight to the side the enemy is no longer in front of the gun, so the cannon has to return
    // to level and not keep its last angle.
    Put(enemy, At(50, 0, 0));
    EXPECT_NEAR(elevationAfterASecond(), 0, 0.1f);
}

TEST_F(Combat, TurretFollowsTheMouse) {
    EnterBattle();
    test.Run("mouse 400 0\nwait 2");
    const float cameraYaw = Camera::Main()->GetObject().EulerAngles().y;
    EXPECT_GT(cameraYaw, 20);
    // The hull still points along z here, so the turret's angle can be compared with the camera's
    // yaw. After the hull has turned, the check below uses the turret's yaw in the world.
    EXPECT_NEAR(Mine().TurretController()->RotationAngle(), cameraYaw, 1);
    test.Run("press A 1\nwait 1");
    EXPECT_NEAR(Mine().Turret()->EulerAngles().y, cameraYaw, 1) << "whatever the hull does";

    test.Run("press MouseRight\nwait 0.5");
    const float yaw = Mine().TurretController()->RotationAngle();
    test.Run("mouse 1 0\nwait 0.5");
    // The tolerance spans 0.01 to 0.15 degrees: the smallest movement of the mouse must turn the
    // turret, but hardly. DeltaAngle copes with a step over 360.
    EXPECT_NEAR(DeltaAngle(yaw, Mine().TurretController()->RotationAngle()), 0.08f, 0.07f)
        << "zoomed, it is fine";
}

TEST_F(Combat, PadDrivesAimsAndFires) {
    EnterBattle();
    EventLog<WeaponEvent> shots(EventId::MyVehicleShots);
    devices.AddPad(1, "Pad");
    // The game gets a moment to notice the new pad before its axes move.
    Run(0.1);
    devices.MoveAxis(1, PadAxis::LeftY, 1);
    devices.MoveAxis(1, PadAxis::RightX, 1);
    devices.MoveAxis(1, PadAxis::RightTrigger, 1);
    Run(1);
    EXPECT_GT(Position(Mine()).z, 4);
    EXPECT_GT(DeltaAngle(0, Mine().TurretController()->RotationAngle()), 20);
    // The trigger is an axis that stays at 1 for the whole second, yet it must count as a single
    // press.
    EXPECT_EQ(shots.events.size(), 1u);
}

TEST_F(Combat, TouchTurretCentersTurnsToATapAndTracksItsTarget) {
    EnterBattle("touch");
    const ITurretController& turret = *Mine().TurretController();
    test.Run("press E 1");
    // The key is held for one second, so the angle comes to about the turning speed in degrees per
    // second. The tolerance covers the frames of starting and stopping.
    EXPECT_NEAR(turret.RotationAngle(), turret.TurretRotationSpeed(), 10);
    test.Run("press C\nwait 1.5");
    EXPECT_NEAR(DeltaAngle(0, turret.RotationAngle()), 0, 0.01f);

    // The enemy stands at atan(10 / 30), about 18 degrees to the right. As my tank drives on, that
    // angle grows, and it passes 25 once the tank is about 8.6 ahead. The last check thus shows
    // that the turret keeps turning with its target.
    TankControllerVL& enemy = AddEnemy(At(10, 0, 30));
    const Vector3 onScreen = Camera::Main()->WorldToScreen(Position(enemy) + Vector3::Up());
    devices.MoveMouse({onScreen.x, onScreen.y});
    test.Run("press MouseLeft\nwait 1.5");
    EXPECT_EQ(Mine().Target(), &enemy);
    test.Run("press W 1.2\nwait 0.5");
    EXPECT_EQ(Mine().Target(), &enemy);
    EXPECT_GT(turret.RotationAngle(), 25);
}

TEST_F(Combat, ATapBesideADistantTankFindsIt) {
    EnterBattle("touch");
    TankControllerVL& enemy = AddEnemy(At(38, 0, 46));
    // The taps are measured from the top of the bumper's box as it appears on the screen, because
    // a distant tank covers few pixels and the tolerance is in pixels.
    const Bounds box = enemy.Bumper()->WorldBounds();
    const Vector3 top = Camera::Main()->WorldToScreen(box.center + Vector3::Up() * box.extents.y);
    const auto tap = [&](float pixelsAbove) {
        devices.TouchDown(1, {top.x, top.y + pixelsAbove});
        Run(0.1);
        devices.TouchUp(1, {top.x, top.y + pixelsAbove});
        Run(2);
    };
    // The far tap comes first, while there is no target yet. After a successful one, a miss could
    // not be told from a target that was merely kept.
    tap(80);
    EXPECT_EQ(Mine().Target(), nullptr);
    tap(12);
    EXPECT_EQ(Mine().Target(), &enemy);
}

TEST_F(Combat, ATapReachesThroughTheWallThatDissolvesBeforeTheCamera) {
    EnterBattle("touch");
    TankControllerVL& enemy = AddEnemy(At(20, 0, 40));
    AddBlock(At(0, 5, -5), {20, 20, 1});
    Run(1);
    // Makes sure that the camera really is behind the wall. Otherwise the tap would not have to
    // pass through it and the test would prove nothing.
    ASSERT_LT(Camera::Main()->GetObject().Position().z, At(0, 0, -5).z);
    const Vector3 place = Camera::Main()->WorldToScreen(enemy.Bumper()->WorldBounds().center);
    devices.TouchDown(1, {place.x, place.y});
    Run(0.1);
    devices.TouchUp(1, {place.x, place.y});
    Run(2);
    EXPECT_EQ(Mine().Target(), &enemy);
}

TEST(TankData, ANewcomersHelpFadesWithEachLevel) {
    TankData data;
    // Without the newbie flag the ratio is 1, whatever the level.
    EXPECT_EQ(data.NewbieRatio(2), 1);
    data.newbie = true;
    GameData::lastLevelWithBuff = 4;
    // The part above 1 shrinks by a quarter per level when the last level is 4. From a ratio of 2
    // it goes 1, 0.75, 0.5, 0.25, and from level 5 on there is none left.
    for (const auto& [level, ratio] : {std::pair(1, 2.f), {2, 1.75f}, {4, 1.25f}, {5, 1.f}, {9, 1.f}}) {
        data.playerLevel = level;
        EXPECT_EQ(data.NewbieRatio(2), ratio) << "level " << level;
    }
    // The field is static, so without this line the tests that follow in the same run would see
    // the changed value.
    GameData::lastLevelWithBuff = 0;
}

TEST_F(Combat, DamageIsScaledBatchedAndKillsOnce) {
    EnterBattle();
    TankControllerVL& enemy = AddEnemy(At(30, 0, 0));
    GameData::normDamageRatio = 0.71f;
    GameData::critDamageRatio = 1.31f;
    // Each of the 50 calls has to stay within 67 to 74, or 124 to 137 for a critical hit. One call
    // alone could fall inside by chance.
    for (int i = 0; i < 50; ++i) {
        EXPECT_NEAR(enemy.CalcDamage(100, false), 70.5, 3.5);
        EXPECT_NEAR(enemy.CalcDamage(100, true), 130.5, 6.5);
    }

    EventLog<DamageEvent> hits(EventId::ShellHit);
    EventLog<DamageReport> applied(EventId::VehicleDamageApplied);
    enemy.SetTakenDamageRatio(0.5f);
    // The three hits add up to 113. They have to arrive as one event that counts 3 hits, and the
    // ratio of 0.5 makes 56.5 of them, of which 56 is applied.
    for (const int damage : {40, 35, 38})
        ShellHitDispatcher::AccumulateDamage(enemy.PlayerId(), Mine().PlayerId(), damage, {},
                                             ShellType::Usual);
    ShellHitDispatcher::AccumulateDamage(77, Mine().PlayerId(), 5, {}, ShellType::Usual);  // has left
    Run(1);
    ASSERT_EQ(hits.events.size(), 1u);
    EXPECT_EQ(hits.events[0].hits, 3);
    EXPECT_EQ(applied.events.at(0).damage, 56);
    EXPECT_EQ(enemy.Armor(), enemy.MaxArmor() - 56);
    // The room's properties have to agree with the tank, because a player who joins later reads
    // the armour there.
    EXPECT_EQ(RoomClient::Current().CurrentRoom()->properties[Format("bthl{0}", enemy.PlayerId())].ToInt(),
              enemy.Armor());

    EventLog<KillEvent> kills(EventId::VehicleKilled);
    // The largest int would overflow if it were added to anything on the way. The second report
    // arrives before the death is known and must not cause a second kill.
    Damage(enemy, INT_MAX, Mine().PlayerId());
    Damage(enemy, 10, Mine().PlayerId());
    EXPECT_TRUE(enemy.IsAvailable()) << "the room has not heard of it";
    RunFrames(2);
    EXPECT_EQ(kills.events.size(), 1u);
    EXPECT_TRUE(enemy.Rb().IsKinematic() && !enemy.IsVisible());

    const float mass = enemy.Rb().Mass();
    // Becoming the master changes how the vehicles are simulated, and must not bring the body of a
    // dead tank back to life: its mass stays and it remains kinematic.
    Dispatcher::Send(EventId::NowImMaster, SwitchEvent{true});
    EXPECT_EQ(enemy.Rb().Mass(), mass);
    EXPECT_TRUE(enemy.Rb().IsKinematic());
}

TEST_F(Combat, EffectsArePublishedProlongedAndUndoneExactly) {
    EnterBattle();
    TankControllerVL& tank = Mine();
    // This is a copy, so the effects below don't change it and it can serve as the measure for
    // undoing them exactly.
    const TankData before = tank.data;
    tank.ApplyEffect(Effect(Parameter::Attack, Modifier::Product, 1.3f, 2));
    tank.ApplyEffect(Effect(Parameter::Speed, Modifier::Product, 0, 2));
    tank.ApplyEffect(Effect(Parameter::Shield, Modifier::Fixed, 5, 2));
    const int boosted = TruncateToInt(static_cast<float>(before.attack) * 1.3f);
    EXPECT_EQ(Published("at").ToInt(), boosted);
    EXPECT_EQ(tank.MaxSpeed(), 0);

    Run(1);
    // The first effect on the attack would end at 2 s. This one comes at 1 s and lasts 3, so the
    // boost holds until 4 s. Its own 1000 is never added: at 3 s the attack is still 1.3 times the
    // original.
    tank.ApplyEffect(Effect(Parameter::Attack, Modifier::Sum, 1000, 3));
    Run(2);
    EXPECT_EQ(tank.Attack(), boosted) << "the second effect only prolongs the first";
    EXPECT_EQ(tank.MaxSpeed(), before.maxSpeed);
    EXPECT_EQ(tank.Shield(), before.shield);
    // Now 4.5 s have passed, so the prolonged effect is over as well.
    Run(1.5);
    EXPECT_EQ(tank.Attack(), before.attack);
    EXPECT_TRUE(tank.Effects().IsEmpty());

    Damage(tank, 300, 0);
    // With a duration of 0 the effect works at once: it gives back a quarter of the maximum, not a
    // quarter of what is left.
    tank.ApplyEffect(Effect(Parameter::Armor, Modifier::Product, 0.25f, 0));
    const int repaired = tank.MaxArmor() - 300 + tank.MaxArmor() / 4;
    EXPECT_EQ(tank.Armor(), repaired);
    tank.ApplyEffect(Effect(Parameter::Regeneration, Modifier::Sum, 10, 2.5f));
    Run(5);
    // The 2.5 s of regeneration give three steps of 10.
    EXPECT_EQ(tank.Armor(), repaired + 30);

    tank.SetMaxArmor(repaired);
    EXPECT_EQ(tank.Armor(), repaired) << "never above the maximum";

    tank.ApplyEffect(Effect(Parameter::RoF, Modifier::Product, 2, 100));
    // The effect would last 100 s, so only the explosion can have ended it.
    tank.Explode();
    EXPECT_EQ(tank.ROF(), before.rof);
}

TEST(VehicleEffect, DescribesItselfAndRejectsMalformedRecords) {
    // A product is shown as its difference from 1, so 1.25 becomes +25% and 0.8 becomes -20%.
    EXPECT_EQ(Effect(Parameter::RoF, Modifier::Product, 1.25f, 1).BonusString(), "RoF: +25%");
    EXPECT_EQ(Effect(Parameter::TakenDamageRatio, Modifier::Product, 0.8f, 1).BonusString(),
              "TakenDamageRatio: -20%");
    // Armour is the exception: its product is a share of the maximum that is added, so 0.3 reads
    // +30% and not -70%.
    EXPECT_EQ(Effect(Parameter::Armor, Modifier::Product, 0.3f, 0).BonusString(), "Armor: +30%");
    // The end is the sixth value, the start time of 10, plus the fifth, the duration of 5.
    EXPECT_EQ(VehicleEffect::Deserialize(Value::List({3, 4, 1, 2.0f, 5.0f, 10.0, 7, 3, 0}))->EndTime(), 15);
    // The only difference from the accepted record is that the start time is a float and not a
    // double, so the types are checked as strictly as the length.
    EXPECT_THROW(VehicleEffect::Deserialize(Value::List({3, 4, 1, 2.0f, 5.0f, 10.0f, 7, 3, 0})), Error);
    EXPECT_THROW(VehicleEffect::Deserialize(Value::List({3, 4, 1})), Error);
}

}  // namespace
