// A pooled projectile. It advances by one raycast per frame until it hits something or is out of range.
//
//     Handle<Shell> shell = co_await shellPools.GetShell("Shell_1", muzzle, aim);
//     shell->Activate(vehicle, damage, vehicle.HitMask(), -1, GunShellInfo::ShellType::Usual);
//
// The same shot flies on every client, but only the shooter's client (the master for a bot) deals damage.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"
#include "game/weapons/GunShellInfo.h"

namespace engine {
class SoundClip;
class SoundSource;
class Template;
class Trail;
struct RayHit;
}  // namespace engine
class AudioDispatcher;
class AudioSourceTuner;
class VehicleController;

class Shell : public engine::Component {
    ENGINE_CLASS(Shell)
public:
    /// Starts the flight along the shell's forward axis. `victimId` is a player to home in on, or -1.
    virtual void Activate(VehicleController& owner, int damage, engine::LayerMask hitMask, int victimId,
                          GunShellInfo::ShellType shellType);
    /// Ends the flight and returns the shell to its pool.
    virtual void Disactivate();
    /// Plays the impact's sound and effect, then ends the flight. `victim` is null unless a vehicle is hit.
    void Explosion(engine::Vector3 position, VehicleController* victim);

    /// The name of its pool.
    const std::string& ShellName() const { return shellName; }
    void SetShellName(std::string name) { shellName = std::move(name); }
    /// Before the victim's own factors.
    int Damage() const { return damage; }
    void SetDamage(int value) { damage = value; }
    /// Added to the shell's own speed; set it before Activate.
    float OwnerSpeed() const { return ownerSpeed; }
    void SetOwnerSpeed(float value) { ownerSpeed = value; }

    /// Whether this client decides what it hits.
    bool IsLocal() const;
    bool IsMain() const;
    bool BotOwns() const { return botOwns; }

    /// A random one; null when the template has none.
    std::shared_ptr<engine::SoundClip> ShotSound() const;
    /// That of striking `victim`, or the ground when it is null.
    std::shared_ptr<engine::SoundClip> BlowSound(const VehicleController* victim) const;
    virtual std::string ToString() const;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

    /// What every kind of shell does on activation.
    void BeginFlight(VehicleController& owner, int damage, engine::LayerMask hitMask, int victimId,
                     GunShellInfo::ShellType shellType);

    float speed = 1000;  // units per second
    float maxDistance = 1500;

    int id = 0;  // new for each flight
    int ownerId = 0;
    GunShellInfo::ShellType shellType = GunShellInfo::ShellType::Usual;
    engine::Handle<VehicleController> victim;
    float flightDistance = 0;

private:
    /// Whether the frame's flight is over. `step` shrinks by the way flown through destructibles.
    bool StepAndCheckIfExploded(engine::Vector3 direction, float& step);
    /// Ends the flight at a vehicle, or at anything else that stops shells.
    void Strike(VehicleController* target, const engine::RayHit& hit);
    void ReportMiss() const;
    void DealDamage(VehicleController& target, const engine::RayHit& hit);
    void PlayEffect(engine::Vector3 position, engine::Quaternion rotation, VehicleController* target) const;

    inline static int currentId = 0;
    /// Shells in flight that have `trackingOwnersEnabled`, by their owner's player id.
    static std::map<int, std::vector<Shell*>> allActiveShells;

    std::string shellName;
    bool trackingOwnersEnabled = false;
    std::vector<std::shared_ptr<engine::SoundClip>> shotSounds, blowSounds, terrainBlowSounds;
    std::shared_ptr<engine::Template> hitTemplate, terrainHitTemplate;
    engine::Handle<engine::SoundSource> flySource;

    AudioDispatcher* audioDispatcher = nullptr;
    AudioSourceTuner* audioSourceTuner = nullptr;

    engine::Handle<engine::Trail> tracer;
    engine::Handle<VehicleController> owner;
    engine::LayerMask hitMask;
    int damage = 0;
    float ownerSpeed = 0;
    bool botOwns = false;
};
