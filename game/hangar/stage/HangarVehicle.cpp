/*
 * Loads a vehicle's model when its slot is enabled and destroys it when the slot is disabled.
 * LoadGeometry runs as a coroutine: it fetches a template, has CreateModel build and place it,
 * waits for the bodykit's special objects and then draws the installed kits. The counter loads
 * ties these steps together, since each switch of the slot raises it and a load that finds a newer
 * number stops. The id must be set before the slot is enabled, or nothing is loaded.
 */
#include "game/hangar/stage/HangarVehicle.h"

#include "engine/base/Text.h"
#include "engine/content/Template.h"
#include "engine/graphics/Renderer.h"
#include "game/app/Events.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/hangar/HangarController.h"
#include "game/hangar/camera/CamLookTransform.h"
#include "game/hangar/shops/VehicleShop.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/util/scene/SceneExtensions.h"
#include "game/vehicle/bodykits/BodykitController.h"

using namespace engine;
using AssetBundles::AssetBundleManager;

namespace {

constexpr std::string_view kBundle = "vehicles/hangar";
constexpr std::string_view VEHICLE_POINT = "VehiclePoint", HANGAR_POINT = "HangarPoint";

}  // namespace

ENGINE_MEMBERS(HangarVehicle, engine::Component) {
    members.Service(&HangarVehicle::profile);
    members.Service(&HangarVehicle::container);
}

const VehicleInfo& HangarVehicle::Info() const {
    return *GameData::vehicleInfos.At(id);
}

// The id is the first piece between underscores, unless that piece contains the title's short
// name; then it is the second. A name made of the title piece alone yields nothing.
std::optional<int> HangarVehicle::TryParseIdFromObjectName(std::string_view name) {
    const auto pieces = Split(name, '_');
    const bool hasTitleFirst =
        pieces[0].find(GameData::GetInterfaceShortName(Interface::Lorvex)) != name.npos;
    if (hasTitleFirst && pieces.size() < 2) return std::nullopt;
    return ParseInteger(pieces[hasTitleFirst ? 1 : 0]);
}

int HangarVehicle::IdFromObjectName() const {
    const std::optional<int> parsed = TryParseIdFromObjectName(GetObject().Name());
    if (!parsed) throw Error(Format("{0} holds no vehicle id", GetObject().Name()));
    return *parsed;
}

// The model is the slot's first child: CreateModel puts it there and UnloadGeometry clears all
// children.
SceneObject* HangarVehicle::Model() const {
    return GetObject().ChildCount() > 0 ? GetObject().Children()[0] : nullptr;
}
HangarVehicleCamParams* HangarVehicle::CamParams() const {
    return GetObject().GetInChildren<HangarVehicleCamParams>(true);
}
BodykitController* HangarVehicle::Bodykit() const {
    return Model() ? Model()->Get<BodykitController>() : nullptr;
}
MeshRenderer* HangarVehicle::BodyRenderer() const {
    // The body is recognised by name, either its own or its parent's, and the first match wins.
    for (MeshRenderer* renderer : GetObject().GetAllInChildren<MeshRenderer>(true)) {
        const SceneObject& part = renderer->GetObject();
        if (part.Name() == "Body" || part.Parent()->Name() == "Mesh_Body") return renderer;
    }
    return nullptr;
}

void HangarVehicle::OnEnable() {
    if (id > 0) LoadGeometry(*this, ++loads);
}
void HangarVehicle::OnDisable() {
    UnloadGeometry();
}

void HangarVehicle::UnloadGeometry() {
    // Makes a load that is still waiting find itself outdated, so it cannot put a model into a
    // slot that is switched off.
    ++loads;
    isLoading = false;
    GetObject().DestroyChildren();
}

Task<> HangarVehicle::LoadGeometry(Handle<HangarVehicle> self, int load) {
    if (!HangarController::Instance)
        co_return LogError("HangarController.Instance is null!!! exit LoadGeometry()");
    // Needed after each co_await, as the slot may be gone or switched by then. If load 1 is
    // waiting while the slot goes off and on again, loads becomes 2 and then 3, and only load 3
    // may finish.
    const auto isWanted = [&] { return self && self->loads == load; };
    self->isLoading = true;

    const std::string name = self->Info().TemplateNameHangar();
    std::shared_ptr<Template> source;
    if (self->Info().IsComingSoon() && VehicleShop::Instance)
        source = VehicleShop::Instance->ComingSoonTemplate();
    // Also the way for a coming vehicle when the shop is absent or has no template for it.
    if (!source) source = co_await AssetBundleManager::LoadGameAssetAsync<Template>(kBundle, name);
    // An outdated load leaves isLoading alone, because the flag may already belong to a newer one.
    if (!isWanted()) co_return;
    if (!source) {
        self->isLoading = false;
        co_return LogError("The bundle {0} has no {1}", kBundle, name);
    }

    self->CreateModel(*source);
    if (BodykitController* bodykit = self->Bodykit()) {
        bodykit->VehicleId = self->id;
        co_await bodykit->SpecialObjectsLoading();
        if (!isWanted()) co_return;
    }
    // Cleared before the kits are drawn, so that receivers of HangarVehicleGeometryLoaded do not
    // find the slot still loading.
    self->isLoading = false;
    self->DrawInstalledKits();
}

void HangarVehicle::CreateModel(const Template& source) {
    SceneObject& model = container->Create(source, &GetObject());
    if (Info().IsComingSoon() && VehicleShop::Instance && VehicleShop::Instance->ComingSoonMaterial()) {
        for (MeshRenderer* renderer : model.GetAllInChildren<MeshRenderer>(true))
            renderer->SetSharedMaterial(VehicleShop::Instance->ComingSoonMaterial());
    }
    if (GameData::IsGame(Game::Pelmora)) CorrectPlacement(model);
    // Comes after the placement, so listeners meet the model in its final pose.
    CamParamsLoaded(CamParams());
}

void HangarVehicle::CorrectPlacement(SceneObject& model) const {
    const auto stage =
        GameInfo::GetHangarSceneSceneObjectName(GameData::CurInterface(), profile->IsPlayerVIP());
    const SceneObject* target = World::Current().FindObject(Format("/{0}/{1}", stage, VEHICLE_POINT));
    const SceneObject* own = model.Find(HANGAR_POINT);
    if (!target || !own) return;
    // Shifts the model by the gap between the two points. With equal angles, a model at x = 0
    // whose own point is at 2 moves to 3 for a target at 5, which brings that point to 5.
    model.SetPose(model.Position() + target->Position() - own->Position(),
                  Quaternion::Euler(model.EulerAngles() + target->EulerAngles() - own->EulerAngles()));
}

void HangarVehicle::DrawInstalledKits() {
    const auto* upgrades = profile->VehicleUpgrades().Find(id);
    // A vehicle without upgrades in the profile gets no kits, and the event is not sent for it
    // either.
    if (!upgrades) return;
    if (BodykitController* bodykit = Bodykit()) bodykit->DrawInstalledKits(**upgrades);
    Dispatcher::Send(EventId::HangarVehicleGeometryLoaded, ItemEvent{id});
}

std::string_view GameInfo::GetHangarSceneSceneObjectName(Interface currentGame, bool isVip) {
    if (currentGame != Interface::Pelmora) return {};
    return isVip ? "Hangar_Pelmora_Premium" : "Hangar_Pelmora_Standart";
}
