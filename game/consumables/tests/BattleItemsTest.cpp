// Every consumable of the catalogue in a real battle.
#include "engine/base/Format.h"
#include "engine/scene/World.h"
#include "game/app/tests/EventLog.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/consumables/BattleConsumable.h"
#include "game/consumables/BattleConsumableButton.h"
#include "game/vehicle/tests/shared/ProvingGround.h"
#include "game/weapons/DamageEvent.h"
#include "game/weapons/items/ATGWMissile.h"
#include "game/weapons/items/GrenadeLauncher.h"
#include "game/weapons/items/Landmine.h"
#include "game/weapons/items/MachineGun.h"
#include "game/weapons/items/ShieldItem.h"

using namespace engine;

namespace {

// The values are the ids of the catalogue's records, counted up from 1, and go into the profile
// data as plain numbers.
enum Id {
    kRepairKit = 1,
    kHeavyRounds,
    kAutoloader,
    kNitro,
    kLandmine,
    kShield,
    kMissile,
    kGrenades,
    kMachineGun
};

// Each test starts its battle through EnterWith, which stocks and slots three consumables. The
// helpers below then read the state or send events straight to the vehicles.
struct BattleItems : ProvingGround {
    /// In the slots, in this order, and past their first delays.
    void EnterWith(Id a, Id b, Id c, int count = 5) {
        // Doubled braces come out of Format as single ones, so record(1) with a count of 5 begins
        // "1": {"id": 1, "count": 5. The ids are keys of one object, so the three must differ.
        const auto record = [&](int id) {
            return Format(R"("{0}": {{"id": {0}, "count": {1}, "deathTime": 2000000000}})", id, count);
        };
        EnterBattle(Format(
            "player Consumables {{{0}, {1}, {2}}}\nplayer ConsumableInventoryPanelItems [{3}, {4}, {5}]",
            record(a), record(b), record(c), int{a}, int{b}, int{c}));
        Run(10);
    }
    // The result is dereferenced unchecked, so the id must be one of those passed to EnterWith.
    static BattleConsumable& Carried(Id id) { return *Mine().GetConsumable(id); }
    // Sends the damage event itself, so the amount doesn't depend on a weapon, on aim or on
    // Attack().
    static void Hit(VehicleController& victim, int damage) {
        Dispatcher::Send(EventId::VehicleTakesDamage,
                         DamageEvent{.victimId = victim.PlayerId(), .damage = damage});
    }
    // Counted from full armour, so it adds up over several hits and falls again after a repair.
    static int Lost(const VehicleController& vehicle) { return vehicle.MaxArmor() - vehicle.Armor(); }
    template <class T>
    static std::size_t CountOf() {
        return World::Current().FindAll<T>().size();
    }
    // The enemy stands straight ahead, and the short run gives the player's vehicle time to pick
    // it as its target. Targeted consumables are refused before that.
    TankControllerVL& AimAtEnemy(float distance) {
        TankControllerVL& enemy = AddEnemy(At(0, 0, distance), 0, 10);
        Run(1);
        EXPECT_EQ(Mine().Target(), &enemy);
        return enemy;
    }
};

TEST_F(BattleItems, ARepairKitNeedsDamageAndReloadsAndTheLastOneTakesItsButton) {
    EnterWith(kRepairKit, kNitro, kShield, 2);
    BattleConsumable& kit = Carried(kRepairKit);
    test.Run("press Digit1\nwait \"Nothing to repair\" within 1");
    EXPECT_EQ(kit.Amount(), 2);
    // With a maximum of 1000 the hit takes 900. The kit then gives back 400, which leaves 500
    // lost, half of the maximum.
    Hit(Mine(), Mine().MaxArmor() * 9 / 10);
    test.Run("press Digit1\nwait 0.5");
    EXPECT_EQ(Lost(Mine()), Mine().MaxArmor() / 2);
    EXPECT_EQ(kit.Amount(), 1);
    EXPECT_FALSE(kit.Use()) << "reloading";
    // After 0.5 + 12 = 12.5 the reload is about half done, so a whole one takes about 25. The next
    // 13 bring the total to 25.5, just past its end.
    Run(12);
    EXPECT_NEAR(kit.ReloadProgress(), 0.5f, 0.05f);
    Run(13);
    // One kit is still in stock, so its button stays through the first reload. It goes only after
    // the second use, which leaves none.
    EXPECT_EQ(CountOf<BattleConsumableButton>(), 3u);
    EXPECT_TRUE(kit.Use());
    Run(26);
    EXPECT_EQ(CountOf<BattleConsumableButton>(), 2u);
    EXPECT_FALSE(kit.Use()) << "none left";
}

TEST_F(BattleItems, BoostsLastTheirDuration) {
    EnterWith(kHeavyRounds, kAutoloader, kNitro);
    EXPECT_EQ(Carried(kNitro).Amount(), 3) << "of the five in stock";
    const int attack = Mine().Attack();
    const float rof = Mine().ROF(), speed = Mine().MaxSpeed();
    test.Run("press Digit1\npress Digit2\npress Digit3\nwait 1");
    // Attack is a whole number, so the product may be rounded: 101 * 1.3 is 131.3. The tolerance
    // of 1 allows for that.
    EXPECT_NEAR(Mine().Attack(), attack * 1.3, 1);
    EXPECT_NEAR(Mine().ROF(), rof * 1.4, 0.01);
    EXPECT_NEAR(Mine().MaxSpeed(), speed * 1.35, 0.01);
    // 13 have passed since the key presses, which outlasts all three boosts. The comparisons are
    // exact because the original values must come back, without a remainder from multiplying and
    // dividing.
    Run(12);
    EXPECT_EQ(Mine().Attack(), attack);
    EXPECT_EQ(Mine().ROF(), rof);
    EXPECT_EQ(Mine().MaxSpeed(), speed);
}

TEST_F(BattleItems, ABoostIsNotWastedOnOneThatIsActive) {
    EnterWith(kHeavyRounds, kNitro, kShield);
    // The effect is applied directly, without using a consumable, so the stock is still 3 when the
    // key press is refused. It must run out before the consumable can be used.
    Mine().ApplyEffect(*VehicleEffect::TryGetEffectByType(VehicleEffect::ParameterType::Attack));
    Run(0.2);
    test.Run("press Digit1\nwait \"Already active\" within 1");
    EXPECT_EQ(Carried(kHeavyRounds).Amount(), 3);
    Run(30);
    EXPECT_TRUE(Carried(kHeavyRounds).Use());
}

TEST_F(BattleItems, ATargetedConsumableAffectsTheEnemyWithTheValuesOfTheCatalogue) {
    // Replaces the catalogue with three records that differ in their target: an enemy, a friend,
    // and none given. Kits, daily prizes and wheel sectors are emptied too, so none of them names
    // an id outside these three.
    test.Run(
        R"(data options/consumables TanksData/consumables [)"
        R"({"id": 1, "maxInBattle": 1, "duration": 5, "target": "Enemy", "item": {}, "icon": "emptyCell", )"
        R"("effects": [{"parameter": "Speed", "modifier": "Product", "value": 0.5}]}, )"
        R"({"id": 2, "maxInBattle": 1, "target": "Friend", "item": {}, "icon": "emptyCell", "effects": []}, )"
        R"({"id": 3, "maxInBattle": 1, "item": {}, "icon": "emptyCell", "effects": [{"parameter": "Armor"}]}])"
        "\ndata options/consumables TanksData/kits []"
        "\ndata options/prizes DailyBattleBonus/days []\ndata options/prizes WheelOfFortune/sectors []");
    // These ids belong to the catalogue above, so 1 is not the repair kit here. The casts only let
    // them pass through EnterWith and Carried.
    const auto slowDown = Id(1), forFriends = Id(2), forItsUser = Id(3);
    EnterWith(slowDown, forFriends, forItsUser);
    EXPECT_FALSE(Carried(slowDown).Use()) << "no target";
    TankControllerVL& enemy = AimAtEnemy(40);
    const float enemySpeed = enemy.MaxSpeed(), ownSpeed = Mine().MaxSpeed();
    // There is a target now, but it is an enemy, so a consumable for friends is still refused.
    EXPECT_FALSE(Carried(forFriends).Use());
    ASSERT_TRUE(Carried(slowDown).Use());
    Run(0.5);
    EXPECT_EQ(enemy.MaxSpeed(), enemySpeed / 2);
    EXPECT_EQ(Mine().MaxSpeed(), ownSpeed);

    // Sends an effect request for the player's own vehicle that merely claims to come from a
    // consumable. Its modifier is Fixed, unlike the catalogue's Product, which shows whose values
    // are applied.
    const auto forgeRequest = [](VehicleEffect::ParameterType parameter, int consumableId) {
        const VehicleEffect effect(0, parameter, VehicleEffect::ModifierType::Fixed, 0, 1000, 0,
                                   BonusType::Consumable, IEIcon::None, consumableId);
        Dispatcher::Send(EventId::VehicleEffectRequest, EffectEvent{Mine().PlayerId(), effect.Serialize()});
    };
    // Record 1 has a Speed effect but no Armor, record 3 has an Armor effect without a value, and
    // 77 doesn't exist. None of the three requests may change the armour.
    for (const int consumableId : {1, 3, 77})
        forgeRequest(VehicleEffect::ParameterType::Armor, consumableId);
    EXPECT_EQ(Lost(Mine()), 0);
    forgeRequest(VehicleEffect::ParameterType::Speed, slowDown);
    // Speed is an effect of record 1, so this request is accepted, but with the catalogue's factor
    // of 0.5. It ends after the record's duration of 5, within the run of 6.
    EXPECT_EQ(Mine().MaxSpeed(), ownSpeed / 2);
    Run(6);
    EXPECT_EQ(Mine().MaxSpeed(), ownSpeed);
}

TEST_F(BattleItems, AShieldHalvesDamageUntilItsTimeOrItsOwnerEnds) {
    EnterWith(kShield, kNitro, kRepairKit);
    ASSERT_TRUE(Carried(kShield).Use());
    Run(1);
    const ShieldItem* shield = Mine().GetObject().GetInChildren<ShieldItem>();
    ASSERT_TRUE(shield);
    EXPECT_EQ(shield->GetObject().ChildCount(), 2u);
    Hit(Mine(), 100);
    EXPECT_EQ(Lost(Mine()), 50);
    Run(35);
    EXPECT_EQ(CountOf<ShieldItem>(), 0u);
    Hit(Mine(), 100);
    // The 50 lost under the shield plus the full 100 without it.
    EXPECT_EQ(Lost(Mine()), 150);

    ASSERT_TRUE(Carried(kShield).Use());
    Run(1);
    // Enough to destroy the vehicle even when the shield halves it to 50000. The shield has to go
    // with its owner, well before its own time is up.
    Hit(Mine(), 100000);
    Run(0.5);
    EXPECT_FALSE(Mine().GetObject().GetInChildren<ShieldItem>(true));
}

TEST_F(BattleItems, AMineArmsLateAndHitsEverybodyInItsBlastOnce) {
    EnterWith(kLandmine, kNitro, kRepairKit);
    // The mine is laid where the player stands, at the origin. One enemy is 5 from it and another
    // 8, on either side of the edge of the blast, and the third waits far off to be put on it.
    auto &toucher = AddEnemy(At(30, 0, 30)), &near = AddEnemy(At(5, 0, 0)), &far = AddEnemy(At(-8, 0, 0));
    ASSERT_TRUE(Carried(kLandmine).Use());
    Run(2);
    EXPECT_EQ(Lost(Mine()), 0) << "not armed yet";
    Put(Mine(), At(0, 0, -30));
    Run(5);
    ASSERT_EQ(CountOf<Landmine>(), 1u) << "the ground doesn't set it off";

    Put(toucher, At(0, 0, 0));
    Run(1);
    // Half of the armour is the damage of a single hit; a second hit from the same blast would
    // take the rest.
    EXPECT_EQ(Lost(toucher), toucher.MaxArmor() / 2);
    EXPECT_EQ(Lost(near), near.MaxArmor() / 2);
    EXPECT_EQ(Lost(far) + Lost(Mine()), 0);
    EXPECT_EQ(CountOf<Landmine>(), 0u);
}

TEST_F(BattleItems, AMissileNeedsATargetFollowsItAndIsNotUsedUp) {
    EnterWith(kMissile, kNitro, kRepairKit);
    BattleConsumable& missile = Carried(kMissile);
    EXPECT_FALSE(missile.Use());
    TankControllerVL& enemy = AimAtEnemy(100);
    ASSERT_TRUE(missile.Use());
    // Moved 25 to the side after the launch, so a missile flying straight on would miss.
    Put(enemy, At(25, 0, 100));
    Run(4);
    EXPECT_EQ(Lost(enemy), 2 * Mine().Attack());
    EXPECT_EQ(CountOf<ATGWMissile>(), 0u) << "the confirmation ends it";
    EXPECT_EQ(missile.Amount(), 1);

    Put(enemy, At(0, 0, 20));
    // The same shot at a solid wall and then at a trigger on the layer of gates. Lost counts from
    // full armour, so 0 also requires the first missile's damage to be gone by now.
    for (const bool isGate : {false, true}) {
        Mine().MarkActivity();
        Run(35);
        ASSERT_TRUE(missile.Use());
        // Only 0.05 thick, so a missile that tested just its position at each step could pass from
        // one side to the other without touching it.
        SceneObject& wall = AddBlock(At(0, 2, 10), {10, 6, 0.05f});
        if (isGate) wall.SetLayer(LayerByName("Destructible"));
        wall.Get<BoxCollider>()->SetTrigger(isGate);
        Run(3);
        EXPECT_EQ(Lost(enemy), 0) << (isGate ? "a closed gate" : "a thin wall") << " stops it";
        wall.DestroyNow();
        Run(10);
        EXPECT_EQ(CountOf<ATGWMissile>(), 0u);
    }
}

TEST_F(BattleItems, TheSuperWeaponKeyFindsItsSlotAndSparesTheOthers) {
    EnterWith(kNitro, kRepairKit, kMissile);
    AimAtEnemy(100);
    // The missile is in the third slot, yet the fourth key launches it. Nitro, in the first slot,
    // must stay unused.
    test.Run("press Digit4\nwait 0.2");
    EXPECT_EQ(CountOf<ATGWMissile>(), 1u);
    EXPECT_TRUE(Carried(kNitro).ReadyForUse());
}

TEST_F(BattleItems, ThreeGrenadesLandOnTheAimPoint) {
    EnterWith(kGrenades, kNitro, kRepairKit);
    TankControllerVL& enemy = AimAtEnemy(70);
    // The log has to exist before the grenades are used, or it would miss the first shots.
    EventLog<WeaponEvent> shots(EventId::MyVehicleShots);
    ASSERT_TRUE(Carried(kGrenades).Use());
    Run(4);
    EXPECT_EQ(shots.events.size(), 3u);
    // The damage is cut to a whole number for each grenade before it is tripled: an attack of 101
    // gives 70 each and 210 in all, not 212.
    EXPECT_EQ(Lost(enemy), 3 * static_cast<int>(0.7f * static_cast<float>(Mine().Attack())));
    EXPECT_EQ(Lost(Mine()), 0);
    EXPECT_EQ(CountOf<GrenadeLauncher>() + CountOf<Grenade>(), 0u);
}

TEST_F(BattleItems, GrenadesMeetADrivingEnemyAndExplodeAtATouchingOne) {
    EnterWith(kGrenades, kNitro, kRepairKit);
    TankControllerVL& enemy = AddEnemy(At(-20, 0, 35), 90, 10, false);  // it drives by the player's keys
    // The held key drives the player's vehicle as well, so its speed is cut to almost nothing and
    // only the enemy crosses the line of fire.
    Mine().SetMaxSpeedPure(0.01f);
    test.Run("hold W");
    ASSERT_TRUE(test.Host().RunUntil([] { return Mine().TargetAimed(); }));
    // The enemy must be near its full speed, so that grenades thrown at where it stands now would
    // fall behind it.
    EXPECT_GT(enemy.CurrentSpeed(), 0.8f * enemy.MaxSpeed());
    ASSERT_TRUE(Carried(kGrenades).Use());
    Run(3);
    test.Run("release W");
    const int damage = static_cast<int>(0.7f * static_cast<float>(Mine().Attack()));
    EXPECT_EQ(Lost(enemy), 3 * damage);

    Mine().MarkActivity();
    Run(40);
    Put(Mine(), At(0, 0, 0));
    // So close that the vehicles touch, which leaves the grenades hardly any flight before they
    // must explode.
    Put(enemy, At(0, 0, 5.5f));
    ASSERT_TRUE(Carried(kGrenades).Use());
    Run(3);
    EXPECT_EQ(Lost(enemy), 3 * damage);
}

TEST_F(BattleItems, AWallOrAClosedGateStopsGrenades) {
    EnterWith(kGrenades, kNitro, kRepairKit);
    TankControllerVL& enemy = AimAtEnemy(70);
    for (const char* layer : {"Terrain", "Destructible"}) {
        ASSERT_TRUE(Carried(kGrenades).Use());
        SceneObject& barrier = AddBlock(At(0, 5, 45), {20, 10, 0.3f});  // it closes at the last moment
        barrier.SetLayer(LayerByName(layer));
        // The comparison goes through string_view because comparing two char pointers would
        // compare addresses, not text.
        barrier.Get<BoxCollider>()->SetTrigger(layer == std::string_view("Destructible"));
        Run(3);
        EXPECT_EQ(Lost(enemy), 0) << layer;
        barrier.DestroyNow();
        Mine().MarkActivity();
        // Lets the launcher reload, since the next pass asserts that it can be used again.
        Run(40);
    }
}

TEST_F(BattleItems, AMissileFromASlopeRisesToItsTarget) {
    EnterWith(kMissile, kNitro, kRepairKit);
    AddBlock(At(0, 0, 0), {12, 4, 12}, {15, 0, 0});
    TankControllerVL& enemy = AddEnemy(At(0, 0, 90), 0, 10);
    Put(Mine(), At(0, 2.3f, 0));
    Run(1);
    ASSERT_EQ(Mine().Target(), &enemy);
    // A slope of 15 degrees gives a forward y of about -0.26. The missile leaves pointing at the
    // ground and has to climb to reach the enemy.
    ASSERT_LT(Mine().GetObject().Forward().y, -0.2f) << "it stands on the slope";
    ASSERT_TRUE(Carried(kMissile).Use());
    Run(4);
    EXPECT_EQ(Lost(enemy), 2 * Mine().Attack());
}

TEST_F(BattleItems, AMachineGunFiresForItsDurationOrUntilItsOwnerDies) {
    EnterWith(kMachineGun, kNitro, kRepairKit);
    TankControllerVL& enemy = AimAtEnemy(40);
    EventLog<WeaponEvent> shots(EventId::MyVehicleShots);
    ASSERT_TRUE(Carried(kMachineGun).Use());
    Run(7);
    EXPECT_NEAR(static_cast<double>(shots.events.size()), 19, 1);
    // Each hit takes a tenth of the attack, rounded down: with 105 that is 10, so at least 150 in
    // all. Of the 18 to 20 shots a few may miss.
    EXPECT_GE(Lost(enemy), 15 * (Mine().Attack() / 10));
    EXPECT_EQ(CountOf<MachineGun>(), 0u);

    Run(25);
    ASSERT_TRUE(Carried(kMachineGun).Use());
    Run(1);
    // Kills the owner soon after the second start, long before the gun would stop by itself.
    Hit(Mine(), 100000);
    Run(0.5);
    EXPECT_FALSE(Mine().GetObject().GetInChildren<MachineGun>(true));
}

}  // namespace
