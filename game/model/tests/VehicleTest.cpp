/*
 * Checks what a vehicle gets from its modules, camouflage and decal, how its upgrades are read and
 * written, and how deliveries and rentals end. The fixture loads the shared catalogue and player,
 * and the expected numbers are worked out from them. A test uses either the player's own vehicle
 * or fresh upgrades for vehicle 1, and those with a time limit start the clock before they set an
 * end.
 */
#include "game/model/catalogue/ModuleData.h"
#include "game/model/profile/UserVehicle.h"
#include "game/model/tests/shared/ModelTest.h"

using namespace engine;

class VehicleTest : public ModelTest {
protected:
    // Runs anew for each test, so levels or decals that one test sets aren't seen by the next.
    VehicleTest() { LoadAll(); }
    static VehicleUpgrades Read(const char* json) { return VehicleUpgrades::FromDictionary(ParseJson(json)); }
};

TEST_F(VehicleTest, ParametersComeFromModulesCamouflageAndDecal) {
    UserVehicle vehicle = *profile->InstalledUserVehicle();
    // 100 base + 25 for level 2 + 10 for the camouflage. The gain of a level is its whole gain and
    // isn't added to those below it.
    EXPECT_FLOAT_EQ(vehicle.Armor(), 135);
    // Armor level 2 also has a second gain of 7, but the armor module names no second parameter,
    // so it goes nowhere.
    EXPECT_FLOAT_EQ(vehicle.Damage(), 10) << "a kind without a second parameter changes only its first";
    // 100 + 45 for level 3. The camouflage isn't counted here.
    EXPECT_FLOAT_EQ(vehicle.GetParameters(ModuleType::Armor, 3)[VehicleInfo::VehicleParameter::Armor], 145);
    vehicle.Upgrades->SetDecalById(3);
    // Pattern 8 takes the place of pattern 5 while the decal stays: 100 + 25 + 20 + 1 = 146. The
    // shares are taken from the base of 100, not from the sum with the modules.
    EXPECT_FLOAT_EQ(
        vehicle.GetParametersWithBodykit(8, ShopItemType::Pattern)[VehicleInfo::VehicleParameter::Armor],
        146);
    // Decal 4 has no gain and replaces decal 3, so its 1 is lost: 100 + 25 + 10.
    EXPECT_FLOAT_EQ(
        vehicle.GetParametersWithBodykit(4, ShopItemType::Decal)[VehicleInfo::VehicleParameter::Armor], 135);

    vehicle.Upgrades->SetModuleLevel(ModuleType::Armor, 5);
    // Level 5 is above the three known steps, so the last one is used and a line is logged. With
    // these arguments neither camouflage nor decal counts, which leaves 100 + 45.
    EXPECT_FLOAT_EQ(vehicle.GetRealParameters(true, true)[VehicleInfo::VehicleParameter::Armor], 145);
    EXPECT_TRUE(WasLogged("moduleUpgrades[Armor].Count 3 is less than 5"));
    // Equal although only one of them has upgrades, so the comparison doesn't look at these.
    EXPECT_EQ(vehicle, UserVehicle(1));
    EXPECT_FLOAT_EQ(UserVehicle(1).Armor(), 100);
}

TEST_F(VehicleTest, UpgradesRoundTripInTheServerFormat) {
    const VehicleUpgrades stored =
        Read(R"({"tankId": 1, "awaitedModule": "cannon", "camouflageId": 5, "decalId": 4,
        "ownedDecals": [{"id": 4, "lifetime": 24}], "moduleLevels": {"cannon": 2, "Gun": 1, "Armor": "x"}})");
    EXPECT_EQ(stored.awaitedModule, ModuleType::None) << "this name needs its exact letters";
    // The names of the levels are read in any case, unlike the awaited module. A name or level
    // that can't be read is logged and skipped, and the others are kept.
    EXPECT_EQ(stored.GetModuleLevel(ModuleType::Cannon), 2);
    EXPECT_EQ(stored.GetModuleLevel(ModuleType::Armor), 0);
    EXPECT_TRUE(WasLogged("Can't parse module level: Gun - 1") && WasLogged("Armor - x"));
    // Without a deathTime it counts as ended. Reading keeps it all the same, and it is written
    // back below.
    EXPECT_TRUE(stored.GetPurchasedBodykit(ShopItemType::Decal, 4)->IsDead());
    // Camouflage 5 isn't among the owned ones, so 0 is written for it. Levels of 0 are left out,
    // and the order of the fields is part of what is compared.
    EXPECT_EQ(
        WriteJson(stored.ToDictionary()),
        R"({"tankId":1,"awaitedModule":"None","moduleReadyTime":0,"camouflageId":0,"decalId":4,)"
        R"("battlesCount":0,"ownedCamouflages":[],"ownedDecals":[{"id":4,"lifetime":24,"deathTime":0}],)"
        R"("moduleLevels":{"Cannon":2}})");
}

