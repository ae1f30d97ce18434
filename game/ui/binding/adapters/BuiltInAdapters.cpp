/*
 * Converts bound values into what widgets show, and text back into numbers and dates.
 * BuiltInAdapters wraps plain functions and lambdas as adapters under string ids; the parameter
 * type of a converter decides which property types it accepts, and its options class, if it takes
 * one, is registered here with its field names. Enum options can be checked against the bound
 * property before a conversion. Text that can't be parsed ends in an Error, while a sprite that
 * isn't found gives null.
 */
#include "game/ui/binding/adapters/BuiltInAdapters.h"

#include <limits>

#include "engine/base/Culture.h"
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "game/model/Price.h"

using engine::Color;
using engine::ColorBlock;
using engine::Culture;
using engine::DateTime;
using engine::Error;

ENGINE_MEMBERS(BoolInversionAdapterOptions, AdapterOptions) {
    members.Field("inversion", &BoolInversionAdapterOptions::inversion);
}
ENGINE_MEMBERS(BoolToColorAdapterOptions, AdapterOptions) {
    members.Field("FalseColor", &BoolToColorAdapterOptions::FalseColor);
    members.Field("TrueColor", &BoolToColorAdapterOptions::TrueColor);
}
ENGINE_MEMBERS(BoolToColorBlockAdapterOptions, AdapterOptions) {
    members.Field("FalseColors", &BoolToColorBlockAdapterOptions::FalseColors);
    members.Field("TrueColors", &BoolToColorBlockAdapterOptions::TrueColors);
}
ENGINE_MEMBERS(BoolToStringAdapterOptions, AdapterOptions) {
    members.Field("TrueValueString", &BoolToStringAdapterOptions::TrueValueString);
    members.Field("FalseValueString", &BoolToStringAdapterOptions::FalseValueString);
}
ENGINE_MEMBERS(ColorToColorBlockAdapterOptions, AdapterOptions) {
    members.Field("OverrideColor", &ColorToColorBlockAdapterOptions::OverrideColor);
    members.Field("DefaultColors", &ColorToColorBlockAdapterOptions::DefaultColors);
}
ENGINE_MEMBERS(DateTimeToStringAdapterOptions, AdapterOptions) {
    members.Field("Format", &DateTimeToStringAdapterOptions::Format);
}
ENGINE_MEMBERS(FloatToStringAdapterOptions, AdapterOptions) {
    members.Field("Format", &FloatToStringAdapterOptions::Format);
}
ENGINE_MEMBERS(StringCultureToDateTimeAdapterOptions, AdapterOptions) {
    members.Field("CultureName", &StringCultureToDateTimeAdapterOptions::CultureName);
}
ENGINE_MEMBERS(SpriteEntityToStageUISpriteAdapterOptions, AdapterOptions) {
    members.Field("sceneAtlases", &SpriteEntityToStageUISpriteAdapterOptions::sceneAtlases);
}
ENGINE_MEMBERS(SpriteEntityToStageUISpriteCustomizableAdapterOptions, AdapterOptions) {
    members.Field("atlases", &SpriteEntityToStageUISpriteCustomizableAdapterOptions::atlases);
}
ENGINE_MEMBERS(EnumIfEqualsToBoolAdapterOptions, AdapterOptions) {
    members.Field("chosenField", &EnumIfEqualsToBoolAdapterOptions::chosenField);
}
ENGINE_MEMBERS(AllEnumStatesToBoolAdapterOptions::State) {
    members.Field("value", &State::value);
    members.Field("flag", &State::flag);
}
ENGINE_MEMBERS(AllEnumStatesToBoolAdapterOptions, AdapterOptions) {
    members.Field("states", &AllEnumStatesToBoolAdapterOptions::states);
}
ENGINE_MEMBERS(AllEnumStatesToColorAdapterOptions::State) {
    members.Field("value", &State::value);
    members.Field("color", &State::color);
}
ENGINE_MEMBERS(AllEnumStatesToColorAdapterOptions, AdapterOptions) {
    members.Field("states", &AllEnumStatesToColorAdapterOptions::states);
}

