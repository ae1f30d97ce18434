#pragma once

#include <string_view>

#include "engine/base/Delegate.h"
#include "engine/base/Value.h"
#include "engine/services/Factory.h"

class AudioDispatcher;
class BattleServer;
class IConsumableInfoModel;
class VehicleController;

/// A consumable that a vehicle took into battle. The vehicle owns it.
class BattleConsumable : public engine::Object {
public:
    using Factory = engine::Factory<BattleConsumable, VehicleController&, const IConsumableInfoModel&>;

    BattleConsumable(VehicleController& owner, const IConsumableInfoModel& info, BattleServer& battleServer,
                     AudioDispatcher& audioDispatcher);

    /// What the player has left for this battle. Bots count their own.
    int Amount() const;
    /// The reload is over.
    bool ReadyForUse() const;
    /// 0..1 of that time.
    float ReloadProgress() const;
    /// Why it would be wasted now, as a text's key: it lacks a target, or would change nothing. Empty when it is of use.
    std::string_view ReasonAgainstUse() const;
    bool CanBeUsed() const { return ReasonAgainstUse().empty(); }

    /// Applies its effects and spawns its battle item on every client. False, and nothing changes, when it is refused.
    bool Use();
    /// Puts its battle item there, on every client.
    void SpawnItem(engine::Vector3 position, engine::Quaternion rotation) const;

    /// Not raised for bots.
    engine::Event<> OnUseSuccess;
    engine::Event<> OnUseFailed;

    VehicleController& owner;
    const IConsumableInfoModel& info;

    /// In game time. The first one is the delay after entering the battle.
    struct Reload {
        double start, end;
    };
    Reload reload;

private:
    void ApplyEffects();
    engine::Value ItemPayload() const;

    BattleServer& battleServer;
    AudioDispatcher& audioDispatcher;
};
