// GameData: the server's clock.
#include <cmath>

#include "engine/scene/World.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ui/ILocalizer.h"

using namespace engine;

void GameData::SetServerTime(double unixSeconds) {
    serverTime = DateTime::FromUnix(unixSeconds);
    serverTimeReceiveSinceStart = World::Current().RealTime();
    timeLoaded = true;
}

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
void GameData::GameTimerTick() {
    currentTimeStamp = timeStamp + (World::Current().RealTime() - serverTimeReceiveSinceStart);
}

double GameData::CurrentTimeStamp() {
    if (Instance) return currentTimeStamp;
    return deltaToRealTimeSinceStartup + (World::Exists() ? World::Current().RealTime() : 0);
}
double GameData::CorrectedNow() {
    return std::floor(CurrentTimeStamp() + TIME_BUGFIX_1970_SECONDS);
}
DateTime GameData::CurrentDateTime() {
    return DateTime::FromUnix(CurrentTimeStamp());
}
DateTime GameData::CorrectedDateTime() {
    return DateTime::FromUnix(CorrectedNow());
}

void GameData::OnPause(bool paused) {
    const double now = World::Current().RealTime();
    if (paused)
        lastPausedAt = now;
    else
        timeCorrection += static_cast<float>(now - lastPausedAt);
}
float GameData::GetCorrectedTime() {
    return static_cast<float>(World::Current().Time()) + timeCorrection;
}
