/*
 * Swaps the renderer's mesh for a recoloured copy while the component is enabled and puts the
 * original back afterwards. Copies come from a cache keyed by the source mesh. AdjustMesh uses the
 * same recolouring helper but changes the shown mesh in place.
 */
#include "game/render/vegetation/Foliage.h"

#include <map>

#include "engine/base/Format.h"
#include "engine/graphics/Renderer.h"

using namespace engine;

ENGINE_MEMBERS(Foliage, engine::Component) {}

namespace {

/// Calls `change` with each vertex's index and colour; white for a mesh without colours.
template <class Change>
void ChangeColors(Mesh& mesh, Change change) {
    std::vector<Color32> colors(mesh.Colors().begin(), mesh.Colors().end());
    colors.resize(mesh.VertexCount());
    for (std::size_t i = 0; i < colors.size(); ++i)
        colors[i] = ToColor32(change(i, ToColor(colors[i])));
    mesh.SetColors(colors);
}

/// The copy lives as long as any renderer shows it.
std::shared_ptr<Mesh> ModifiedCopy(const Mesh& source) {
    static std::map<const Mesh*, std::weak_ptr<Mesh>> copies;
    // The cache holds weak references, so it keeps no copy alive. Dropping expired entries here
    // stops it from growing.
    std::erase_if(copies, [](const auto& entry) { return entry.second.expired(); });
    if (std::shared_ptr<Mesh> known = copies[&source].lock()) return known;

    const std::shared_ptr<Mesh> copy = source.Copy();
    copy->SetPath(Format("{0}_Modified", source.Name()));
    std::vector<Vector2> wind = source.Uv2(2);
    // Pads a mesh that lacks the set, so that each vertex index is valid below.
    wind.resize(source.VertexCount());
    ChangeColors(*copy, [&](std::size_t i, Color c) {
        return Color{c.r, wind[i].x, source.Vertices()[i].y, c.a};
    });
    for (const int set : {1, 2, 3})
        copy->ClearUv(set);
    copies[&source] = copy;
    return copy;
}

}  // namespace

void Foliage::OnEnable() {
    auto* const renderer = GetObject().Get<MeshRenderer>();
    // Stays null without a renderer or mesh, and OnDisable then restores nothing.
    source = renderer ? renderer->SharedMesh() : nullptr;
    if (source) renderer->SetSharedMesh(ModifiedCopy(*source));
}

void Foliage::OnDisable() {
    auto* const renderer = GetObject().Get<MeshRenderer>();
    if (renderer && source) renderer->SetSharedMesh(std::move(source));
}

void Foliage::AdjustMesh() {
    const auto* const renderer = GetObject().Get<MeshRenderer>();
    if (!renderer || !renderer->SharedMesh()) return;
    // This is the shared mesh itself, so other renderers that show it change too.
    Mesh& mesh = *renderer->SharedMesh();
    ChangeColors(mesh, [&](std::size_t i, Color c) {
        const Vector3 p = mesh.Vertices()[i];
        // Blue grows with the square of the height: at 2 it is 2 * 0.2 = 0.4. Below the origin it
        // is 0.
        return Color{c.r, c.g, p.y * std::max(0.1f * p.y, 0.0f), Length(p)};
    });
}
