/*
 * Edits a renderer's material list by copying it, erasing the entries equal to the given material
 * and handing the copy back; Add also appends the material.
 */
#include "game/render/outline/OverlayMaterial.h"

#include "engine/graphics/Renderer.h"

namespace OverlayMaterial {
namespace {

auto MaterialsWithout(const engine::Renderer& renderer, const std::shared_ptr<engine::Material>& material) {
    std::vector materials(renderer.SharedMaterials().begin(), renderer.SharedMaterials().end());
    std::erase(materials, material);
    return materials;
}

}  // namespace

void Add(engine::Renderer& renderer, const std::shared_ptr<engine::Material>& material) {
    auto materials = MaterialsWithout(renderer, material);
    // A material that is present already ends up last, not doubled: A, M, B becomes A, B, M.
    materials.push_back(material);
    renderer.SetSharedMaterials(std::move(materials));
}

void Remove(engine::Renderer& renderer, const std::shared_ptr<engine::Material>& material) {
    renderer.SetSharedMaterials(MaterialsWithout(renderer, material));
}

}  // namespace OverlayMaterial
