#pragma once

#include <string>
#include <string_view>

#include "engine/base/Enum.h"
#include "engine/base/Object.h"
#include "game/util/Conversion.h"

namespace EnumExtensions {

/// "Battle Lesson" of "BattleLesson", "UI Frame" of "UIFrame", "Level 2" of "Level2".
std::string ToFriendlyString(std::string_view name);
/// "BL" of "BattleLesson".
std::string ToAbbreviationString(std::string_view name);

template <engine::NamedEnum E>
std::string ToFriendlyString(E value) {
    return ToFriendlyString(engine::NameOf(value));
}
template <engine::NamedEnum E>
std::string ToAbbreviationString(E value) {
    return ToAbbreviationString(engine::NameOf(value));
}

/// Accepts a case-insensitive name or a number; throws otherwise.
template <engine::NamedEnum E>
E ToEnum(const engine::Value& value) {
    const auto named = ConvertToEnum<E>(value);
    if (!named) throw engine::Error(std::string(NamesOf(E()).Type()) + " has no " + ToText(value));
    return *named;
}

}  // namespace EnumExtensions
