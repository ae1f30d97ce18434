/*
 * Common ground for weapons that fire from their owner's shot point: attaching to it, showing and
 * counting shots, and ending for everybody. Derived classes call OnRealtimeInstantiate first,
 * because AttachToShotPoint and ShowShot use the owner without asking whether there is one.
 */
#include "game/weapons/items/SuperWeapon.h"

#include "engine/rooms/NetworkView.h"
#include "game/audio/AudioDispatcher.h"
#include "game/battle/BattleEvents.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/util/CollectionExtensions.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(SuperWeapon, ConsumableWeapon) {
    members.Required("shotEffect", &SuperWeapon::shotEffect);
}

void SuperWeapon::OnRealtimeInstantiate(const MessageInfo& info) {
    ConsumableWeapon::OnRealtimeInstantiate(info);
    if (!owner) throw Error("its owner is not in the battle");
}

void SuperWeapon::AttachToShotPoint() {
    SceneObject& object = GetObject();
    // The zero offsets below then give the weapon exactly the pose of the shot point, which
    // ShowShot uses for its effect.
    object.SetParent(owner->GetShotPoint(*this), KeepTransform::Local);
    object.SetLocalPosition({});
    object.SetLocalRotation({});
    subscriptions.Add(EventId::VehicleKilled, {this, &SuperWeapon::OnVehicleKilled});
}

void SuperWeapon::OnVehicleKilled(EventId, EventInfo* info) {
    if (info->As<KillEvent>().victimId == instantiationData.OwnerId) DestroyForAllIfMine();
}

void SuperWeapon::DestroyForAllIfMine() {
    // A timer and the owner's death may both ask for the end; the second request finds the object
    // destroyed and does nothing.
    if (IsMine() && !GetObject().IsDestroyed()) RealtimeView().DestroyForAll();
}

void SuperWeapon::ShowShot(const SoundClips& sounds) const {
    const Vector3 position = GetObject().Position();
    // It would hide everything from a player who looks through the gun sight.
    if (owner->IsVisible()) EffectPoolDispatcher::GetFromPool(shotEffect, position, GetObject().Rotation());
    // Heard even when the owner is invisible and the effect is left out.
    audioDispatcher->PlayClipAtPosition(CollectionExtensions::GetRandomItemOrDefault(sounds),
                                        AudioChannel::Shot, position);
}

void SuperWeapon::CountShot(GunShellInfo::ShellType type) const {
    if (owner && owner->IsMain()) Dispatcher::Send(EventId::MyVehicleShots, WeaponEvent{type});
}
