/*
 * Formats a span of seconds as a short localized timer text, and converts between Unix seconds and
 * the engine's DateTime.
 */
#include "game/app/Clock.h"

#include <cmath>

#include "engine/base/Text.h"
#include "game/ui/localization/Localizer.h"

namespace {

struct Unit {
    int seconds;
    const char* textKey;
};
// Must run from the largest unit to the smallest: GetTimerString stops at the first one that fits
// and takes the next entry for the second part.
constexpr Unit kUnits[] = {{Clock::DAY_SECONDS, "TimeDays"},
                           {Clock::HOUR_SECONDS, "TimeHours"},
                           {Clock::MINUTE_SECONDS, "TimeMinutes"},
                           {1, "TimeSeconds"}};

/// Whether a blank stands before the unit. Words need one in Vietnamese and none in the languages that write without.
bool IsSpaced(bool trimmedResult) {
    using enum LocalizationLanguage;
    switch (Localizer::LanguageOfTexts()) {
        case Vietnamese:
            return true;
        case Japanese:
        case Chinese:
        case Korean:
            return false;
        default:
            return trimmedResult;
    }
}

std::string Part(std::int64_t number, const Unit& unit, bool trimmedResult) {
    const std::string word = Localizer::GetText(unit.textKey);
    return std::to_string(number) + (IsSpaced(trimmedResult) ? " " : "") + word;
}

}  // namespace

std::string Clock::GetTimerString(std::int64_t seconds, bool trimmedResult) {
    const Unit* unit = kUnits;
    // The search stops at minutes at the latest, so unit[1] exists and 45 seconds give 0 minutes
    // and 45 seconds. For 90000 the unit is days, and 90000 % 86400 / 3600 leaves 1 hour.
    while (unit->seconds > MINUTE_SECONDS && seconds < unit->seconds)
        ++unit;
    const std::int64_t second = seconds % unit[0].seconds / unit[1].seconds;
    std::string text = Part(seconds / unit[0].seconds, unit[0], trimmedResult);
    if (!trimmedResult || second != 0) text += " " + Part(second, unit[1], trimmedResult);
    return std::string(engine::Trim(text));
}

engine::DateTime Clock::UnixTimeStampToDateTime(double seconds) {
    return engine::DateTime::FromUnix(seconds);
}

double Clock::DateTimeToUnixTimeStamp(engine::DateTime dateTime) {
    // Floor also rounds down before 1970: -0.5 becomes -1, not 0.
    return std::floor(dateTime.ToUnix());
}
