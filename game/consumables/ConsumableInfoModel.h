#pragma once

#include "game/consumables/IConsumableInfoModel.h"

class IProfile;

class ConsumableInfoModel : public IConsumableInfoModel {
public:
    /// The profile outlives it.
    ConsumableInfoModel(ConsumableRecord record, const IProfile& profile);

    std::string LocalizedDescription() const override;
    std::string LocalizedBonus() const override;
    VQ::Price Price() const override;
    bool IsEnabledByVipStatus() const override;

    /// A localization key may carry a suffix for its text: "key&suffix".
    struct SplitKey {
        std::string key, additionalSymbols;
    };
    static SplitKey LocalizationSplitString(std::string_view input);

private:
    /// One line for each effect.
    std::string EffectsText() const;

    const IProfile& profile;
};

/// What an empty battle slot holds.
class EmptyConsumableInfoModel : public IConsumableInfoModel {
public:
    static constexpr int EMPTY_ID = -1;
    static constexpr const char* EMPTY_CELL_SPRITE_NAME = "emptyCell";

    EmptyConsumableInfoModel() : IConsumableInfoModel({.id = EMPTY_ID, .icon = EMPTY_CELL_SPRITE_NAME}) {}

    std::string LocalizedDescription() const override { return ""; }
    std::string LocalizedBonus() const override { return ""; }
    VQ::Price Price() const override { return {}; }
    bool IsEnabledByVipStatus() const override { return false; }
};
