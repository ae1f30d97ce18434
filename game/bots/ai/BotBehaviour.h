// The strategy of a bot: whom it fights, how often it thinks again, and how it reacts to being hit.
#pragma once

#include <map>
#include <memory>

#include "engine/scene/Routine.h"
#include "game/bots/BotBehaviours.h"

class BotAI;
class VehicleController;

class BotBehaviour {
public:
    static std::unique_ptr<BotBehaviour> Create(BotBehaviours kind, BotAI& ai);
    explicit BotBehaviour(BotAI& ai) : ai(ai) {}
    virtual ~BotBehaviour() = default;

    // --- Seconds, random with each call
    virtual float FindingTargetDelay() const = 0;
    virtual float FindingPosDelay() const = 0;
    virtual float FireDelay() const = 0;  // from aiming to pulling the trigger

    virtual void FindTarget() {}
    /// One shot.
    virtual engine::Routine Shoot();
    /// Whether it holds its course while its gun is on its target.
    virtual bool HoldsCourseWhenAimed() const { return false; }

    /// In deathmatch, whether it hunts players for now, and not bots. In team mode it hunts both.
    bool HumanTargetPreference();
    /// In deathmatch a bot spares vehicles of its own country, unless they have attacked it lately.
    bool CheckIfBro(const VehicleController& candidate) const;
    /// Forgives those whose last attack is long enough ago; once a frame.
    void ForgiveBros();
    void ForgiveBro(int playerId);

    virtual void OnDamage(int attackerId);
    void OnCritHit(VehicleController& attacker) { TakeRevenge(attacker); }
    /// A vehicle was destroyed or has left.
    void OnVehicleGone(int playerId);

protected:
    void TakeRevenge(VehicleController& attacker);

    BotAI& ai;

private:
    std::map<int, double> broAttackers;  // by player id: the game time at which he is forgiven
    bool humanTargetPreference = false;
    double nextPreferenceDraw = 0;  // real time
};

/// Cruises about, and fights only who comes near or attacks it.
class TargetBehaviour : public BotBehaviour {
public:
    using BotBehaviour::BotBehaviour;
    float FindingTargetDelay() const override;
    float FindingPosDelay() const override;
    float FireDelay() const override;
    void OnDamage(int attackerId) override;

protected:
    void RollForRevenge(int attackerId);
};

/// Goes for the weakest enemy.
class FighterBehaviour : public BotBehaviour {
public:
    using BotBehaviour::BotBehaviour;
    float FindingTargetDelay() const override;
    float FindingPosDelay() const override;
    float FireDelay() const override;
    void FindTarget() override;
    bool HoldsCourseWhenAimed() const override { return true; }
};

/// Stays with its target until that is gone.
class AgressorBehaviour : public BotBehaviour {
public:
    using BotBehaviour::BotBehaviour;
    float FindingTargetDelay() const override;
    float FindingPosDelay() const override;
    float FireDelay() const override;
    void FindTarget() override;
};

/// Follows the player and never fires.
class TutorialBehaviour : public TargetBehaviour {
public:
    using TargetBehaviour::TargetBehaviour;
    float FindingPosDelay() const override;
    void FindTarget() override;
    engine::Routine Shoot() override { co_return; }
    void OnDamage(int attackerId) override;
};
