/*
 * Keeps two waits between spins: one until a server timestamp, one until enough timer ticks have
 * been counted while the game has focus. Ticks gather in timerCount and move into the preferences
 * under keys that hold the player's name. OnSpun sets the second wait to what is left of the first
 * and starts its count from zero.
 */
#include "game/economy/wheel/FortuneWheelController.h"

#include <algorithm>
#include <cmath>

#include "game/app/Clock.h"
#include "game/app/preferences/IPlayerPrefsController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"

using engine::DateTime;

namespace {
constexpr int kSaveInterval = 60;  // seconds
}

ENGINE_MEMBERS(FortuneWheelController, engine::Component) {
    members.Service(&FortuneWheelController::profile);
    members.Service(&FortuneWheelController::prefs);
}

int FortuneWheelController::Param(std::string_view name) const {
    const int* value = profile->RouletteParams().Find(name);
    return value ? *value : 0;
}

// With 5 attempts in all, 5 left gives 1 and 2 left gives 4; 0 left would give 6, which is cut to
// 5.
int FortuneWheelController::CurAttempt() const {
    const int count = std::max(GameData::rouletteAttemptsCount, 0);
    return std::clamp(count - std::max(AttemptsLeft(), 0) + 1, 0, count);
}

// --- The two waits

int FortuneWheelController::ServerTimeLeft() const {
    return engine::Value(Param("timeout") - std::trunc(GameData::CurrentTimeStamp())).ToInt();
}

// With 100 s left on the server, 300 s stored and 50 s played this gives 250. It may fall below
// zero once both waits are over.
int FortuneWheelController::TimeToNextAttempt() const {
    const int timeout = std::max(prefs->LoadPrefs(Key("Timeout"), 0), 0);
    return std::max(ServerTimeLeft(), timeout - TimeOnline());
}

void FortuneWheelController::OnSpun() {
    prefs->SavePrefs(Key("LastTimeSpin"), GameData::CurrentDateTime().ToUtc().ToText());
    RefreshTimeout();
    SaveTimeOnline(0);
}

void FortuneWheelController::RefreshTimeout() {
    prefs->SavePrefs(Key("Timeout"), ServerTimeLeft());
}

bool FortuneWheelController::IsNewDaySinceLastSpin() const {
    const auto lastSpin = DateTime::Parse(prefs->LoadPrefs(Key("LastTimeSpin"), std::string()));
    const double dayBegan =
        profile->NextDayServerTime() - Clock::DAY_SECONDS - GameData::TIME_BUGFIX_1970_SECONDS;
    return lastSpin && lastSpin->WithKind(DateTime::Kind::Utc).ToUnix() < dayBegan;
}

// --- Time in the foreground

std::string FortuneWheelController::Key(std::string_view name) const {
    return engine::Format("{0}:{1}", profile->PlayerName(), name);
}

int FortuneWheelController::TimeOnline() const {
    return prefs->LoadPrefs(Key("TimeOnline"), 0) + timerCount;
}

// Clearing timerCount keeps stored seconds from counting twice: 120 stored and 60 counted become
// 180 and 0.
void FortuneWheelController::SaveTimeOnline(int seconds) {
    prefs->SavePrefs(Key("TimeOnline"), seconds);
    timerCount = 0;
}

void FortuneWheelController::OnTimerTick(EventId, EventInfo*) {
    if (++timerCount >= kSaveInterval) SaveTimeOnline(TimeOnline());
}

// Clearing first keeps OnEnable followed by a focus event from counting each tick twice.
void FortuneWheelController::OnFocus(bool focused) {
    subscriptions.Clear();
    if (focused) subscriptions.Add(EventId::TimerTick, {this, &FortuneWheelController::OnTimerTick});
}

void FortuneWheelController::OnQuit() {
    if (timerCount > 0) SaveTimeOnline(TimeOnline());
    subscriptions.Clear();
}
