// What a gun hits that reaches into a wall or into another tank.
#include "game/bots/ai/BotAI.h"
#include "game/consumables/BattleConsumable.h"
#include "game/model/GameData.h"
#include "game/render/destruction/CrashTrigger.h"
#include "game/vehicle/tests/shared/ProvingGround.h"

namespace {

using namespace engine;

struct GunContact : ProvingGround {
    // Raises the player limit of the game data, so that one battle has room for all vehicles.
    static constexpr std::string_view kRoomForAll = "data options GameData/maxPlayers 30";
    /// All tanks of the game, parked beside the proving ground.
    std::vector<TankControllerVL*> AddAllTanks() {
        std::vector<TankControllerVL*> tanks;
        for (const auto& [id, info] : GameData::vehicleInfos) {
            tanks.push_back(&AddEnemy(Parking(tanks.size()), 0, id));
            tanks.back()->SetMaxArmor(100000);  // nobody is to die
        }
        return tanks;
    }
    // Twelve metres apart, starting at x = -60: number 3 stands at -24.
    static Vector3 Parking(std::size_t number) { return At(12 * static_cast<float>(number) - 60, 0, -60); }
    /// Whether one aimed shot of the first takes the second's armour.
    bool Hits(TankControllerVL& shooter, const TankControllerVL& victim) {
        const int armor = victim.Armor();
        shooter.Aiming();
        shooter.DoPrimaryFireAsync();
        Run(0.4);
        return victim.Armor() < armor;
    }
    static Bounds BoxOf(const VehicleController& vehicle) { return vehicle.Bumper()->WorldBounds(); }
};

TEST_F(GunContact, NoTankShootsThroughTheWallThatItStandsAt) {
    EnterBattle(kRoomForAll);
    for (TankControllerVL* shooter : AddAllTanks()) {
        Put(*shooter, At(0, 0, 0));
        Put(Mine(), At(0, 0, 20), 90);
        EXPECT_EQ(shooter->ShotOrigin(), shooter->ShotPoint()->Position()) << shooter->VehicleId();
        // The same shot without a wall has to hit, or the misses below would prove nothing.
        EXPECT_TRUE(Hits(*shooter, Mine()));

        // The wall's near face is 0.1 m before the bumper at either thickness, so a gun that juts
        // out further reaches into it, or right through the thin one.
        const float front = BoxOf(*shooter).Max().z + 0.1f;
        for (const float thickness : {0.2f, 6.0f}) {
            SceneObject& wall = AddBlock(At(0, 3, front + thickness / 2), {10, 6, thickness});
            Run(0.1);
            EXPECT_FALSE(Hits(*shooter, Mine())) << shooter->VehicleId() << " through " << thickness << " m";
            EXPECT_FALSE(shooter->TargetAimed());
            wall.DestroyNow();
        }
        Put(*shooter, At(0, 0, -100));
    }
}

TEST_F(GunContact, AnEnemyBehindAClosedGateIsNoTarget) {
    EnterBattle();
    TankControllerVL& enemy = AddEnemy(At(0, 0, 30), 90);
    SceneObject& barrier = AddBlock(At(0, 3, 15), {10, 6, 0.3f});
    barrier.SetLayer(LayerByName("Destructible"));
    barrier.Get<BoxCollider>()->SetTrigger(true);
    CrashTriggerBase& fence = barrier.Add<CrashTriggerBase>();
    Run(0.1);
    EXPECT_EQ(Mine().Target(), &enemy);
    EXPECT_TRUE(AreInSight(enemy, Mine()));
    // Only the component goes. The block stays where it is, and without the component it blocks
    // sight and aim.
    fence.DestroyNow();  // shells break no gate
    Run(0.1);
    EXPECT_EQ(Mine().Target(), nullptr);
    EXPECT_FALSE(AreInSight(enemy, Mine()));
}

TEST_F(GunContact, EveryTankHitsTheOneThatItTouches) {
    EnterBattle(kRoomForAll);
    Put(Mine(), At(0, 0, 140));
    const std::vector<TankControllerVL*> tanks = AddAllTanks();
    for (std::size_t i = 0; i < tanks.size(); ++i) {
        TankControllerVL& shooter = *tanks[i];
        Put(shooter, At(0, 0, 0));
        Mine().MarkActivity();  // an idle player is sent out of the battle
        for (std::size_t j = 0; j < tanks.size(); ++j) {
            if (j == i) continue;
            TankControllerVL& victim = *tanks[j];
            // Steps of 45 degrees turn a different side of the victim towards the gun from pair to
            // pair.
            const float yaw = 45.0f * static_cast<float>(i + j);
            Put(victim, At(0, 0, 30), yaw);
            // The gap between the boxes is measured at 30 m and then closed to 0.05: with a gap of
            // 22 the victim moves to z = 8.05. That fits any pair of sizes.
            const float gap = BoxOf(victim).Min().z - BoxOf(shooter).Max().z;
            Put(victim, At(0, 0, 30 - gap + 0.05f), yaw);
            EXPECT_TRUE(Hits(shooter, victim)) << shooter.VehicleId() << " at " << victim.VehicleId();
            Put(victim, Parking(j));
        }
        Put(shooter, Parking(i));
    }
}

}  // namespace
