/*
 * Dresses a vehicle model with camouflage, decals and special objects, whose assets are loaded
 * asynchronously. DrawCamouflage and DrawDecal each take a number from a counter; a task that
 * wakes after loading compares its number with the counter and gives up if a newer request has
 * come. In the hangar, events preview selected items, draw the installed kits and arm timers for
 * the end of rentals. Elsewhere OnCreate subscribes only to vehicles joining the battle. OnCreate
 * also finds the material handler, so it has to run before anything is painted.
 */
#include "game/vehicle/bodykits/BodykitController.h"

#include <set>
#include <utility>

#include "engine/content/Template.h"
#include "game/app/Events.h"
#include "game/app/VequorTimer.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/app/scenery/SharedMaterialsHandler.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/bodykits/PatternStorage.h"
#include "game/vehicle/bodykits/SpecialObjects.h"

using namespace engine;
using AssetBundles::AssetBundleManager;

namespace {

struct StickersParent {
    std::string_view name, path;
};
constexpr StickersParent kStickersParents[] = {{"Stickers_Body", "Body/Stickers_Body"},
                                               {"Stickers_Turret", "Body/Turret/Stickers_Turret"}};
constexpr std::string_view kAtgwPath = "Body/Turret/Add-Weapons/VL_armor_ptur_2";

constexpr std::string_view KEYWORD_SHOW_PATTERN = "_SHOW_PATTERN";
const PropertyName MASK_PROPERTY("_Camouflage");
const PropertyName kColorProperties[] = {PropertyName(Pattern::PATTERN_COLOR_KEY),
                                         PropertyName(Pattern::MARK_COLOR_KEY)};

std::shared_ptr<Pattern> FindPattern(int id) {
    const auto* found = PatternStorage::patternTextureParams.Find(id);
    // Null stands for an id without a pattern, which DrawCamouflage treats as no camouflage.
    return found ? *found : nullptr;
}

/// Templates are placed in the space of the model's root, whichever part carries them afterwards.
SceneObject& Attach(const Template& part, SceneObject& root, SceneObject& parent) {
    SceneObject& object = part.Copy().Place(&root);
    object.SetParent(&parent, KeepTransform::World);
    return object;
}

}  // namespace

ENGINE_MEMBERS(BodykitController, engine::Component) {
    members.Service(&BodykitController::gameData);
    members.Service(&BodykitController::profile);
}

void BodykitController::OnCreate() {
    // May be null for a model without a controller; SendDrawn and OnVehicleJoinedBattle check for
    // that.
    vehicleController = GetObject().Get<VehicleController>();
    sharedMaterialsHandler = GetObject().GetInChildren<SharedMaterialsHandler>(true);
    if (gameData->IsHangarScene()) {
        subscriptions.Add(EventId::PatternSelected, {this, &BodykitController::OnPatternSelected});
        subscriptions.Add(EventId::DecalSelected, {this, &BodykitController::OnDecalSelected});
        subscriptions.Add(EventId::VehiclesUpgradesReceived, {this, &BodykitController::OnUpgradesReceived});
    } else {
        subscriptions.Add(EventId::VehicleJoinedBattle, {this, &BodykitController::OnVehicleJoinedBattle});
    }
}

// --- Special objects

Task<> BodykitController::LoadSpecialObjects(Self self) {
    const auto settings = co_await AssetBundleManager::LoadGameAssetAsync<SpecialObjectsSettings>(
        "specialobjects", "SpecialObjectsSettings");
    // The component can be destroyed during any co_await, so self is tested again after each load
    // before it is used.
    const auto* listed =
        self && settings ? settings->GetObjectsByVehicleIdOrDefault(self->VehicleId) : nullptr;
    if (!listed) co_return;

    for (const SpecialObject& special : *listed) {
        if (!special.IsEnabled(self->gameData->BankModel())) continue;
        std::string name = special.bundleName;
        if (special.includeVehicleTemplateName)
            name.insert(0, GameData::vehicleInfos.At(self->VehicleId)->TemplateName());
        const auto model = co_await AssetBundleManager::LoadGameAssetAsync<Template>("specialobjects", name);
        if (!self) co_return;
        // A model that is missing costs only this one object, and the loop goes on with the next.
        if (!model) continue;
        SceneObject& root = self->GetObject();
        // The position of an object can depend on the hull or the turret; without a parent of its
        // own it hangs on the root.
        SceneObject* parent = special.GetParent(&root, root.Find("Body"), root.Find("Body/Turret"));
        self->specialObjects.emplace_back(model->Copy().Place(parent ? parent : &root));
    }
}

// --- Camouflage

