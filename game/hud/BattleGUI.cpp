/*
 * Brings a battle from the loading screen to the visible HUD. OnStart launches RevealBattle, which
 * waits for shaders and then for the vehicle and minimap, and takes the loading screen away. Apart
 * from that, the own vehicle's appearance shows the widgets that OnStart had hidden. The static
 * operations reach the HUD through Instance.
 */
#include "game/hud/BattleGUI.h"

#include "engine/content/Content.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/ShaderList.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/World.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/battle/BattleController.h"
#include "game/hud/BattleSettings.h"
#include "game/hud/aiming/ModuleGunSight.h"
#include "game/hud/score/StatTable.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/ISocialSettings.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

using MiscTools::SetObjectsActivity;

ENGINE_MEMBERS(BattleGUI, engine::Component) {
    members.Field("hideBeforeBattleEnter", &BattleGUI::hideBeforeBattleEnter);
    members.Field("disableOnTutorial", &BattleGUI::disableOnTutorial);
    members.Required("lblStatusBar", &BattleGUI::lblStatusBar);
    members.Required("gunSight", &BattleGUI::gunSight);
    members.Field("floatingJoystick", &BattleGUI::floatingJoystick);
    members.Required("minimap", &BattleGUI::minimap);
    members.Field("shaders", &BattleGUI::shaders);
    members.Service(&BattleGUI::profile);
    members.Service(&BattleGUI::splashScreen);
}

namespace {

// Seconds after which the loading screen ends anyway: rather a battle that stutters at first, or a slow connection.
constexpr double kMaxCompilation = 20, kMaxConnecting = 5;

/// Null for the shader of a map: the battle's scene has loaded its own.
engine::Task<std::shared_ptr<engine::Shader>> LoadShader(std::string path) {
    constexpr std::string_view kBuiltIn = "resources/", kVehicles = "velloa2/vehicles/";
    if (path.starts_with(kBuiltIn))
        co_return engine::Content::Current().Resource<engine::Shader>(path.substr(kBuiltIn.size()));
    if (!path.starts_with(kVehicles)) co_return nullptr;
    // The slash at the end of the prefix is kept as separator: "velloa2/vehicles/tank/Body" gives
    // "vehicles/tank" and the asset "Body".
    const std::size_t slash = path.rfind('/');
    co_return co_await AssetBundles::AssetBundleManager::LoadGameAssetAsync<engine::Shader>(
        "vehicles" + path.substr(kVehicles.size() - 1, slash - kVehicles.size() + 1), path.substr(slash + 1));
}

}  // namespace

void BattleGUI::OnCreate() {
    // The flag is static and outlives the HUD, so each new one has to reset it.
    IsInitialized = false;
    Instance = this;
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &BattleGUI::OnMainVehicleAppeared});
    subscriptions.Add(EventId::BeforeReconnecting, {this, &BattleGUI::OnBattleInterrupted});
    subscriptions.Add(EventId::BattleEnd, {this, &BattleGUI::OnBattleInterrupted});
    subscriptions.Add(EventId::VehicleDamageApplied, {this, &BattleGUI::OnVehicleDamageApplied});
}

void BattleGUI::OnStart() {
    // Launched before the early return, because the loading screen must end even if the vehicle is
    // already there.
    RevealBattle(this);
    if (IsInitialized) return;  // offline, the vehicle can appear within the first frame
    HideGunSight();
    SetStatusText(Localizer::GetText("ConnectionTry"));
    SetObjectsActivity(hideBeforeBattleEnter, false);
}

engine::Task<> BattleGUI::LoadShaders(engine::Handle<BattleGUI> self) {
    for (const std::string& path : self->shaders->Shaders()) {
        auto shader = co_await LoadShader(path);
        // The HUD can be destroyed during the wait, so the handle is tested before the loop
        // touches its list again. The stored pointers keep the shaders loaded as long as the HUD
        // exists.
        if (!self) co_return;
        self->loadedShaders.push_back(std::move(shader));
    }
}

engine::Task<> BattleGUI::RevealBattle(engine::Handle<BattleGUI> self) {
    const auto now = [] { return engine::World::Current().RealTime(); };
    // Without graphics there is nothing to compile, and the task goes straight to waiting for the
    // vehicle.
    if (self->shaders && engine::Graphics::Exists()) {
        const engine::Task<> loading = LoadShaders(self);
        const double deadline = now() + kMaxCompilation;
        // Compile is not called until loading is done, then once a frame until it returns true or
        // the time is up.
        while (self && now() < deadline && !(loading.IsDone() && self->shaders->Compile()))
            co_await engine::NextFrame();
    }
    // Counted from the end of the first stage, so the two limits add up to about 25 seconds at
    // worst.
    const double deadline = now() + kMaxConnecting;
    while (self && now() < deadline && !self->IsComplete())
        co_await engine::NextFrame();
    // If the HUD has gone, the loading screen is left as it is.
    if (!self) co_return;
    self->splashScreen->SetActive(false);
    self->splashScreen->ShowWaitingIndicator(false);
}

bool BattleGUI::IsComplete() const {
    const VehicleController* vehicle = BattleController::MyVehicle();
    // A vehicle without its paint or a minimap without its picture would be seen half-made, so
    // both are awaited.
    return vehicle && vehicle->IsPainted() && minimap->GetSprite();
}

void BattleGUI::OnMainVehicleAppeared(EventId, EventInfo*) {
    SetObjectsActivity(hideBeforeBattleEnter, true);
    // Must follow the line above: an object in both lists has to end up hidden in the tutorial.
    if (profile->IsBattleTutorial()) SetObjectsActivity(disableOnTutorial, false);
    // Set before the event goes out, so that its listeners already read true.
    IsInitialized = true;
    Dispatcher::Send(EventId::BattleGUIIntialized, EventInfo_SimpleEvent());
}

/// The loading screen's advice would lie over the numbers of the first hits.
void BattleGUI::OnVehicleDamageApplied(EventId, EventInfo* info) {
    const auto report = info->As<DamageReport>();
    const int me = BattleController::MyPlayerId();
    // Hits between other players leave the bar alone.
    if (report.victimId == me || report.attackerId == me) splashScreen->ShowAssetBundlesDownloadBar(false);
}

void BattleGUI::SetStatusText(std::string_view text) {
    if (!Instance) return;
    Instance->lblStatusBar->GetObject().SetActive(!text.empty());
    if (!text.empty()) Instance->lblStatusBar->SetText(text);
}

bool BattleGUI::IsWindowOnScreen() {
    return StatTable::OnScreen() || BattleSettings::OnScreen();
}

bool BattleGUI::IsTargetPlatformForShowingJoysticks() {
    // Both conditions must hold, so a mobile platform that also counts as web gets no joysticks.
    return GameData::IsMobilePlatform() && !ISocialSettings::IsWebPlatform();
}

void BattleGUI::HideGunSight() {
    if (Instance) Instance->gunSight->HideGunSight();
}

void BattleGUI::SetTargetGunSight(engine::Vector3 position, float sqrDistance) {
    if (Instance) Instance->gunSight->SetGunSight(position, sqrDistance);
}