// Reading a value throws for a misspelt name.

void EnumIfEqualsToBoolAdapterOptions::PassViewModelDetails(const engine::FieldType& propertyType) const {
    // The result is discarded because the read is only a check. The property must be an
    // enumeration, as it is for the types that AdapterInput<EnumValue> accepts; others have null
    // enumNames.
    engine::ReadEnum(chosenField, *propertyType.enumNames);
}
void AllEnumStatesToBoolAdapterOptions::PassViewModelDetails(const engine::FieldType& propertyType) const {
    // Goes through all states up front, so a wrong name surfaces here and not when a value is
    // first compared with it.
    for (const State& state : states)
        engine::ReadEnum(state.value, *propertyType.enumNames);
}
void AllEnumStatesToColorAdapterOptions::PassViewModelDetails(const engine::FieldType& propertyType) const {
    for (const State& state : states)
        engine::ReadEnum(state.value, *propertyType.enumNames);
}

namespace {

/// Any value that can be absent.
struct Nullable {
    // Used as a converter's parameter type, which selects the AdapterInput specialization below.
    bool isPresent;
};

}  // namespace

// Stands outside the unnamed namespace because a specialization must be declared in a namespace
// that encloses the primary template.
template <>
struct AdapterInput<Nullable> {
    using OptionalPrice = AdapterInput<std::optional<VQ::Price>>;

    static bool Accepts(const engine::FieldType& type) {
        return type.object || AdapterInput<SpriteEntity>::Accepts(type) || OptionalPrice::Accepts(type);
    }
    static Nullable Read(BoundValue in) {
        if (in.type.object) return {in.type.object(in.data) != nullptr};
        // A plain price is always present, an optional one only when it holds a value. What
        // remains is a sprite entity, present when its name isn't empty.
        if (OptionalPrice::Accepts(in.type)) return {OptionalPrice::Read(in).has_value()};
        return {bool(AdapterInput<SpriteEntity>::Read(in))};
    }
};

namespace {

constexpr double kSecondsPerDay = 86400;

/// OLE automation dates count days from here.
DateTime OleEpoch() {
    return DateTime(1899, 12, 30);
}

ColorBlock ColorToColorBlock(Color color, const ColorToColorBlockAdapterOptions& options) {
    // Indexed by OverrideColor: 0 is disabled, 1 highlighted, 2 normal, 3 pressed.
    constexpr Color ColorBlock::*kRoles[] = {&ColorBlock::disabled, &ColorBlock::highlighted,
                                             &ColorBlock::normal, &ColorBlock::pressed};
    ColorBlock colors = options.DefaultColors;
    // The remainder keeps the index inside the table, so 5 would pick highlighted (5 % 4 = 1). The
    // rest of the block stays as in DefaultColors.
    colors.*kRoles[static_cast<std::size_t>(options.OverrideColor) % std::size(kRoles)] = color;
    return colors;
}

std::string DateTimeToString(DateTime date, const DateTimeToStringAdapterOptions& options) {
    const Culture& culture = Culture::Device();
    return options.Format.empty() ? culture.ShortDate(date) : culture.FormatDate(date, options.Format);
}

std::string FloatToString(float value, const FloatToStringAdapterOptions& options) {
    // The option holds just the part after the colon: "0.0" becomes "{0:0.0}".
    return engine::Format(Culture::Device(), options.Format.empty() ? "{0}" : "{0:" + options.Format + "}",
                          {value});
}

DateTime StringCultureToDateTime(const std::string& text,
                                 const StringCultureToDateTimeAdapterOptions& options) {
    const Culture* culture = Culture::Find(options.CultureName);
    // When no culture of that name is found, the text is parsed by the invariant one.
    const auto date = (culture ? *culture : Culture::Invariant()).ParseDate(text);
    if (!date) throw Error("\"" + text + "\" is not a date");
    return *date;
}

float StringToFloat(const std::string& text) {
    // Uses the device's culture, as FloatToString does, so both directions follow the same number
    // conventions.
    const auto number = Culture::Device().ParseNumber(text);
    if (!number) throw Error("\"" + text + "\" is not a number");
    return static_cast<float>(*number);
}

int StringToInt(const std::string& text) {
    const auto number = engine::ParseInteger(text);
    // The range is checked before the cast: 3000000000 is over a 32-bit int's 2147483647 and gives
    // the error instead of a wrapped value.
    if (!number || !std::in_range<int>(*number)) throw Error("\"" + text + "\" is not an integer");
    return static_cast<int>(*number);
}

bool AllEnumStatesToBool(EnumValue value, const AllEnumStatesToBoolAdapterOptions& options) {
    for (const auto& state : options.states) {
        // The first matching state wins, so a later duplicate has no effect.
        if (value.Is(state.value)) return state.flag;
    }
    // An enum value that no state lists is no error and counts as false.
    return false;
}

Color AllEnumStatesToColor(EnumValue value, const AllEnumStatesToColorAdapterOptions& options) {
    for (const auto& state : options.states) {
        if (value.Is(state.value)) return state.color;
    }
    return Color::Clear();
}

}  // namespace