Task<> BodykitController::DrawCamouflage(int camouflageId) {
    // Raised for removals too, so that a camouflage still loading cannot appear after it was taken
    // off.
    const int draw = ++camouflageDraws;
    // Both patterns are looked up before currentCamoId is overwritten. Drawing the same pattern
    // again must not unload the texture that is about to be used.
    const auto previous = FindPattern(currentCamoId), next = FindPattern(camouflageId);
    currentCamoId = camouflageId;
    if (previous && previous != next) previous->UnloadTexture();  // materials that show it still hold it
    const bool isRemoved = previous && !next;
    // Removal needs no loading and happens at once; the task then has no pattern and just reports
    // id 0.
    if (isRemoved) ResetCamouflage();
    return DrawCamouflageAsync(*this, next, isRemoved ? 0 : camouflageId, draw);
}

Task<> BodykitController::DrawCamouflageAsync(Self self, std::shared_ptr<Pattern> pattern, int camouflageId,
                                              int draw) {
    if (pattern) {
        const auto mask = co_await Pattern::GetTextureMask(pattern);
        // The handler copies the materials when the model starts; until then there is nothing to paint.
        while (self && !self->hasStarted)
            co_await NextFrame();
        // If draw 5 starts while draw 4 is loading, the task of draw 4 finds the counter at 5 and
        // ends without painting or sending an event.
        if (!self || draw != self->camouflageDraws) co_return;
        if (mask) self->ApplyCamouflage(*pattern, mask);
    }
    self->SendDrawn(EventId::BattleCamouflageDrawn, camouflageId);
}

void BodykitController::ApplyCamouflage(const Pattern& pattern, std::shared_ptr<Texture> mask) {
    sharedMaterialsHandler->SetTexture(MASK_PROPERTY, std::move(mask));
    sharedMaterialsHandler->EnableKeyword(KEYWORD_SHOW_PATTERN, true);
    sharedMaterialsHandler->SetTextureScale(MASK_PROPERTY, pattern.GetScale(VehicleId));
    for (const PropertyName property : kColorProperties) {
        // A pattern may leave out a colour, and the handler then keeps the one it has.
        if (const Color* color = pattern.PropertyKeysToColors.Find(property.Text()))
            sharedMaterialsHandler->SetColor(property, *color);
    }
    for (const auto& [property, value] : pattern.PropertyKeysToFloat)
        sharedMaterialsHandler->SetFloat(property, value);
}

// Mask, scale and float values stay on the materials; the next ApplyCamouflage sets mask and scale
// anew before it matters which pattern they came from.
void BodykitController::ResetCamouflage() {
    for (const PropertyName property : kColorProperties)
        sharedMaterialsHandler->ResetColor(property);
    sharedMaterialsHandler->EnableKeyword(KEYWORD_SHOW_PATTERN, false);
}

// --- Decal

Task<> BodykitController::DrawDecal(int decalId) {
    // Counted even when this decal is shown already: another one may still be loading.
    return DrawDecalAsync(*this, decalId, ++decalDraws);
}

Task<> BodykitController::DrawDecalAsync(Self self, int decalId, int draw) {
    if (decalId == self->currentDecalId) co_return;
    // An id without decal data, such as that of no decal, means removal: nothing is loaded and
    // both parts are emptied.
    const bool exists = GameData::decalInfos.Has(decalId);
    const bool isUnique = PatternStorage::decalEntity && PatternStorage::decalEntity->IsUniqueDecal(decalId);

    // All is loaded before anything changes, so a draw that fails or gives up leaves the model as it was.
    std::vector<std::pair<Handle<SceneObject>, std::shared_ptr<Template>>> stickers;
    // True once nothing more has to be loaded; the parts that follow are then listed with an empty
    // sticker, which clears them.
    bool isComplete = !exists;
    for (const StickersParent& place : kStickersParents) {
        const Handle<SceneObject> parent = self->GetObject().Find(place.path);
        if (!parent) continue;
        std::shared_ptr<Template> sticker;
        if (!isComplete) {
            // Decal 7 on a template named Tank loads Tank_Stickers_Body_7 and
            // Tank_Stickers_Turret_7, while a unique decal 7 loads Unique_7.
            const std::string name =
                isUnique ? Format("Unique_{0}", decalId)
                         : Format("{0}_{1}_{2}", GameData::vehicleInfos.At(self->VehicleId)->TemplateName(),
                                  place.name, decalId);
            sticker = co_await AssetBundleManager::LoadGameAssetAsync<Template>("vehicles/decals", name);
            if (!self || draw != self->decalDraws) co_return;
            if (!sticker) continue;  // this part keeps what it shows
            // A unique decal is shown once, on the first part for which it loads, and the other
            // part is cleared.
            isComplete = isUnique;
        }
        stickers.emplace_back(parent, sticker);
    }

    for (const auto& [parent, sticker] : stickers) {
        parent->DestroyChildren();
        // Attaching keeps the world transform, which can leave a local scale other than one, so it
        // is set afterwards.
        if (sticker) Attach(*sticker, self->GetObject(), *parent).SetLocalScale(Vector3::One());
    }
    // An unknown id is stored as 0, so a later request for 0 returns early.
    self->currentDecalId = exists ? decalId : 0;
    if (exists && !isUnique) self->SendDrawn(EventId::BattleStickerDrawn, decalId);
}

