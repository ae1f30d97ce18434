// No template of this game has a hit-scan bot, so the test builds one from bare parts.
#include "engine/graphics/Renderer.h"
#include "engine/rooms/RoomClient.h"
#include "engine/services/Container.h"
#include "game/battle/BattleController.h"
#include "game/battle/network/InstantiationData.h"
#include "game/bots/vehicles/TankBotController.h"
#include "game/vehicle/VehicleBattleInstaller.h"
#include "game/vehicle/physics/wheels/SimpleWheel.h"
#include "game/vehicle/tests/shared/ProvingGround.h"

namespace {

using namespace engine;

// Assembles the object tree that TankBotController works with, then lets the usual installer bind
// it. Armour, gun and ids come from the player's own vehicle, so a battle must have been entered
// first.
struct HitScanBot : ProvingGround {
    /// It faces along z.
    TankBotController& AddBot(Vector3 position) {
        std::unique_ptr<SceneObject> root = SceneObject::CreateDetached("Bot");
        SceneObject& body = SceneObject::Create("Body", root.get());
        body.SetLocalPosition({0, 1, 0});
        body.Add<MeshRenderer>().SetSharedMesh(
            Mine().BodyMeshTransform()->GetInChildren<MeshRenderer>()->SharedMesh());
        body.Add<BoxCollider>().SetSize({2, 0.5f, 4});
        SceneObject& turret = SceneObject::Create("Turret", &body);
        turret.SetLayer(LayerByName("Vehicles"));
        // The collider is 8 long, so it ends at z 4, and the two points at 3.9 lie 0.1 inside its
        // front face.
        turret.Add<BoxCollider>().SetSize({2, 2, 8});
        for (const char* point : {"ShotPoint", "CannonEnd"})
            SceneObject::Create(point, &turret).SetLocalPosition({0, 0, 3.9f});
        SceneObject::Create("GroundCollider", &body).Add<BoxCollider>().SetTrigger(true);
        SceneObject::Create("Suspension", root.get()).Add<VQ::Physics::SimpleWheel>();
        root->Add<RigidBody>();
        root->Add<NetworkView>();
        auto& bot = root->Add<TankBotController>();

        const int viewId = RoomClient::Current().AllocateRoomViewId();
        const auto data = std::make_shared<TankData>(Mine().data);
        // The data is a copy of the player's, so it needs an id of its own. A view id of 7 gives
        // 907.
        data->playerId = 900 + viewId;
        const VehicleBattleInstaller installer{
            bot, true, viewId,
            InstantiationDataBot::Create(data, BotBehaviours::Target, 1e9, 0, Mine().VehicleId())
                .GetObjectArray()};
        // The world takes over the tree here; `bot` stays valid because only the ownership moves.
        // The bindings have to be in place before InitializeVehicle.
        test.Host().Get<Container>().PlaceWithScope(
            NewTree(std::move(root)), nullptr, [&](Container& scope) { installer.InstallBindings(scope); });
        bot.InitializeVehicle();
        bot.SetEnabled(false);  // its AI would fire by itself
        bot.UpdateWeapons();
        Put(bot, position);
        return bot;
    }
};

TEST_F(HitScanBot, DamagesAtOnceWhatIsInFrontOfItsGunAndWithinRange) {
    EnterBattle();
    TankBotController& bot = AddBot(At(0, 0, -40));
    EXPECT_NE(bot.BotAI(), nullptr);
    ASSERT_TRUE(bot.PrimaryFire());
    // No time passes between the shot and this check, so the damage has to come within PrimaryFire
    // itself.
    EXPECT_LT(Mine().Armor(), Mine().MaxArmor());
    EXPECT_FALSE(bot.PrimaryFire()) << "reloading";

    const int armor = Mine().Armor();
    // The platform ends at z -150, so the bot needs a floor of its own out here.
    AddBlock(At(0, -5, -600), {20, 10, 20});
    Put(bot, At(0, 0, -600));
    // Without the reload the shot would fail for the wrong reason, as the check above shows.
    bot.GetWeapon(bot.DefaultShellType()).InstantReload();
    bot.UpdateWeapons();
    ASSERT_TRUE(bot.PrimaryFire());
    EXPECT_EQ(Mine().Armor(), armor);
}

}  // namespace
