// The general adapters and their options. content/README.md lists their ids.
#pragma once

#include <vector>

#include "engine/interface/Selectable.h"
#include "game/ui/binding/adapters/AdapterInfo.h"
#include "game/ui/binding/adapters/AtlasesContainer.h"

std::vector<std::unique_ptr<IAdapterInfo>> BuiltInAdapters();

class BoolInversionAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(BoolInversionAdapterOptions)
public:
    bool inversion = false;
};

class BoolToColorAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(BoolToColorAdapterOptions)
public:
    engine::Color FalseColor, TrueColor;
};

class BoolToColorBlockAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(BoolToColorBlockAdapterOptions)
public:
    engine::ColorBlock FalseColors, TrueColors;
};

class BoolToStringAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(BoolToStringAdapterOptions)
public:
    std::string TrueValueString, FalseValueString;
};

class ColorToColorBlockAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(ColorToColorBlockAdapterOptions)
public:
    ENGINE_NESTED_ENUM(Role, Disabled, Highlighed, Normal, Pressed)
    Role OverrideColor = Role::Disabled;  // the one of DefaultColors that the bound colour replaces
    engine::ColorBlock DefaultColors;
};

class DateTimeToStringAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(DateTimeToStringAdapterOptions)
public:
    std::string Format;  // see Culture::FormatDate; empty for the culture's short date
};

class FloatToStringAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(FloatToStringAdapterOptions)
public:
    std::string Format;  // "N1", "0%": see engine::Format
};

class StringCultureToDateTimeAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(StringCultureToDateTimeAdapterOptions)
public:
    std::string CultureName;
};

class SpriteEntityToStageUISpriteAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(SpriteEntityToStageUISpriteAdapterOptions)
public:
    AtlasesContainer sceneAtlases;
};

class SpriteEntityToStageUISpriteCustomizableAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(SpriteEntityToStageUISpriteCustomizableAdapterOptions)
public:
    AtlasesContainer atlases;
};

// The content gives the values of an enumeration by name or by number.

class EnumIfEqualsToBoolAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(EnumIfEqualsToBoolAdapterOptions)
public:
    void PassViewModelDetails(const engine::FieldType& propertyType) const override;
    engine::Value chosenField = 0;
};

class AllEnumStatesToBoolAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(AllEnumStatesToBoolAdapterOptions)
public:
    struct State {
        ENGINE_RECORD(State)
        engine::Value value;
        bool flag = true;
    };
    void PassViewModelDetails(const engine::FieldType& propertyType) const override;
    std::vector<State> states;  // false for the others
};

class AllEnumStatesToColorAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(AllEnumStatesToColorAdapterOptions)
public:
    struct State {
        ENGINE_RECORD(State)
        engine::Value value;
        engine::Color color;
    };
    void PassViewModelDetails(const engine::FieldType& propertyType) const override;
    std::vector<State> states;  // transparent black for the others
};
