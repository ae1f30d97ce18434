/*
 * Fires shells at a steady pace from the owner's shot point until the consumable's duration is
 * over. OnFrame keeps the pace and starts Shoot, which waits for a pooled shell and then activates
 * it in the direction chosen before the wait.
 */
#include "game/weapons/items/MachineGun.h"

#include "engine/scene/World.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/Shell.h"
#include "game/weapons/ShellPoolManager.h"

using namespace engine;

ENGINE_MEMBERS(MachineGun, SuperWeapon) {
    members.Field("shellTemplateName", &MachineGun::shellTemplateName);
    members.Field("firstShotSounds", &MachineGun::firstShotSounds);
    members.Field("moreShotSounds", &MachineGun::moreShotSounds);
    members.Field("shotDelay", &MachineGun::shotDelay);
    members.Service(&MachineGun::shellPoolManager);
}

void MachineGun::OnRealtimeInstantiate(const MessageInfo& info) {
    SuperWeapon::OnRealtimeInstantiate(info);
    AttachToShotPoint();
    isShooting = true;
    nextShotTime = World::Current().Time() + shotDelay;
    CallLater({this, &MachineGun::Shutdown}, consumableInfoModel->Duration());
}

void MachineGun::OnFrame() {
    const double now = World::Current().Time();
    if (!isShooting || now <= nextShotTime) return;
    // Counted from this frame, not from the planned time: with a delay of 0.25, a frame that took
    // a second gives one shot, not four.
    nextShotTime = now + shotDelay;
    Shoot();
}

Task<> MachineGun::Shoot() {
    constexpr int FIRST_SHOTS_AMOUNT = 3;
    // The gun may be destroyed during the wait below. This handle lives in the coroutine, so it
    // can be asked before any member is touched.
    const Handle<MachineGun> self = this;
    const bool isFirst = ++shotCount <= FIRST_SHOTS_AMOUNT;
    const Vector3 origin = owner->ShotOrigin();
    const Handle<Shell> shell = co_await shellPoolManager->GetShell(
        shellTemplateName, origin, Quaternion::LookRotation(ShotDirection(origin)));
    if (!shell) co_return;
    // The shell was already handed out, so it must be switched off here.
    if (!self || !owner) co_return shell->Disactivate();
    shell->SetOwnerSpeed(std::abs(owner->CurrentSpeed()));
    shell->Activate(*owner, CalcPower(nullptr), owner->HitMask(), -1, GunShellInfo::ShellType::MachineGun);
    ShowShot(isFirst ? firstShotSounds : moreShotSounds);
}

Vector3 MachineGun::ShotDirection(Vector3 origin) const {
    const Vector3 forward = GetObject().Forward();
    if (owner->IsMine()) return owner->TargetAimed() ? owner->TargetPosition() - origin : forward;
    if (!target) return forward;
    // Where a copy aims now is not known here.
    const Vector3 toTarget = AimPoint() - origin;
    // With a limit of 10 degrees, a target 12 degrees off the barrel is ignored and the shell
    // flies straight ahead.
    return Angle(toTarget, forward) < owner->MaxShootAngle() ? toTarget : forward;
}

void MachineGun::Shutdown() {
    // Copies stop firing now, though they exist until the owner's destruction reaches them.
    isShooting = false;
    DestroyForAllIfMine();
}
