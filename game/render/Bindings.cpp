#include "game/render/Bindings.h"

#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "engine/services/Container.h"
#include "game/render/effects/MapParticles.h"
#include "game/render/skidmarks/Skidmarks.h"

using namespace engine;

namespace {

void TouchOnly(std::string_view layerName, LayerMask touched) {
    for (int other = 0; other < 32; ++other)
        SetLayersCollide(LayerByName(layerName), other, touched.Has(other));
}

}  // namespace

void BindScenery(Container& c) {
    c.Bind<MapParticles>().FromScene();
    c.Bind<Skidmarks>().FromScene();
}

void SetUpSceneryLayers() {
    // Debris is simulated by each client for itself, so it must never push a vehicle or break other scenery.
    TouchOnly("Debris", {"Terrain"});
    TouchOnly("Destructible", {"Vehicles"});
    TouchOnly("Border", {"Vehicles"});
    TouchOnly("CameraObstacle", {});
}
