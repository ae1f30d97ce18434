/*
 * Turns each reported kill into an explosion, score changes, server reports and notices. The
 * handler resolves both player ids through the registry, explodes the victim, then runs the death
 * part if this client owns the victim and the kill part if it owns the attacker, so one event can
 * take both paths. The two parts share the last offender: a death sets it, and a kill compares it
 * with the victim to detect a revenge.
 */
#include "game/battle/score/KillCounter.h"

#include "game/app/Events.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/bonuses/BonusDispatcher.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/hud/notices/Notifier.h"
#include "game/model/IProfile.h"
#include "game/server/BattleServer.h"
#include "game/vehicle/VehicleController.h"

KillCounter::KillCounter(BattleControllerVehicles& registry, IProfile& profile, ScoreCounter& scoreCounter,
                         BattleServer& battleServer, Notifier& notifier)
    : registry(registry),
      profile(profile),
      scoreCounter(scoreCounter),
      battleServer(battleServer),
      notifier(notifier) {
    // Early, so that the other handlers find the scores up to date.
    subscriptions.Add(EventId::VehicleKilled, {this, &KillCounter::OnVehicleKilled},
                      Dispatcher::HIGH_PRIORITY);
}

void KillCounter::OnVehicleKilled(EventId, EventInfo* info) {
    const auto kill = info->As<KillEvent>();
    VehicleController* victim = registry.TryGetVehicle(kill.victimId);
    // A second report of the same kill finds the victim dead and ends here, before anything is
    // counted again.
    if (!victim || victim->IsDead()) return;
    // The attacker can be gone by the time his shell or mine strikes; the victim dies all the same.
    VehicleController* attacker = registry.TryGetVehicle(kill.killerId);
    victim->Explode();
    if (victim->IsMine()) CountDeath(*victim, attacker);
    if (attacker && attacker->IsMine()) CountKill(*victim, *attacker);
}

void KillCounter::CountDeath(VehicleController& victim, const VehicleController* attacker) {
    scoreCounter.DeathInto(victim, 1);
    if (victim.IsBot()) return;
    // Each death overwrites the former offender. With the attacker gone this stores 0, so an older
    // offender no longer counts for a revenge.
    lastOffender = attacker ? attacker->PlayerId() : 0;
    battleServer.Death(attacker ? attacker->data.profileId : 0);
    if (attacker && attacker != &victim) notifier.ShowBonus("Death", 0, {"\n" + attacker->data.playerName});
}

void KillCounter::CountKill(VehicleController& victim, VehicleController& attacker) {
    // Destroying oneself or a friend earns nothing, though the victim's owner has already counted
    // the death.
    if (&victim == &attacker || registry.AreFriends(victim, attacker)) return;
    const int experience = BonusDispatcher::ExperienceBonusAmount(victim, attacker, true);
    scoreCounter.KillInto(attacker, 1);
    scoreCounter.ScoreInto(attacker, experience);
    // A bot that this client owns gets its kill and score in the table, but no report goes to the
    // server.
    if (attacker.IsBot()) return;

    battleServer.Kill(victim.data.profileId, experience);
    if (!profile.IsBattleTutorial()) {
        // Cleared before the event goes out, so a second kill of the same player is no revenge
        // until he strikes again.
        if (lastOffender == victim.PlayerId()) {
            lastOffender = 0;
            Dispatcher::Send(EventId::RevengeDone, PlayerEvent{victim.PlayerId()});
        }
        notifier.ShowBonus("Kill", 0, {"\n" + victim.data.playerName});
    }
    Dispatcher::Send(EventId::ExperienceAcquired, AmountEvent{experience});
}
