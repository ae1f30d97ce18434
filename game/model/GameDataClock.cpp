// GameData: the server's clock.
#include <cmath>

#include "engine/scene/World.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ui/localization/ILocalizer.h"

using namespace engine;

void GameData::SetServerTime(double unixSeconds) {
    serverTime = DateTime::FromUnix(unixSeconds);
    serverTimeReceiveSinceStart = World::Current().RealTime();
    timeLoaded = true;
}

// SetServerTime must have run before, since both the year test and the time stamp use its result.
// The clock starts ticking even after the error, from the unchanged timeStamp.
void GameData::InitTime() {
    if (serverTime.Year() < DateTime::UtcNow().Year()) {
        CriticalError(ILocalizer::Instance ? ILocalizer::Instance->GetText("NTPConnectionError") : "");
    } else {
        timeStamp = serverTime.ToUnix() - TIME_BUGFIX_1970_SECONDS;
        profile->SetLastVisit(0);
        profile->SetLastProfileSaveTimestamp(0);
    }
    GameTimerTick();
    CallEvery({this, &GameData::GameTimerTick}, 1, 1);
}
// Computes the time from the moment of receipt instead of adding 1 per call, so late or skipped
// ticks lose nothing.
void GameData::GameTimerTick() {
    currentTimeStamp = timeStamp + (World::Current().RealTime() - serverTimeReceiveSinceStart);
}

double GameData::CurrentTimeStamp() {
    if (Instance) return currentTimeStamp;
    return deltaToRealTimeSinceStartup + (World::Exists() ? World::Current().RealTime() : 0);
}
double GameData::CorrectedCurrentTimeStamp() {
    return std::floor(CurrentTimeStamp() + TIME_BUGFIX_1970_SECONDS);
}
DateTime GameData::CurrentDateTime() {
    return DateTime::FromUnix(CurrentTimeStamp());
}
DateTime GameData::CorrectedDateTime() {
    return DateTime::FromUnix(CorrectedCurrentTimeStamp());
}

void GameData::OnPause(bool paused) {
    if (paused == behindAtPause.has_value()) return;  // pause and resume may each be reported twice
    // A minimised window may keep running, so add only the time that game time has lost.
    const double behind = World::Current().RealTime() - World::Current().Time();
    // Paused at real time 100 and game time 98, resumed at 160 and 99: the lag grew from 2 to 61,
    // so 59 seconds are added. The one second the game did run is already in Time().
    if (behindAtPause) timeCorrection += static_cast<float>(behind - *behindAtPause);
    behindAtPause = paused ? std::optional(behind) : std::nullopt;
}
float GameData::GetCorrectedTime() {
    return static_cast<float>(World::Current().Time()) + timeCorrection;
}
