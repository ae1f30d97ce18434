/*
 * Loads a thousand randomly damaged sets of options, profile and profile changes, then calls what
 * reads or saves the resulting state. Damage walks a tree and removes, repeats or replaces
 * members, taking the replacements from Odd. Most results are ignored, because the point is that
 * the calls return without throwing; level and fuel are also checked for impossible values. The
 * damage depends only on the seed, which the trace prints, so a failing round's input can be
 * produced again.
 */
#include "engine/base/Random.h"
#include "game/model/catalogue/ModuleData.h"
#include "game/model/profile/UserVehicle.h"
#include "game/model/tests/shared/ModelTest.h"

using namespace engine;

namespace {

/// Something that a careless or hostile server might write there.
Value Odd(Random& random) {
    // Several numbers lie at or past the limits of common types: 2147483648 is one more than a
    // 32-bit int holds, and 1e308 fits a double but not a float.
    static const Value odd[] = {Value(),
                                true,
                                std::int64_t(-1),
                                std::int64_t(0),
                                std::int64_t(2147483648),
                                INT64_MIN,
                                INT64_MAX,
                                0.5,
                                -1e308,
                                1e308,
                                "",
                                "-2147483648",
                                "NaN",
                                "Infinity",
                                "None",
                                "99",
                                "{0} \u00A0/"};
    const int choice = random.Int(0, static_cast<int>(std::size(odd)) + 2);
    // Built anew for each call, because copies of a list or table share their contents, and a
    // shared one would change with later damage.
    if (choice == static_cast<int>(std::size(odd))) return Value::List();
    if (choice > static_cast<int>(std::size(odd))) return Value::Table({{"id", 1}, {"", Value::List({1})}});
    return odd[choice];
}

/// Changes some members, wherever they stand in the tree.
void Damage(const Value& tree, Random& random, int oneIn) {
    // This copy refers to the same contents, so the edits below reach the caller's tree although
    // the parameter is const.
    Value at = tree;
    // Going backwards, a removal or an addition at the end doesn't shift the members still to be
    // visited.
    for (std::size_t i = at.Size(); i-- > 0;) {
        // Only 0, 1 and 2 do damage, which hits about one member in oneIn: with 10, three of some
        // 30 values. The members that are spared are searched deeper.
        const int chance = random.Int(0, oneIn * 3);
        if (chance > 2) {
            Damage(at[i], random, oneIn);
        } else if (at.IsList()) {
            if (chance == 0) at.RemoveAt(i);
            if (chance == 1) at.SetAt(i, Odd(random));
            if (chance == 2) at.Add(at[i]);
        } else {
            // An own copy of the key stays valid while Remove or Set changes the table.
            const std::string key(at.KeyAt(i));
            if (chance == 0) at.Remove(key);
            // A table can't repeat a key as a list repeats an entry, so both 1 and 2 replace the
            // value.
            if (chance > 0) at.Set(key, Odd(random));
        }
    }
}

}  // namespace

class DamagedResponsesTest : public ModelTest {};

TEST_F(DamagedResponsesTest, NeitherStopTheGameNorCorruptIt) {
    StartClock();
    const Value options = ParseJson(kOptions), stored = ParseJson(kProfile);
    int loaded = 0;
    for (std::uint64_t seed = 0; seed < 1000; ++seed) {
        SCOPED_TRACE(seed);
        log.clear();
        Random random(seed);
        const int oneIn = random.Int(3, 60);
        // Damage edits in place, so each round needs full copies to start again from intact data.
        const Value answer = options.Copy(), document = stored.Copy(), changes = stored["data"].Copy();
        Damage(answer, random, oneIn);
        Damage(document, random, oneIn);
        Damage(changes, random, oneIn);

        LoadOptions(answer);
        loaded += profile->LoadProfile(document);
        profile->ApplyProfileChanges(changes);

        // What every screen and the next save ask for.
        profile->SaveToServer();
        server.Answer("{}", seed % 2 == 0);
        EXPECT_TRUE(profile->Level() >= 1 && profile->Level() <= 50);
        EXPECT_FALSE(std::isnan(profile->Fuel()));
        profile->FuelString();
        profile->FullFuelPrice();
        profile->IsSaleGoing();
        for (const auto& [type, module] : GameData::moduleInfos)
            module->GetPriceForNextUpgrade();
        GameData::GetTutorialMapId();
        GameData::RefillSecondsRemainingFull();
        GameData::GetQuickDeliveryPrice(static_cast<float>(random.Int(-5, 500)));
        for (const auto& [id, vehicle] : profile->VehicleUpgrades()) {
            vehicle->ToDictionary();
            vehicle->GetQuickDeliveryPrice();
            vehicle->GetRemainingTimeString();
            vehicle->ModuleReadyTimeCeiling();
            // The damaged options may lack a vehicle that the profile still holds, and UserVehicle
            // throws for an id outside the catalogue.
            if (GameData::vehicleInfos.Has(id)) UserVehicle(id, vehicle).GetParameters(ModuleType::Armor, 2);
        }
    }
    EXPECT_GT(loaded, 100) << "most of the damage must reach beyond the first keys";
}
