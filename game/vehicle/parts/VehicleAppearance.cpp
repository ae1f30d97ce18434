/*
 * Keeps a vehicle's renderers, outline and skin in step with whether it is shown, marked or
 * transparent. Initialize scans the hierarchy and picks the outline; InitializeAppearance then has
 * the bodykit draw on the hull and passes any sticker renderers to AddRenderers. Hiding works in
 * two ways at once, through a forced LOD level and through the `renderers` list, and the setters
 * act just on a change of value.
 */
#include "game/vehicle/parts/VehicleAppearance.h"

#include "engine/graphics/LodGroup.h"
#include "engine/graphics/Renderer.h"
#include "game/render/destruction/CrashableVehicle.h"
#include "game/render/outline/IOutlineController.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/bodykits/BodykitController.h"

using namespace engine;

void VehicleAppearance::Initialize() {
    lodGroup = vehicle.GetObject().Get<LodGroup>();
    RefreshRenderers();
    subscriptions.Add(EventId::BattleStickerDrawn, {this, &VehicleAppearance::OnBattleStickerDrawn});

    // One dummy serves all vehicles without an outline, the player's own among them, so the
    // pointer is never null from here on.
    static VQ::FX::OutlineControllerDummy noOutline;
    outlineController = vehicle.IsMain() ? nullptr : vehicle.GetObject().Get<IOutlineController>();
    if (!outlineController) outlineController = &noOutline;
    outlineController->Init(vehicle.IsMainsFriend());
    if (!vehicle.IsMain()) ReleaseMeshData();
}

void VehicleAppearance::ReleaseMeshData() const {
    for (const MeshRenderer* renderer : vehicle.GetObject().GetAllInChildren<MeshRenderer>(true)) {
        if (renderer->SharedMesh()) renderer->SharedMesh()->SetReadable(false);
    }
}

Task<> VehicleAppearance::InitializeAppearance() {
    // The handle turns null when the bodykit is destroyed, which can happen during any wait below.
    // Hence the new check after each one before it is used again.
    const Handle<BodykitController> bodykit = vehicle.BodykitController();  // goes with the vehicle
    if (!bodykit) co_return;
    bodykit->VehicleId = vehicle.VehicleId();
    co_await bodykit->SpecialObjectsLoading();
    if (!bodykit) co_return;
    // Held as a task and awaited last, so the decal and the stickers don't have to wait until the
    // camouflage is finished.
    const Task<> camouflage = bodykit->DrawCamouflage(vehicle.data.patternId);
    co_await bodykit->DrawDecal(vehicle.data.decalId);
    std::vector<Renderer*> stickers;
    if (bodykit && bodykit->TryGetStickersRenderers(stickers)) AddRenderers(stickers);
    co_await camouflage;
}

void VehicleAppearance::OnBattleStickerDrawn(EventId, EventInfo*) {
    if (!lodGroup) RefreshRenderers();
}

bool VehicleAppearance::SetIsVisible(bool shown) {
    if (std::exchange(visible, shown) == shown || !vehicle.GetObject().IsActiveInTree()) return false;
    // One past the last level draws none of them: with levels 0 to 2, level 3 is forced. -1 gives
    // the choice back to the group.
    if (lodGroup) lodGroup->ForceLevel(shown ? -1 : static_cast<int>(lodGroup->Levels().size()));
    // The loop below dereferences without a check, so handles of destroyed renderers have to go
    // first.
    std::erase(renderers, nullptr);
    for (const Handle<Renderer>& renderer : renderers)
        renderer->SetEnabled(shown);
    return true;
}

void VehicleAppearance::SetTransparency(float value) {
    static const PropertyName kTransparency("_Transparency");
    if (std::exchange(transparency, value) == value) return;
    for (const Handle<Renderer>& renderer : renderers) {
        if (!renderer) continue;
        if (value > 0)
            renderer->Overrides().SetFloat(kTransparency, value);
        else
            renderer->Overrides().Remove(kTransparency);  // a renderer with overrides isn't batched
    }
}

void VehicleAppearance::SetIsMarked(bool marked) {
    if (std::exchange(isMarked, marked) != marked && outlineController)
        outlineController->ShowOutline(marked);
}

void VehicleAppearance::AddRenderers(std::span<Renderer* const> added) {
    if (outlineController) outlineController->AddRenderers(added);
    // In a LOD group they join level 0 and not `renderers`; the forced level hides them with the
    // rest.
    if (lodGroup) return lodGroup->AddRenderers(0, added);
    for (Renderer* renderer : added) {
        renderers.emplace_back(renderer);
        // SetIsVisible acts on changes alone, so a renderer that arrives while the vehicle is
        // hidden has to be switched off here.
        if (!visible) renderer->SetEnabled(false);
    }
}

void VehicleAppearance::RefreshRenderers() {
    // Inactive ones too: upgraded modules are switched on later, and have to hide with the vehicle.
    std::vector<Renderer*> all = vehicle.GetObject().GetAllInChildren<Renderer>(true);
    // The wreck shows exactly when the vehicle doesn't.
    std::erase_if(all, [](const Renderer* renderer) {
        return renderer->GetObject().GetInParents<CrashTransformVehicle>();
    });
    // Replaces the list instead of extending it, so those that AddRenderers had put there don't
    // appear twice.
    renderers.assign(all.begin(), all.end());
    if (visible) return;
    for (Renderer* renderer : all)
        renderer->SetEnabled(false);
}
