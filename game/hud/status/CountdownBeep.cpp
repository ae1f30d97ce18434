#include "game/hud/status/CountdownBeep.h"

#include "game/app/Events.h"
#include "game/audio/SoundEnums.h"

ENGINE_MEMBERS(CountdownBeep, engine::Component) {
    members.Field("battleSoundEnum", &CountdownBeep::battleSoundEnum);
    members.Field("warningTime", &CountdownBeep::warningTime);
    members.Field("criticalTime", &CountdownBeep::criticalTime);
    members.Field("criticalTimeDelay", &CountdownBeep::criticalTimeDelay);
}

void CountdownBeep::OnCreate() {
    subscriptions.Add(EventId::TimerTick, {this, &CountdownBeep::OnTimerTick});
}

void CountdownBeep::OnTimerTick(EventId, EventInfo* info) {
    const int secondsLeft = info->As<AmountEvent>().amount;
    if (secondsLeft <= 0 || secondsLeft > warningTime) return;
    Beep();
    if (secondsLeft <= criticalTime) CallLater({this, &CountdownBeep::Beep}, criticalTimeDelay);
}

void CountdownBeep::Beep() {
    Dispatcher::Send(EventId::BattleSoundRequired, BattleSoundEvent{battleSoundEnum});
}