bool BodykitController::TryGetStickersRenderers(std::vector<Renderer*>& renderers) const {
    // Whatever the caller had in the vector is dropped; the result is false when neither part has
    // a renderer.
    renderers.clear();
    for (const StickersParent& place : kStickersParents) {
        const SceneObject* parent = GetObject().Find(place.path);
        if (!parent) continue;
        const auto below = parent->GetAllInChildren<Renderer>(true);
        renderers.insert(renderers.end(), below.begin(), below.end());
    }
    return !renderers.empty();
}

void BodykitController::SendDrawn(EventId id, int kitId) const {
    // Without a controller there is no player id to report, so nothing is sent.
    if (vehicleController) Dispatcher::Send(id, EventInfo_II(vehicleController->PlayerId(), kitId));
}

// --- Preview in the shops

bool BodykitController::IsPreviewModel() const {
    // Selections are ignored by a model that is inactive or belongs to another vehicle than the
    // installed one.
    return GetObject().IsActive() && VehicleId == profile->InstalledVehicle();
}
void BodykitController::OnPatternSelected(EventId, EventInfo* info) {
    if (IsPreviewModel()) DrawCamouflage(info->As<ItemEvent>().id);
}
void BodykitController::OnDecalSelected(EventId, EventInfo* info) {
    if (IsPreviewModel()) DrawDecal(info->As<ItemEvent>().id);
}

// --- End of rentals

void BodykitController::ArmExpiryTimers() {
    // Old subscriptions go first, so that calling this again does not leave a handler subscribed
    // twice.
    DisarmExpiryTimers();
    const auto upgrades = profile->InstalledVehicleUpgrades();
    if (!upgrades) return;
    const auto arm = [](const auto& rentals, const VequorTimer::Handler& handler) {
        // Ends at 100, 100 and 250 give two subscriptions, since one call of the handler removes
        // everything that has expired by then.
        std::set<std::int64_t> ends;  // rentals may end in the same second
        for (const auto& [id, rental] : rentals) {
            if (!rental.IsDead()) ends.insert(rental.CorrectedDeathTimeLong());
        }
        for (const std::int64_t end : ends)
            VequorTimer::Subscribe(end, handler);
    };
    arm(upgrades->ownedCamouflages, {this, &BodykitController::OnPatternExpired});
    arm(upgrades->ownedDecals, {this, &BodykitController::OnDecalExpired});
}

void BodykitController::DisarmExpiryTimers() {
    // No end time is passed: the handler, an object with its method, identifies what to remove.
    VequorTimer::Unsubscribe({this, &BodykitController::OnPatternExpired});
    VequorTimer::Unsubscribe({this, &BodykitController::OnDecalExpired});
}

void BodykitController::OnUpgradesReceived(EventId, EventInfo*) {
    if (!IsRunning()) return;
    ArmExpiryTimers();
    const auto upgrades = profile->InstalledVehicleUpgrades();
    // The timers are armed even when this model is not on show; only the drawing depends on that.
    if (upgrades && IsPreviewModel()) DrawInstalledKits(*upgrades);
}

void BodykitController::DrawInstalledKits(const VehicleUpgrades& upgrades) {
    const int camouflage = upgrades.CamouflageId(), decal = upgrades.DecalId();
    // Compares with the kit installed last, not with the one shown. If 3 is installed and 8 is
    // being previewed, an update that still says 3 leaves the preview alone.
    if (std::exchange(installedCamoId, camouflage) != camouflage) DrawCamouflage(camouflage);
    if (std::exchange(installedDecalId, decal) != decal) DrawDecal(decal);
}

void BodykitController::RemoveExpired(EventId expiredEvent) {
    // Has to come before the upgrades are read, so that the ids below no longer name an expired
    // kit.
    profile->RemoveExpiredBodykits();
    const auto upgrades = profile->InstalledVehicleUpgrades();
    if (upgrades && gameData->IsHangarScene() && IsPreviewModel()) {
        installedCamoId = upgrades->CamouflageId();
        installedDecalId = upgrades->DecalId();
        // Here the comparison is with what is shown, so a preview gives way to the installed kit
        // as well. DrawDecal makes the same check itself.
        if (installedCamoId != currentCamoId) DrawCamouflage(installedCamoId);
        DrawDecal(installedDecalId);
    }
    Dispatcher::Send(expiredEvent, EventInfo_SimpleEvent());
}

// --- Battle

void BodykitController::OnVehicleJoinedBattle(EventId, EventInfo* info) {
    // The event comes for other players' vehicles too, and only the own one goes further.
    if (!vehicleController || info->As<PlayerEvent>().playerId != vehicleController->PlayerId()) return;
    const auto superWeapon = vehicleController->SuperWeaponInfoModel();
    SceneObject* launcher = GetObject().Find(kAtgwPath);
    // The launcher is already part of the model and is switched on only for a vehicle whose super
    // weapon is an ATGW.
    if (launcher && superWeapon && superWeapon->SuperWeaponType() == SuperWeaponType::ATGW)
        launcher->SetActive(true);
}
