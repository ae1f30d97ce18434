/*
 * Measures the signed time left until a moment, and clamps it to zero before formatting it as
 * text.
 */
#include "game/ui/widgets/Countdown.h"

#include <algorithm>

#include "game/app/Clock.h"
#include "game/model/GameData.h"

std::int64_t SecondsUntil(std::int64_t time) {
    return time - static_cast<std::int64_t>(GameData::CorrectedCurrentTimeStamp());
}

std::string CountdownText(std::int64_t time) {
    return Clock::GetTimerString(std::max<std::int64_t>(SecondsUntil(time), 0), false);
}
