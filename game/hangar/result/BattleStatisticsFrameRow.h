/*
 * Declares the component for one figure of a battle, with handles to an image and two labels, and
 * the record that pairs a type of figure with a sprite.
 */
#pragma once

#include <string_view>

#include "game/hud/Widgets.h"

// The numbers run from 0 without gaps, so a type can serve as an index into a list kept in the
// same order.
ENGINE_ENUM(BattleStatisticsType, Accuracy = 0, Kills = 1, Deaths = 2, Mileage = 3, Hits = 4, Shoots = 5,
            Damage = 6)

struct BattleStatisticsParameters {
    ENGINE_RECORD(BattleStatisticsParameters)
    BattleStatisticsType type = BattleStatisticsType::Accuracy;
    std::shared_ptr<engine::Sprite> sprite;
};

/// One number of the result window's statistics.
class BattleStatisticsFrameRow : public engine::Component {
    ENGINE_CLASS(BattleStatisticsFrameRow)
public:
    void Init(int value, std::string_view locKey, BattleStatisticsType type);

private:
    engine::Handle<engine::UIImage> image;
    engine::Handle<engine::Label> statFieldName, statValue;
    std::vector<BattleStatisticsParameters> battleStatisticsParameters;  // in the order of the types
};
