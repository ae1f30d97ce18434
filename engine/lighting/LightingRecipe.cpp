// "arena.lighting.json" bakes the lighting of "arena.scene.json" beside it:
//     {"size": 256, "resolution": 256}
// Static renderers that cast shadows occlude and reflect the light. The renderer beside the scene's SceneLighting
// receives the lightmap; a LightProbesScatter, if there is one, places the probes above the scene's navigation mesh.
#include "engine/content/Packing.h"
#include "engine/content/Template.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Renderer.h"
#include "engine/lighting/LightTracer.h"
#include "engine/navigation/LightProbesScatter.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/physics/CollisionMesh.h"

namespace engine {
namespace {

struct LightingRecipe {
    ENGINE_RECORD(LightingRecipe)
    float size = 256;      // metres: the side of the square around the origin that the lightmap covers
    // With the defaults a texel is 256 / 256 = 1 metre wide.
    int resolution = 256;  // texels per side
    float reach = 20;      // metres within which geometry hides the sky
};

/// The enabled components of a detached scene's active objects.
class ActiveComponents {
public:
    // Walks the tree depth-first and keeps plain pointers into it, so the tree has to outlive this
    // object.
    explicit ActiveComponents(const NewTree& scene) {
        for (const auto& root : scene.Roots())
            Add(*root);
    }
    template <class T>
    std::vector<const T*> All() const {
        std::vector<const T*> found;
        for (const Component* component : components) {
            if (const auto* match = dynamic_cast<const T*>(component)) found.push_back(match);
        }
        return found;
    }
    // The first match in the order of the walk, or null. An object's own components come before
    // those of its children, so a match on a parent wins over one below it.
    template <class T>
    const T* First() const {
        const std::vector<const T*> found = All<T>();
        return found.empty() ? nullptr : found.front();
    }

    std::vector<Component*> components;

private:
    void Add(const SceneObject& object) {
        // Returning here skips the children too, so an inactive object hides its whole subtree,
        // while a disabled component drops out alone.
        if (!object.IsActive()) return;
        for (const auto& component : object.Components()) {
            if (component->IsEnabled()) components.push_back(component.get());
        }
        for (const SceneObject* child : object.Children())
            Add(*child);
    }
};

LightTracer MakeTracer(const ActiveComponents& scene, float reach) {
    LightingGeometry geometry;
    for (const MeshRenderer* renderer : scene.All<MeshRenderer>()) {
        // Baked light can't follow an object that moves; its shadow would stay behind at the old
        // place.
        if (renderer->GetObject().IsStatic() && renderer->CastsShadows()) geometry.Add(*renderer);
    }
    const Light* const sun = Light::BrightestSun(scene.All<Light>());
    const auto* const settings = scene.First<EnvironmentSettings>();
    // The scene may lack EnvironmentSettings, in which case a default Environment lights it.
    return {std::move(geometry), settings ? settings->environment : Environment(), sun, reach};
}

// A scene without a scatter gets no probes, which is fine; a scatter without a navigation mesh has
// nothing to place them on and fails the bake.
void BakeProbes(const ActiveComponents& scene, const LightTracer& tracer, BakedLighting::Data& baked) {
    const auto* const scatter = scene.First<LightProbesScatter>();
    if (!scatter) return;
    const auto* const navigation = scene.First<NavigationMap>();
    if (!navigation || !navigation->Mesh()) throw Error("light probes need the scene's navigation mesh");
    // The scatter gives positions in its object's space, but the tracer works in world space.
    for (const Vector3 local :
         scatter->CalculateLightProbesPositions(navigation->Mesh()->Data(), scene.components))
        baked.probes.push_back(tracer.BakeProbe(scatter->GetObject().PointToWorld(local)));
    // With a grid of 2 and an offset of 0.5 this is 3.5 metres; 1.5 is slightly more than the
    // square root of 2.
    baked.probeRadius =
        1.5f * scatter->gridSize + scatter->verticalOffset;  // a grid cell's diagonal, from the ground
}

void PackLighting(PackSource& source, ByteWriter& packed) {
    constexpr int kMaxResolution = 4096;
    const auto recipe = source.Read<LightingRecipe>();
    if (recipe.size <= 0 || recipe.resolution < 1 || recipe.resolution > kMaxResolution)
        throw Error("a lightmap needs a size, and a resolution of at most 4096");
    const NewTree tree = source.ReadTree(
        source.SceneOfSameName(),
        {&Mesh::Class(), &Material::Class(), &CollisionMesh::Class(), &NavigationMesh::Class()});
    // The components found below point into the tree, which therefore has to live until the end of
    // the function.
    const ActiveComponents scene(tree);
    const auto* const lighting = scene.First<SceneLighting>();
    const auto* const terrain = lighting ? lighting->GetObject().Get<MeshRenderer>() : nullptr;
    if (!terrain) throw Error("the scene needs a SceneLighting beside the MeshRenderer of its terrain");
    // Holds the terrain alone, since the lightmap covers nothing else. The tracer's geometry
    // contains the terrain once more if it is static and casts shadows.
    LightingGeometry receiver;
    receiver.Add(*terrain);

    const LightTracer tracer = MakeTracer(scene, recipe.reach);
    BakedLighting::Data baked;
    // Centred on the origin: a size of 64 gives a square from -32 to 32 along both axes.
    baked.area = {-recipe.size / 2, -recipe.size / 2, recipe.size, recipe.size};
    baked.lightmap.image = tracer.BakeLightmap(receiver, baked.area, recipe.resolution);
    baked.lightmap.format = PixelFormat::Data;
    baked.lightmap.filter = TextureFilter::Bilinear;
    baked.lightmap.mipmaps = false;
    BakeProbes(scene, tracer, baked);
    baked.Write(packed);
}
// Nothing calls PackLighting by name; this constant ties it to the file ending and to the class of
// the packed result.
const PackStep lighting(".lighting.json", BakedLighting::Class(), &PackLighting);

}  // namespace
}  // namespace engine

// These names are the keys in the recipe's JSON, so renaming one breaks existing recipes.
ENGINE_MEMBERS(engine::LightingRecipe) {
    members.Field("size", &engine::LightingRecipe::size);
    members.Field("resolution", &engine::LightingRecipe::resolution);
    members.Field("reach", &engine::LightingRecipe::reach);
}
