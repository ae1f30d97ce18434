#pragma once

#include <optional>

#include "game/economy/daily/DailyBonusModels.h"

/// Reads the sections "DailyBattleBonus" of the options and of the profile.
class DailyBonusDataParser {
public:
    struct Progress {
        int day = 0, missed = 0;
        bool isAvailable = false, isTaken = false;
    };

    explicit DailyBonusDataParser(Entities::IEntityFactory& entityFactory) : entityFactory(entityFactory) {}

    /// Throws an engine::Error when the section is missing or a day is incomplete.
    std::vector<DailyBonusModel> ParseOptionsData(const engine::Value& options) const;
    static std::optional<Progress> ParseProfileData(const engine::Value& profileData);

private:
    Entities::IEntityFactory& entityFactory;
};
