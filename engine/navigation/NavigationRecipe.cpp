// "arena.navigation.json" bakes the navigation mesh of "arena.scene.json" beside it from all its static
// colliders:
//     {"rules": {"radius": 2, "slope": 35}, "layers": ["Default", "Terrain"]}
#include "engine/content/Packing.h"
#include "engine/content/Template.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Layers.h"

namespace engine {
namespace {

struct NavigationRecipe {
    ENGINE_RECORD(NavigationRecipe)
    NavigationSettings rules;
    LayerMask layers = kQueryLayers;
};

/// Collects the triangles of static colliders, each with its area.
class BakeGeometry {
public:
    explicit BakeGeometry(LayerMask layers) : layers(layers) {}

    void Add(const SceneObject& object, int area) {
        // Returning here skips the children as well, so everything below an inactive object or a
        // rigid body stays out of the bake.
        if (!object.IsActive() || object.Get<RigidBody>()) return;
        // A surface replaces the area handed down by the parent, and the new one goes on to the
        // children. The -1 for "Not Walkable" is inherited likewise, until a surface farther down
        // names another area.
        if (const auto* surface = object.Get<NavigationSurface>()) {
            area = NavigationAreaByName(surface->Area());
            if (area < 0) throw Error(object.Path() + ": there is no navigation area " + surface->Area());
            if (area == notWalkable) area = -1;
        }
        vertices.clear();
        for (const Collider* collider : object.GetAll<Collider>()) {
            // The layer decides only about this object's own colliders; its children are still
            // visited.
            if (collider->IsEnabled() && !collider->IsTrigger() && layers.Has(object.Layer()))
                collider->AddTriangles(vertices);
        }
        for (std::size_t i = 0; i < vertices.size(); i += 3)
            triangles.push_back({{vertices[i], vertices[i + 1], vertices[i + 2]}});
        // resize() fills just the new entries, so earlier triangles keep their areas: with 10
        // triangles before and 4 from this object, entries 10 to 13 get `area`. It must run before
        // the children add theirs.
        areas.resize(triangles.size(), area);
        for (const SceneObject* child : object.Children())
            Add(*child, area);
    }

    std::vector<NavigationMeshData::Triangle> triangles;
    std::vector<int> areas;

private:
    const int notWalkable = NavigationAreaByName("Not Walkable");
    const LayerMask layers;
    std::vector<Vector3> vertices;
};

void PackNavigation(PackSource& source, ByteWriter& packed) {
    const auto recipe = source.Read<NavigationRecipe>();
    const NewTree tree = source.ReadTree(source.SceneOfSameName(), {&CollisionMesh::Class()});
    BakeGeometry geometry(recipe.layers);
    // Roots begin in area 0, which holds for their subtrees until a surface changes it.
    for (const auto& root : tree.Roots())
        geometry.Add(*root, 0);
    BuildNavigation(geometry.triangles, geometry.areas, recipe.rules).Write(packed);
}
const PackStep navigation(".navigation.json", NavigationMesh::Class(), &PackNavigation);

}  // namespace
}  // namespace engine

ENGINE_MEMBERS(engine::NavigationRecipe) {
    members.Field("rules", &engine::NavigationRecipe::rules);
    members.Field("layers", &engine::NavigationRecipe::layers);
}