std::vector<std::unique_ptr<IAdapterInfo>> BuiltInAdapters() {
    std::vector<std::unique_ptr<IAdapterInfo>> adapters;
    // The unary plus turns a captureless lambda into a function pointer, from which MakeAdapter
    // deduces input, output and options; a lambda with captures wouldn't compile.
    const auto add = [&](const char* id, auto converter) { adapters.push_back(MakeAdapter(id, +converter)); };

    add("BoolInversion", [](bool value) { return !value; });
    add("BoolToColor", [](bool value, const BoolToColorAdapterOptions& options) {
        // A lambda's deduced return type drops the reference, so the adapter's output is a Color
        // by value.
        return value ? options.TrueColor : options.FalseColor;
    });
    add("BoolToColorBlock", [](bool value, const BoolToColorBlockAdapterOptions& options) {
        return value ? options.TrueColors : options.FalseColors;
    });
    add("BoolToString", [](bool value, const BoolToStringAdapterOptions& options) {
        return value ? options.TrueValueString : options.FalseValueString;
    });
    add("ColorToColorBlock", &ColorToColorBlock);
    // The difference is in seconds: 36 hours after the epoch are 129600, and 129600 / 86400 gives
    // 1.5.
    add("DateTimeToOADate",
        [](DateTime date) { return static_cast<float>((date - OleEpoch()) / kSecondsPerDay); });
    add("DateTimeToString", &DateTimeToString);
    // The inverse of DateTimeToOADate: 1.5 gives noon on the day after the epoch.
    add("FloatToDateTime", [](float days) { return OleEpoch().AddDays(days); });
    add("FloatToString", &FloatToString);
    add("IntToString", [](int value) { return std::to_string(value); });
    add("StringCultureToDateTime", &StringCultureToDateTime);
    // Any text gives true and an empty string false.
    add("StringEmptyToBool", [](const std::string& text) { return !text.empty(); });
    add("StringToFloat", &StringToFloat);
    add("StringToInt", &StringToInt);
    add("SpriteEntityToStageUISprite",
        [](const SpriteEntity& entity, const SpriteEntityToStageUISpriteAdapterOptions& options) {
            return options.sceneAtlases.Find(entity);
        });
    // The same lookup as above; its options class stores the list under "atlases" instead of
    // "sceneAtlases".
    add("SpriteEntityToStageUISpriteCustomizable",
        [](const SpriteEntity& entity, const SpriteEntityToStageUISpriteCustomizableAdapterOptions& options) {
            return options.atlases.Find(entity);
        });
    add("EnumIfEqualsToBool", [](EnumValue value, const EnumIfEqualsToBoolAdapterOptions& options) {
        return value.Is(options.chosenField);
    });
    add("AllEnumStatesToBool", &AllEnumStatesToBool);
    add("AllEnumStatesToColor", &AllEnumStatesToColor);
    add("ObjectIsNotNull", [](Nullable value, const BoolInversionAdapterOptions& options) {
        // Inversion flips the answer: an absent value gives true with it and false without.
        return value.isPresent != options.inversion;
    });
    return adapters;
}
