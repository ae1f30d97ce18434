// Numbers, colours and money.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Culture.h"
#include "engine/base/DateTime.h"
#include "engine/base/Format.h"
#include "engine/base/Math.h"

namespace FloatExtensions {

/// Maps one range to another, without clamping.
inline float Remap01(float value, float fromMin, float fromMax) {
    return (value - fromMin) / (fromMax - fromMin);
}
inline float Remap(float value, float fromMin, float fromMax, float toMin, float toMax) {
    return toMin + Remap01(value, fromMin, fromMax) * (toMax - toMin);
}

}  // namespace FloatExtensions

namespace IntExtensions {

/// The remainder; below 0 it counts back from `length`, so that -3 of 3 gives 3.
inline int Repeat(int value, int length) {
    return value % length + (value < 0 ? length : 0);
}
inline int Repeat(int value, int from, int to) {
    return (value < 0 ? to : from) + value % (to - from);
}

}  // namespace IntExtensions

namespace ColorExtensions {

inline engine::Color SetAlpha(engine::Color color, float alpha) {
    return {color.r, color.g, color.b, alpha};
}
inline engine::Color SetRGB(engine::Color color, engine::Color rgb) {
    return SetAlpha(rgb, color.a);
}
inline engine::Color Negative(engine::Color color, float alpha = 1) {
    return {1 - color.r, 1 - color.g, 1 - color.b, alpha};
}

}  // namespace ColorExtensions

namespace DateTimeExtensions {

/// "09:05:03"
inline std::string GetTimeString(engine::DateTime time) {
    return engine::Format("{0:D2}:{1:D2}:{2:D2}", time.Hour(), time.Minute(), time.Second());
}
/// The date in the player's culture.
inline std::string ToShortDateString(engine::DateTime date) {
    return engine::Culture::Device().ShortDate(date);
}

}  // namespace DateTimeExtensions

namespace DecimalExtensions {

/// Formatted in the culture of a country that uses this currency.
inline std::string FormatCurrency(double amount, std::string_view currencyCode) {
    return engine::FormatMoney(amount, currencyCode);
}

}  // namespace DecimalExtensions
