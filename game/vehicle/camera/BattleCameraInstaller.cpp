/*
 * Connects the battle camera to the service container. It takes the BattleCamera and the Camera
 * below it from the scene, binds them with the rig and the settings, and then chooses the
 * behaviours by the player's profile. Each state must appear in exactly one BindBehaviour call of
 * a branch, because BattleCamera stops its setup at a duplicate and can't enter a state that
 * nobody serves.
 */
#include "game/vehicle/camera/BattleCameraInstaller.h"

#include "engine/graphics/Camera.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/model/IProfile.h"
#include "game/render/lighting/CameraPostProcessorsManager.h"
#include "game/ui/input/MouseInputAllowedSignal.h"
#include "game/vehicle/camera/BattleCamera.h"
#include "game/vehicle/camera/FollowerBehaviours.h"
#include "game/vehicle/camera/RecoilCameraEffect.h"
#include "game/vehicle/camera/ShakeCameraEffect.h"
#include "game/vehicle/camera/ZoomedBehaviours.h"

using namespace engine;
using enum CameraState;

namespace {

template <class Behaviour>
void BindBehaviour(Container& c, std::vector<CameraState> states) {
    // Only the states are passed by hand; the container supplies the other constructor arguments,
    // such as the rig.
    c.Bind<IBattleCameraBehaviour>().To<Behaviour>().Arguments(std::move(states));
}

void BindCameraBehavioursAndEffects(Container& c) {
    c.Bind<IBattleCameraEffect>().To<ShakeCameraEffect>();
    c.Bind<IBattleCameraEffect>().To<RecoilCameraEffect>();
    const IProfile* const profile = c.Find<IProfile>();
    // Without a profile the camera follows the turret.
    if (profile && profile->MouseControlledCamera()) {
        BindBehaviour<FreeCameraBehaviour>(c, {MainFollower});
        c.GetSignals().Fire(MouseInputAllowedSignal{true});
        BindBehaviour<FreeControlledZoomedBehaviour>(c, {Zoomed});
        // The mouse orbit serves only the player's own vehicle; a killer is watched from behind
        // its turret in either mode.
        BindBehaviour<TargetFollowerBehaviour>(c, {OtherFollower});
    } else {
        BindBehaviour<ZoomedBehaviour>(c, {Zoomed});
        BindBehaviour<TargetFollowerBehaviour>(c, {MainFollower, OtherFollower});
    }
    BindBehaviour<IdleBehaviour>(c, {Idle});
}

}  // namespace

void InstallBattleCamera(Container& c) {
    auto* const battleCamera = World::Current().Find<BattleCamera>(true);
    Camera* const camera = battleCamera ? battleCamera->GetObject().GetInChildren<Camera>(true) : nullptr;
    // This also covers a missing BattleCamera, for which camera is null.
    if (!camera) throw Error("the battle scene needs a BattleCamera with a Camera below it");

    c.Bind<BattleCamera>().WithInterfaces<IBattleCamera>().FromScene().AtStart();
    c.Bind<Camera>().Instance(*camera);
    CameraPostProcessorsManager(*camera, battleCamera->GetObject());
    // The id sets the rig apart from other scene objects; CameraRig asks for it by the same id.
    c.Bind<SceneObject>().Instance(battleCamera->GetObject()).Id(VehicleParams::CameraTransform);
    c.Bind<BattleCameraSettings>()
        .WithInterfaces<IBaseCameraSettings, IRegularMotionCameraSettings, IShakeCameraEffectSettings,
                        ITurretBaseSettings>()
        .Instance(battleCamera->CameraSettings());
    BindCameraBehavioursAndEffects(c);
}