TEST_F(VehicleTest, ModulesAreSoldUpToTheirHighestLevel) {
    const VehicleUpgrades& installed = *profile->InstalledVehicleUpgrades();
    EXPECT_TRUE(installed.IsModuleUpgradedMaximally(ModuleType::Cannon)) << "it has no steps";
    EXPECT_FALSE(installed.IsModuleUpgradedMaximally(ModuleType::Armor));
    EXPECT_TRUE(installed.IsAnyModuleCanBePurchasedOrDelivered());
    // 333 * 1.5 = 499.5, and the fraction is dropped.
    EXPECT_EQ(GameData::moduleInfos.At(ModuleType::Cannon)->GetPriceForNextUpgrade(), VQ::Price::Silver(499));

    const VehicleUpgrades full = VehicleUpgrades::GetFullModuleUpgrades(1);
    EXPECT_EQ(full.GetModuleLevel(ModuleType::Armor), 3);
    EXPECT_FALSE(full.IsAnyModuleCanBePurchasedOrDelivered());
}

TEST_F(VehicleTest, AModuleIsDeliveredAtItsTime) {
    const double now = StartClock();
    VehicleUpgrades upgrades(1);
    EXPECT_EQ(upgrades.ModuleReadyTime(), 0);
    upgrades.awaitedModule = ModuleType::Cannon;
    upgrades.moduleReadyTime = now + 601;  // the clock is a second behind
    EXPECT_EQ(upgrades.GetQuickDeliveryPrice(), VQ::Price::Gold(5));
    upgrades.moduleReadyTime = now + 90.4;
    EXPECT_TRUE(upgrades.IsWaitingForNeededModule(ModuleType::Cannon));
    // 90.4 seconds are rounded up, so the player never sees less time than there is.
    EXPECT_EQ(upgrades.ModuleDeliveryRemainingTimeInSecondsCeilingInt(), 91);
    // This is the share that is still left, out of the 10 minutes that the first level takes.
    EXPECT_NEAR(upgrades.AwaitedModuleDeliveryProgress(), 90.4 / 600, 0.001);
    // The full 10 minutes cost 5. For 90.4 seconds that would be 0.75, which is rounded up to 1.
    EXPECT_EQ(upgrades.GetQuickDeliveryPrice(), VQ::Price::Gold(1));
    EXPECT_NE(upgrades.GetRemainingTimeString(), "");
    Pass(93);
    // awaitedModule is still set here. The time alone decides that nobody waits any more.
    EXPECT_FALSE(upgrades.IsWaitingForAnyModule());
    EXPECT_EQ(upgrades.GetQuickDeliveryPrice(), VQ::Price::Gold(0));
    EXPECT_EQ(upgrades.GetRemainingTimeString(), "");
}

TEST_F(VehicleTest, KitsAreRentedOnceAndEndByTheServersClock) {
    const double now = StartClock();
    VehicleUpgrades upgrades(1);
    upgrades.SetCamouflageById(8);
    upgrades.SetCamouflageById(99);
    EXPECT_EQ(upgrades.CamouflageId(), 0) << "the catalogue doesn't know it";
    upgrades.SetCamouflageById(8);
    EXPECT_EQ(upgrades.CamouflageId(), 8);
    // The lifetime in the catalogue is in hours, the end in seconds.
    EXPECT_EQ(upgrades.ownedCamouflages.At(8).deathTime, now + 48 * 3600);

    profile->VehicleUpgrades().Set(1, std::make_shared<VehicleUpgrades>(upgrades));
    // A reference into the profile's own copy, because the changes below have to reach what
    // RemoveExpiredBodykits looks at.
    auto& owned = profile->VehicleUpgrades().At(1)->ownedCamouflages;
    owned.Find(8)->deathTime = now;
    owned.Set(5, PurchasedPattern(5, 1));
    profile->RemoveExpiredBodykits();
    EXPECT_FALSE(owned.Has(8));
    EXPECT_TRUE(owned.Has(5));
}
