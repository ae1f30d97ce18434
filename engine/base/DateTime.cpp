/*
 * Keeps a moment as one count of microseconds since 1970-01-01 00:00, read in the value's own
 * kind, and derives the calendar parts from it. One constructor clamps a ready count to the years
 * 1 to 9999, the other builds it from separate parts and refuses invalid ones. Conversions between
 * UTC and local time shift the count by the zone's offset, so they change the number as well as
 * the label. Parsing ends in the constructor that checks the parts.
 */
#include "engine/base/DateTime.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <ctime>

#include "engine/base/Object.h"

namespace engine {
namespace {

constexpr std::int64_t kSecond = 1'000'000;
constexpr std::int64_t kDay = 86400 * kSecond;

// Floors to the day instead of truncating toward zero, so that times before 1970 get the right
// date: -1 microsecond belongs to 1969-12-31.
std::chrono::year_month_day DateOf(std::int64_t micros) {
    return std::chrono::floor<std::chrono::days>(
        std::chrono::sys_time<std::chrono::microseconds>(std::chrono::microseconds(micros)));
}

// The representable range; numbers from outside may be anything.
constexpr std::int64_t kFirst = -62135596800 * kSecond, kLast = 253402300800 * kSecond - 1;

// Rounds to whole milliseconds: 1.2346 gives 1235000. NaN counts as 0. The limit of 4e11 seconds
// is wider than the whole representable range, yet adding the result to a stored count can't
// overflow 64 bits.
std::int64_t ToMicros(double seconds) {
    return std::llrint(std::clamp(std::isnan(seconds) ? 0 : seconds, -4e11, 4e11) * 1000) * 1000;
}

// The local time zone's offset from UTC at that time, in seconds.
std::int64_t OffsetAt(std::time_t utc) {
    std::tm local{};
    return localtime_r(&utc, &local) ? local.tm_gmtoff : 0;
}

}  // namespace

// Sums and offsets may run past either end; clamping stops them at the first or last representable
// microsecond.
DateTime::DateTime(std::int64_t micros, Kind kind) : micros(std::clamp(micros, kFirst, kLast)), kind(kind) {}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, Kind kind) : kind(kind) {
    const std::chrono::year_month_day date{std::chrono::year(year),
                                           std::chrono::month(static_cast<unsigned>(month)),
                                           std::chrono::day(static_cast<unsigned>(day))};
    // std::chrono silently truncates out-of-range parts.
    if (!date.ok() || year < 1 || year > 9999 || month < 1 || month > 12 || day < 1 || day > 31 || hour < 0 ||
        hour > 23 || minute < 0 || minute > 59 || second < 0 || second > 59)
        throw Error("there is no such date or time");
    // Whole days since 1970 plus the time of day: 1970-01-02 01:00:00 gives 86400 + 3600 = 90000
    // seconds.
    micros = std::chrono::sys_days(date).time_since_epoch().count() * kDay +
             ((hour * 60 + minute) * 60 + second) * kSecond;
}

DateTime DateTime::UtcNow() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return {std::chrono::duration_cast<std::chrono::microseconds>(now).count(), Kind::Utc};
}
DateTime DateTime::Now() {
    return UtcNow().ToLocal();
}

DateTime DateTime::FromUnix(double seconds) {
    return {ToMicros(seconds), Kind::Utc};
}
double DateTime::ToUnix() const {
    return static_cast<double>(ToUtc().micros) / kSecond;
}

DateTime DateTime::ToUtc() const {
    if (kind == Kind::Utc) return *this;
    // The offset depends on the UTC time, which is not known yet: the first guess is right except around a
    // daylight saving change, where a second iteration helps.
    const std::time_t seconds = micros / kSecond;
    // With a constant offset of 7200, local second 7200 is looked up as 7200, then as 0, and the
    // result is UTC second 0.
    const std::int64_t guess = OffsetAt(seconds - OffsetAt(seconds));
    return {micros - guess * kSecond, Kind::Utc};
}
DateTime DateTime::ToLocal() const {
    // Only a UTC value is shifted; the others already count as local and just get the label.
    if (kind != Kind::Utc) return WithKind(Kind::Local);
    return {micros + OffsetAt(micros / kSecond) * kSecond, Kind::Local};
}
DateTime DateTime::WithKind(Kind other) const {
    return {micros, other};
}

std::int64_t DateTime::MicrosOfDay() const {
    // The remainder of a negative count is negative or zero, hence the added day: -1 becomes
    // 23:59:59.999999, in step with the floor in DateOf.
    return ((micros % kDay) + kDay) % kDay;
}
int DateTime::Year() const {
    return static_cast<int>(DateOf(micros).year());
}
int DateTime::Month() const {
    return static_cast<int>(static_cast<unsigned>(DateOf(micros).month()));
}
int DateTime::Day() const {
    return static_cast<int>(static_cast<unsigned>(DateOf(micros).day()));
}
int DateTime::Hour() const {
    return static_cast<int>(MicrosOfDay() / (3600 * kSecond));
}
int DateTime::Minute() const {
    return static_cast<int>(MicrosOfDay() / (60 * kSecond) % 60);
}
int DateTime::Second() const {
    return static_cast<int>(MicrosOfDay() / kSecond % 60);
}
int DateTime::Millisecond() const {
    return static_cast<int>(MicrosOfDay() / 1000 % 1000);
}

DateTime DateTime::AddSeconds(double seconds) const {
    return {micros + ToMicros(seconds), kind};
}

std::string DateTime::ToText() const {
    char text[64];
    // The kind and the fraction of a second are dropped, so Parse returns the text of a UTC value
    // without a kind.
    std::snprintf(text, sizeof(text), "%02d/%02d/%04d %02d:%02d:%02d", Month(), Day(), Year(), Hour(),
                  Minute(), Second());
    return text;
}

std::optional<DateTime> DateTime::Parse(std::string_view text) {
    const std::string copy(text);
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, dateEnd = 0, timeEnd = 0;
    // The second pattern overwrites what a failed first one left: in 2026-12-26 the first takes 20
    // as the month and stops for want of a slash.
    if (std::sscanf(copy.c_str(), " %2d/%2d/%4d%n", &month, &day, &year, &dateEnd) != 3 &&
        std::sscanf(copy.c_str(), " %4d-%2d-%2d%n", &year, &month, &day, &dateEnd) != 3)
        return std::nullopt;
    std::string_view rest = std::string_view(copy).substr(static_cast<std::size_t>(dateEnd));
    if (rest.starts_with("T") || rest.starts_with(" ")) {
        rest.remove_prefix(1);
        if (std::sscanf(rest.data(), "%2d:%2d:%2d%n", &hour, &minute, &second, &timeEnd) == 3)
            rest.remove_prefix(static_cast<std::size_t>(timeEnd));
    }
    const bool isUtc = rest == "Z";
    // A time that did not match completely is still in the rest and is refused here, as is a
    // fraction of a second.
    if (!isUtc && rest.find_first_not_of(' ') != rest.npos) return std::nullopt;
    try {
        return DateTime(year, month, day, hour, minute, second, isUtc ? Kind::Utc : Kind::None);
    } catch (const Error&) {
        return std::nullopt;
    }
}

}  // namespace engine
