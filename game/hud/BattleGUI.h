// The battle HUD is one window (content/resources/Hud/BattleMain) with BattleGUI on its root. Its parts know neither each
// other nor the root: each listens to the event bus, also while it is hidden, and shows or hides itself.
#pragma once

#include <string_view>

#include "engine/scene/Task.h"
#include "game/app/Dispatcher.h"
#include "game/hud/Widgets.h"

namespace engine {
class Shader;
class ShaderList;
}  // namespace engine
class ISplashScreen;
class ModuleGunSight;

/// Owns the status line, and reveals the HUD when the own vehicle appears. Without a HUD the static operations do nothing.
class BattleGUI : public engine::Component {
    ENGINE_CLASS(BattleGUI)
public:
    inline static engine::Handle<BattleGUI> Instance;
    /// From the first appearance of the own vehicle.
    inline static bool IsInitialized = false;

    /// An empty text hides the line.
    static void SetStatusText(std::string_view text);
    /// The score table or the battle settings are open: the own vehicle neither fires nor turns its turret.
    static bool IsWindowOnScreen();
    static bool IsTargetPlatformForShowingJoysticks();

    static void HideGunSight();
    /// Puts the gun sight on a point in the world.
    static void SetTargetGunSight(engine::Vector3 position, float sqrDistance);

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    /// Ends the loading screen once nothing has to be compiled in the fight, and nothing is seen half-made. A task, since a
    /// routine would end when something hides the HUD.
    static engine::Task<> RevealBattle(engine::Handle<BattleGUI> self);
    static engine::Task<> LoadShaders(engine::Handle<BattleGUI> self);
    bool IsComplete() const;
    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnVehicleDamageApplied(EventId, EventInfo* info);
    void OnBattleInterrupted(EventId, EventInfo*) { HideGunSight(); }

    ObjectList hideBeforeBattleEnter, disableOnTutorial;
    engine::Handle<engine::Label> lblStatusBar;
    engine::Handle<ModuleGunSight> gunSight;
    engine::Handle<engine::SceneObject> floatingJoystick;
    engine::Handle<engine::UIImage> minimap;
    std::shared_ptr<engine::ShaderList> shaders;  // what a battle draws
    std::vector<std::shared_ptr<engine::Shader>> loadedShaders;

    IProfile* profile = nullptr;
    ISplashScreen* splashScreen = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
