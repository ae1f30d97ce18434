// A date with its time of day.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Enum.h"

namespace engine {

/// Defaults to January 1 of year 1. A value without a kind counts as local time in conversions; comparisons
/// ignore the kind.
class DateTime {
public:
    ENGINE_NESTED_ENUM(Kind, None, Utc, Local)

    DateTime() = default;
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
             Kind kind = Kind::None);

    /// By the device's clock.
    static DateTime UtcNow();
    static DateTime Now();
    /// Seconds since 1970-01-01 00:00 UTC, to the millisecond; the result is UTC.
    static DateTime FromUnix(double seconds);
    double ToUnix() const;

    DateTime ToUtc() const;
    DateTime ToLocal() const;
    Kind GetKind() const { return kind; }
    DateTime WithKind(Kind other) const;

    int Year() const;
    int Month() const;  // 1..12
    int Day() const;    // 1..31
    int Hour() const;
    int Minute() const;
    int Second() const;
    int Millisecond() const;

    /// "12/26/2026 04:33:57", in every culture the same; Parse also takes "2026-12-26T04:33:57Z" and dates alone.
    std::string ToText() const;
    static std::optional<DateTime> Parse(std::string_view text);

    DateTime AddSeconds(double seconds) const;  // to the millisecond
    DateTime AddDays(double days) const { return AddSeconds(days * 86400); }
    /// The seconds from b to a.
    friend double operator-(DateTime a, DateTime b) { return static_cast<double>(a.micros - b.micros) / 1e6; }
    friend bool operator==(DateTime a, DateTime b) { return a.micros == b.micros; }
    friend auto operator<=>(DateTime a, DateTime b) { return a.micros <=> b.micros; }

private:
    DateTime(std::int64_t micros, Kind kind);
    std::int64_t MicrosOfDay() const;

    std::int64_t micros = -62135596800'000'000;  // since 1970-01-01 00:00 of its own kind
    Kind kind = Kind::None;
};

}  // namespace engine
