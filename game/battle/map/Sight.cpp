#include "game/battle/map/Sight.h"

#include <algorithm>

#include "engine/physics/Queries.h"
#include "game/battle/BattleController.h"
#include "game/render/destruction/CrashTrigger.h"

using namespace engine;

bool IsHidden(Vector3 from, Vector3 to) {
    if (CastLine(from, to, BattleController::TerrainLayerMask(), Triggers::Ignore)) return true;
    // Gates share their layer with fences and trees, which shells break.
    static const LayerMask mask = {"Destructible"};
    static std::vector<RayHit> hits;  // kept for its memory
    CastRayAll(from, to - from, Distance(from, to), hits, mask);
    const bool isGateInTheWay =
        std::ranges::any_of(hits, [](const RayHit& hit) { return !hit.Object().Get<CrashTriggerBase>(); });
    hits.clear();
    return isGateInTheWay;
}
