/*
 * Switches the extra parts of a vehicle model on and off by the levels of its modules. OnCreate
 * collects the parts by their object names, and ShowModules tests each against the profile when a
 * vehicle is shown, joins the battle or receives a module. A part whose level has just been
 * reached also gets an outline, which OnFrame fades until the animation stops. activeModule points
 * into modules, so that list must not change after OnCreate.
 */
#include "game/hangar/modules/Modules.h"

#include <algorithm>
#include <cctype>

#include "engine/graphics/Animation.h"
#include "engine/graphics/Renderer.h"
#include "game/app/Events.h"
#include "game/hangar/modules/ModuleShop.h"
#include "game/hangar/stage/HangarVehicle.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/render/outline/OverlayMaterial.h"
#include "game/util/scene/SceneExtensions.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

namespace {

// The match is exact and in lower case, so "Gun" is not found; two spellings lead to Armor.
constexpr std::pair<std::string_view, ModuleType> kKinds[] = {
    {"armour", ModuleType::Armor}, {"armor", ModuleType::Armor},       {"engine", ModuleType::Engine},
    {"gun", ModuleType::Cannon},   {"recharge", ModuleType::Reloader}, {"shield", ModuleType::Tracks}};

constexpr float OUTLINE_WIDTH = 0.025f;
constexpr Color OUTLINE_COLOR = {0.92f, 0.54f, 0.16f, 1};
const PropertyName OUTLINE_COLOR_PROPERTY("_OutlineColor"), OUTLINE_WIDTH_PROPERTY("_Outline");

}  // namespace

ENGINE_MEMBERS(Modules, engine::Component) {
    members.Field("outlineMaterial", &Modules::outlineMaterial);
    members.Field("animation", &Modules::animation);
    members.Field("outlineAlpha", &Modules::outlineAlpha);
    members.Service(&Modules::profile);
}

// --- Module

std::optional<Module> Module::Parse(SceneObject& object) {
    const auto words = Split(object.Name(), '_');
    // The second word gives the kind and the fourth the step, so "06_gun_step" is refused here,
    // before words[3] is read.
    if (words.size() < 4 || words[3].empty()) return std::nullopt;
    for (const auto& [word, type] : kKinds) {
        // Only the first letter of the fourth word counts, in either case: b or B gives 66 - 65 +
        // 1 = 2.
        if (word == words[1])
            return Module{type, std::toupper(static_cast<unsigned char>(words[3][0])) - 'A' + 1, object};
    }
    return std::nullopt;
}

int Module::Level(int vehicleId) const {
    const auto maxLevel =
        static_cast<float>(GameData::vehicleInfos.At(vehicleId)->ModuleUpgradesMaxLevel(type));
    // Spreads the steps evenly over the levels and drops the fraction. With a max level of 12,
    // step 2 gives 12 / 5 * 2 = 4.8 and shows from level 4. With a max level of 3, step 1 gives
    // 0.6 and shows from level 0.
    return static_cast<int>(maxLevel / VISUAL_MODULES_AMOUNT * static_cast<float>(id));
}

bool Module::CheckOwnship(IProfile& profile, int vehicleId) const {
    const auto* upgrades = profile.VehicleUpgrades().Find(vehicleId);
    // Level needs the vehicle's info, so its presence is tested first.
    return upgrades && GameData::vehicleInfos.Has(vehicleId) &&
           (*upgrades)->GetModuleLevel(type) >= Level(vehicleId);
}

void Module::SetActive(bool active) const {
    sceneObject->SetActive(active);
    // Hidden steps were left out when the model got its own materials, so they would miss its camouflage.
    auto* renderer = sceneObject->Get<Renderer>();
    const auto* mount = sceneObject->Parent()->Get<Renderer>();
    // A part without a renderer, or whose parent has none, keeps its own material.
    if (active && renderer && mount) renderer->SetSharedMaterial(mount->SharedMaterial());
}

// --- Modules

