/*
 * Draws a bot's camouflage, decals and consumables by weight and works out the parameters of its
 * vehicle. Camouflage and decals share one weighted draw that falls back to 0, while consumables
 * repeat that draw on a shrinking list. The parameters start as a copy of the vehicle's base ones,
 * which modules change first and the strength then scales.
 */
#include "game/bots/BotEquipment.h"

#include "engine/base/Random.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/model/profile/UserVehicle.h"
#include "game/ports/IConsumablesModel.h"
#include "game/util/MiscTools.h"

namespace VQ::Bots {
namespace {

using Chances = std::vector<BotBehaviourType::Chances>;

// The weights stand in the order of the entries, so the index drawn is also the offset of the
// entry. `entries` must not be empty; both callers check that first.
Chances::const_iterator GetRandomItem(const Chances& entries) {
    std::vector<int> weights;
    for (const BotBehaviourType::Chances& entry : entries)
        weights.push_back(entry.chance);
    return entries.begin() + MiscTools::GetRandomIndex(weights);
}

int GetRandomId(bool isUsed, const Chances& entries) {
    return isUsed && !entries.empty() ? GetRandomItem(entries)->id : 0;
}

}  // namespace

int GetCamouflageRandomId(const BotBehaviourType& type) {
    return GetRandomId(type.useCamouflages, type.camouflages);
}

int GetDecalsRandomId(const BotBehaviourType& type) {
    return GetRandomId(type.useDecals, type.decals);
}

engine::OrderedMap<int, int> GetRandomConsumables(const BotBehaviourType& type,
                                                  const IConsumablesModel& catalogue) {
    constexpr int kDraws = 3;
    engine::OrderedMap<int, int> counts;
    // A copy, because each draw takes its entry out of the list.
    Chances left = type.useConsumables ? type.consumables : Chances();
    for (int draw = 0; draw < kDraws && !left.empty(); ++draw) {
        const auto drawn = GetRandomItem(left);
        // An entry with id 0 or an unknown id uses up its draw all the same, so a bot may end up
        // with fewer than three consumables.
        if (const IConsumableInfoModel* info = catalogue.GetInfo(drawn->id))
            counts.Set(drawn->id, info->MaxInBattle());
        else if (drawn->id != 0)  // 0 stands for nothing
            engine::LogWarning("Bots are to carry consumable {0}, which is not in the catalogue", drawn->id);
        // Comes last, because `drawn` points into `left` and is invalid afterwards. The next draw
        // weighs only the entries that remain.
        left.erase(drawn);
    }
    return counts;
}

VehicleInfo::Parameters GetParameters(const VehicleInfo& vehicle, BotBehaviours kind,
                                      const BotBehaviourType& type) {
    using enum VehicleInfo::VehicleParameter;
    VehicleInfo::Parameters parameters = vehicle.baseParams;
    if (kind == BotBehaviours::Fighter || kind == BotBehaviours::Agressor) {
        engine::Random& random = engine::Random::Shared();
        const int percent = kind == BotBehaviours::Fighter ? random.Int(40, 60) : random.Int(60, 100);
        const UserVehicle owned(vehicle.Id());
        for (const ModuleType module : {ModuleType::Cannon, ModuleType::Tracks, ModuleType::Reloader,
                                        ModuleType::Engine, ModuleType::Armor})
            owned.ApplyModule(parameters, module, vehicle.ModuleUpgradesMaxLevel(module) * percent / 100,
                              true);
    }
    // Follows the modules, so that the strength also scales what they changed: at strength 80, an
    // armor of 500 becomes 400.
    for (const auto parameter : {Armor, Damage, RocketDamage})
        parameters[parameter] *= static_cast<float>(type.strength) / 100;
    return parameters;
}

}  // namespace VQ::Bots
