#pragma once

#include "game/app/Dispatcher.h"
#include "game/audio/SoundEnums.h"

/// Beeps through the last seconds of the battle.
class CountdownBeep : public engine::Component {
    ENGINE_CLASS(CountdownBeep)
protected:
    void OnCreate() override;

private:
    void OnTimerTick(EventId, EventInfo* info);
    void Beep();

    UIBattleSoundEnum battleSoundEnum = UIBattleSoundEnum::Beep;
    int warningTime = 10;            // seconds left at the first beep
    int criticalTime = 5;            // from here on each beep is doubled
    float criticalTimeDelay = 0.5f;  // seconds until the second one
    Dispatcher::Subscriptions subscriptions;
};