void Modules::OnCreate() {
    for (SceneObject* object : TransformExtensions::GetAllChildrenRecursively(GetObject())) {
        if (const auto step = Module::Parse(*object)) modules.push_back(*step);
    }
    vehicleController = GetObject().GetInParents<VehicleController>();
    subscriptions.Add(EventId::VehicleJoinedBattle, {this, &Modules::OnVehicleJoinedBattle});
    subscriptions.Add(EventId::HangarVehicleGeometryLoaded, {this, &Modules::OnVehicleShown});
    subscriptions.Add(EventId::VehicleSelected, {this, &Modules::OnVehicleShown});
    subscriptions.Add(EventId::ModuleReceived, {this, &Modules::OnModuleReceived});
    SetEnabled(false);  // until an outline fades
}

void Modules::ShowModules(int vehicleId) {
    for (const Module& step : modules)
        step.SetActive(step.CheckOwnship(*profile, vehicleId));
}

void Modules::OnVehicleShown(EventId, EventInfo* info) {
    // A model under a VehicleController ignores the hangar's events and waits for
    // VehicleJoinedBattle instead.
    if (!vehicleController) ShowModules(info->As<ItemEvent>().id);
}

void Modules::OnVehicleJoinedBattle(EventId, EventInfo* info) {
    // CheckOwnship reads this player's profile, so its levels must not be applied to the vehicles
    // of others.
    if (vehicleController && vehicleController->IsMain() &&
        info->As<PlayerEvent>().playerId == vehicleController->PlayerId())
        ShowModules(vehicleController->VehicleId());
}

void Modules::OnModuleReceived(EventId, EventInfo* info) {
    const auto [vehicleId, type] = info->As<ModuleEvent>();
    // The vehicle shop may have another one on the stage.
    const auto* slot = GetObject().GetInParents<HangarVehicle>();
    if (vehicleId != profile->InstalledVehicle() || !slot || slot->VehicleId() != vehicleId) return;

    // Comes before the outline, because SetActive replaces the renderer's shared material.
    ShowModules(vehicleId);
    const int level = profile->InstalledVehicleUpgrades()->GetModuleLevel(type);
    // Looks for a step that starts exactly at the new level. With a max level of 10 the steps
    // start at 2, 4, 6, 8 and 10, so level 5 finds none and merely takes an old outline off. If
    // two steps start at the same level, the first in the list is outlined.
    const auto reached = std::ranges::find_if(
        modules, [&](const Module& step) { return step.type == type && step.Level(vehicleId) == level; });
    SetOutline(reached == modules.end() ? nullptr : &*reached);
}

void Modules::SetOutline(const Module* step) {
    const auto rendererOf = [](const Module* of) { return of ? of->sceneObject->Get<Renderer>() : nullptr; };
    // Removal needs the same material object that was added, so it must come before the copy below
    // replaces outlineMaterial.
    if (Renderer* outlined = rendererOf(activeModule)) OverlayMaterial::Remove(*outlined, outlineMaterial);
    // Set only if renderer, material and animation are all there, which lets OnFrame use the last
    // two once it has tested activeModule.
    activeModule = rendererOf(step) && outlineMaterial && animation ? step : nullptr;
    SetEnabled(activeModule != nullptr);
    if (!activeModule) return;
    // The width and the fading colour go to a copy, so that other users of the material keep their
    // own values.
    outlineMaterial = outlineMaterial->Copy();
    outlineMaterial->SetFloat(OUTLINE_WIDTH_PROPERTY, OUTLINE_WIDTH);
    outlineMaterial->SetColor(OUTLINE_COLOR_PROPERTY, OUTLINE_COLOR);
    OverlayMaterial::Add(*rendererOf(step), outlineMaterial);
    animation->Play();
}

void Modules::OnFrame() {
    // SetOutline also disables the component, so the frames end here until the next outline.
    if (!activeModule || !animation->IsPlaying()) return SetOutline(nullptr);
    // The other factors are 1, so only the alpha changes: an outlineAlpha of 0.5 gives 1 * 0.5 =
    // 0.5.
    outlineMaterial->SetColor(OUTLINE_COLOR_PROPERTY, OUTLINE_COLOR * Color{1, 1, 1, outlineAlpha});
}
