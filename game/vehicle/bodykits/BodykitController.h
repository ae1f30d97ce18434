// Camouflage, decal and special objects of one vehicle model, in the hangar and in battle. Its owner calls:
//
//     bodykit->VehicleId = id;
//     co_await bodykit->SpecialObjectsLoading();
//     co_await bodykit->DrawCamouflage(camouflageId);
//     co_await bodykit->DrawDecal(decalId);
#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "game/app/Dispatcher.h"

class GameData;
class IProfile;
class Pattern;
class SharedMaterialsHandler;
class VehicleController;
class VehicleUpgrades;
namespace engine {
class Renderer;
class Texture;
}  // namespace engine

/// Stands on the root of the model. In the hangar it also previews what is selected in the shops, and it takes
/// rented kits off when their time is over.
class BodykitController : public engine::Component {
    ENGINE_CLASS(BodykitController)
public:
    /// Of the catalogue. The owner sets it before anything is drawn.
    int VehicleId = 0;

    /// Creates the extra models that the content lists for this vehicle.
    engine::Task<> SpecialObjectsLoading() { return LoadSpecialObjects(*this); }
    bool HasSpecialObjects() const { return !specialObjects.empty(); }
    const std::vector<engine::Handle<engine::SceneObject>>& SpecialObjectTransforms() const {
        return specialObjects;
    }

    /// Ends when the camouflage is on. An id without options, such as 0, removes it. Of overlapping draws the last one wins.
    engine::Task<> DrawCamouflage(int camouflageId);
    /// Ends when the stickers are in place. An id that the catalogue lacks removes them.
    engine::Task<> DrawDecal(int decalId);
    /// In the hangar: draws those of the vehicle's own kits that have changed since the last call, such as a prize. What the
    /// player tries on in a shop stays otherwise.
    void DrawInstalledKits(const VehicleUpgrades& upgrades);
    int CurrentCamoId() const { return currentCamoId; }
    int CurrentDecalId() const { return currentDecalId; }

    /// Fills `renderers` with those of the stickers; false when there are none.
    bool TryGetStickersRenderers(std::vector<engine::Renderer*>& renderers) const;

protected:
    void OnCreate() override;
    void OnStart() override { hasStarted = true; }
    void OnEnable() override { ArmExpiryTimers(); }
    void OnDisable() override { DisarmExpiryTimers(); }

private:
    using Self = engine::Handle<BodykitController>;

    static engine::Task<> LoadSpecialObjects(Self self);
    static engine::Task<> DrawCamouflageAsync(Self self, std::shared_ptr<Pattern> pattern, int camouflageId,
                                              int draw);
    void ApplyCamouflage(const Pattern& pattern, std::shared_ptr<engine::Texture> mask);
    void ResetCamouflage();
    static engine::Task<> DrawDecalAsync(Self self, int decalId, int draw);
    void SendDrawn(EventId id, int kitId) const;

    void OnPatternSelected(EventId, EventInfo* info);
    void OnDecalSelected(EventId, EventInfo* info);
    bool IsPreviewModel() const;
    void OnVehicleJoinedBattle(EventId, EventInfo* info);

    void ArmExpiryTimers();
    void DisarmExpiryTimers();
    void OnUpgradesReceived(EventId, EventInfo*);
    void OnPatternExpired() { RemoveExpired(EventId::PatternExpired); }
    void OnDecalExpired() { RemoveExpired(EventId::DecalExpired); }
    void RemoveExpired(EventId expiredEvent);

    int currentCamoId = 0, currentDecalId = 0;      // shown
    int installedCamoId = 0, installedDecalId = 0;  // of the vehicle, whatever is tried on
    int camouflageDraws = 0, decalDraws = 0;        // a draw gives up when a later one has begun
    bool hasStarted = false;
    std::vector<engine::Handle<engine::SceneObject>> specialObjects;
    engine::Handle<VehicleController> vehicleController;  // none in the hangar
    engine::Handle<SharedMaterialsHandler> sharedMaterialsHandler;
    GameData* gameData = nullptr;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
