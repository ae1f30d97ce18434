/*
 * Knows the map's numbered places and which of them are occupied. OnCreate reads the numbers from
 * the children's names, and the random choices draw from those that LockPoint hasn't marked.
 * Without an instance there are no free points and locking does nothing, but GetPointPosition
 * needs one.
 */
#include "game/battle/bonuses/BonusPoints.h"

#include <charconv>

#include "engine/base/Log.h"
#include "game/battle/BattleController.h"
#include "game/util/CollectionExtensions.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
using CollectionExtensions::GetRandomItem;

ENGINE_MEMBERS(BonusPoints, engine::Component) {}

namespace {

/// 12 for "Point12"; 0 without a number.
int NumberIn(std::string_view name) {
    // Without a digit the search returns npos, which min cuts to the length. The name becomes
    // empty, from_chars changes nothing and the result stays 0.
    name.remove_prefix(std::min(name.find_first_of("0123456789"), name.size()));
    int number = 0;
    std::from_chars(name.data(), name.data() + name.size(), number);
    return number;
}

}  // namespace

void BonusPoints::OnCreate() {
    instance = this;
    for (SceneObject* child : GetObject().Children()) {
        const int number = NumberIn(child->Name());
        // When two children share a number, the first one keeps it and the second is only logged.
        if (number == kNoPoint || !points.emplace(number, child).second)
            LogError("Invalid bonus point number ({0})", number);
    }
}

std::vector<int> BonusPoints::FreePoints() {
    std::vector<int> free;
    if (!instance) return free;
    for (const auto& [number, point] : instance->points) {
        if (!instance->occupied.contains(number)) free.push_back(number);
    }
    return free;
}

int BonusPoints::GetFreeRandomPointIndex() {
    const std::vector<int> free = FreePoints();
    return free.empty() ? kNoPoint : GetRandomItem(free);
}

int BonusPoints::GetTutorialFreeRandomPointIndex() {
    const VehicleController* player = BattleController::MyVehicle();
    std::vector<int> ahead = FreePoints();
    // A cosine of 0.5 keeps the points within 60 degrees of the vehicle's forward direction.
    // Without an own vehicle all are erased, and the choice falls back to any free point.
    std::erase_if(ahead, [player](int number) {
        return !player || Dot(player->GetObject().Forward(),
                              Normalized(GetPointPosition(number) - player->GetObject().Position())) <
                              TUTORIAL_BONUS_RANGE_COS;
    });
    return ahead.empty() ? GetFreeRandomPointIndex() : GetRandomItem(ahead);
}

Vector3 BonusPoints::GetPointPosition(int index) {
    const auto point = instance->points.find(index);
    if (point == instance->points.end()) throw Error(Format("there is no bonus point {0}", index));
    return point->second->Position();
}

void BonusPoints::LockPoint(int index) {
    // A set, so the lock by GenerateMapBonuses and the later one by the item count as one, and a
    // single unlock frees the point.
    if (instance && index != kNoPoint) instance->occupied.insert(index);
}

void BonusPoints::UnlockPoint(int index) {
    if (instance) instance->occupied.erase(index);
}
