// "marks.overlay.json" cuts MeshDecals out of a terrain and bakes them into one mesh in world space:
//     {"ground": "terrain.model", "decals": [{"rect": [0, 0, 0.5, 0.5], "color": "#000000A0", "at": [[10, 20, 45, 4]]}]}
// "at" is as in a scatter rule; a decal's scale is its half size. "rect" is the part of the material's texture.
#include "engine/content/Packing.h"
#include "engine/recipes/ModelRecipe.h"
#include "game/authoring/AuthoringScope.h"
#include "game/authoring/decals/MeshDecal.h"

using namespace engine;
using Vequor::DecalSystem::MeshDecal;

struct OverlayRecipe {
    ENGINE_RECORD(OverlayRecipe)
    struct Item {
        ENGINE_RECORD(Item)
        std::vector<ScatterPoint> at;
        bool both = false;
        // The x, y, width and height, as fractions of the texture.
        Vector4 rect = {0, 0, 1, 1};
        Color color;
    };
    std::string ground;
    std::vector<Item> decals;
};

ENGINE_MEMBERS(OverlayRecipe::Item) {
    members.Field("at", &Item::at);
    members.Field("both", &Item::both);
    members.Field("rect", &Item::rect);
    members.Field("color", &Item::color);
}
ENGINE_MEMBERS(OverlayRecipe) {
    members.Field("ground", &OverlayRecipe::ground);
    members.Field("decals", &OverlayRecipe::decals);
}

namespace {

constexpr float kLift = 0.025f;  // above painted paths, below skid marks

// Places decals on a ground, lets each build its mesh there and gathers the results in world
// space. The authoring scope is a member because UpdateDecal does nothing outside one, so it has
// to last while decals are added.
class OverlayBaker {
public:
    // The ground serves twice: the scatterer is made from it, and the scene gets it as the surface
    // that the decals fall on.
    OverlayBaker(PackSource& source, const std::string& groundFile)
        : scatterer(readGround(source, groundFile)) {
        authoring.AddGround(source, groundFile);
    }

    void AddDecals(const OverlayRecipe::Item& item) {
        // Only the proportions of the rectangle within the texture matter.
        const auto sprite = std::make_shared<Sprite>(
            std::make_shared<Texture>(Image(1, 1)), Rect{item.rect.x, item.rect.y, item.rect.z, item.rect.w});
        for (SceneObject* object : Place(item)) {
            // The settings go in through the callback because the mesh is read as soon as Add
            // returns, with no further update in between.
            auto& decal = static_cast<MeshDecal&>(object->Add(MeshDecal::Class(), [&](Component& added) {
                auto& settings = static_cast<MeshDecal&>(added);
                settings.sprite = sprite;
                settings.color = item.color;
                // The push is in the decal's space and grows with its scale: at scale 4 it is
                // 0.00625, which makes 0.025 in the world.
                settings.pushDistance = kLift / object->LocalScale().y;
            }));
            // A decal without a valid result is passed over; the bake fails only when none at all
            // is kept.
            if (decal.IsValid()) Keep(object->Get<MeshRenderer>()->SharedMesh(), *object);
        }
    }

    MeshData Finish() const {
        if (pieces.empty()) throw Error("nothing lies on the ground");
        Mesh combined;
        combined.Combine(pieces);
        return MeshData::From(combined);
    }

private:
    std::vector<SceneObject*> Place(const OverlayRecipe::Item& item) {
        ScatterRule rule;
        rule.at = item.at;
        rule.both = item.both;
        std::vector<SceneObject*> objects;
        for (const ScatteredCopy& copy : scatterer.Apply(rule, {})) {
            objects.push_back(&SceneObject::Create("Overlay"));
            objects.back()->SetPose(copy.position, copy.rotation);
            objects.back()->SetLocalScale(Vector3::One() * copy.scale);
        }
        return objects;
    }

    void Keep(const std::shared_ptr<Mesh>& mesh, const SceneObject& object) {
        // The piece holds a bare pointer, so the mesh has to be kept alive here until Finish has
        // combined it.
        meshes.push_back(mesh);
        pieces.push_back({mesh.get(), 0, object.LocalToWorld()});
    }

    // Declared first, so the scope begins before the scatterer is made and ends after the other
    // members are gone.
    AuthoringScope authoring;
    Scatterer scatterer;
    std::vector<std::shared_ptr<Mesh>> meshes;
    std::vector<Mesh::Piece> pieces;
};

void PackOverlay(PackSource& source, ByteWriter& packed) {
    const auto recipe = source.Read<OverlayRecipe>();
    OverlayBaker baker(source, recipe.ground);
    // Colours and texture parts are stored in the vertices, so all items can share one mesh.
    for (const OverlayRecipe::Item& item : recipe.decals)
        baker.AddDecals(item);
    ModelMeshes{baker.Finish(), {}}.Pack(source, packed);
}
const PackStep overlays(".overlay.json", Mesh::Class(), &PackOverlay);

}  // namespace
