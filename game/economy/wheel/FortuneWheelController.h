#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class IPlayerPrefsController;
class IProfile;

/// Decides when the wheel may be spun. After a spin the server's waiting time has to pass, and the player has to spend as long
/// in the game.
class FortuneWheelController : public engine::Component {
    ENGINE_CLASS(FortuneWheelController)
public:
    int AttemptsLeft() const { return Param("attempts"); }
    bool IsAllAttemptsUsed() const { return AttemptsLeft() < 1; }
    /// Counted from 1.
    int CurAttempt() const;
    /// The won one whose prize hasn't been taken yet, from 1; 0 for none.
    int Sector() const { return Param("sector"); }
    bool IsAwardObtained() const { return Sector() == 0; }

    int TimeToNextAttempt() const;  // in seconds
    bool IsWaitingForNextAttempt() const { return TimeToNextAttempt() > 0; }
    bool CanSpinTheRoulette() const { return !IsAllAttemptsUsed() && !IsWaitingForNextAttempt(); }

    /// The server has accepted a spin: both waits begin.
    void OnSpun();
    /// The wait in the game becomes what is left of the server's.
    void RefreshTimeout();
    /// By the server's days.
    bool IsNewDaySinceLastSpin() const;

protected:
    void OnEnable() override { OnFocus(true); }
    void OnFocus(bool focused) override;
    void OnQuit() override;

private:
    int Param(std::string_view name) const;
    int ServerTimeLeft() const;
    std::string Key(std::string_view name) const;
    int TimeOnline() const;
    void SaveTimeOnline(int seconds);
    void OnTimerTick(EventId, EventInfo*);

    int timerCount = 0;  // seconds in the foreground that aren't stored yet
    IProfile* profile = nullptr;
    IPlayerPrefsController* prefs = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
