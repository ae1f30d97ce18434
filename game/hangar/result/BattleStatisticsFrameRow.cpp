/*
 * Fills one row of the battle statistics with a formatted value, a localized name and an icon
 * picked by type. AfterBattleStatistic copies the row from a template and calls Init, having
 * already dropped values below 1.
 */
#include "game/hangar/result/BattleStatisticsFrameRow.h"

#include "engine/base/Culture.h"
#include "engine/interface/Font.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/model/GameData.h"
#include "game/ui/localization/Localizer.h"

ENGINE_MEMBERS(BattleStatisticsParameters) {
    members.Field("type", &BattleStatisticsParameters::type);
    members.Field("sprite", &BattleStatisticsParameters::sprite);
}

ENGINE_MEMBERS(BattleStatisticsFrameRow, engine::Component) {
    members.Required("image", &BattleStatisticsFrameRow::image);
    members.Required("statFieldName", &BattleStatisticsFrameRow::statFieldName);
    members.Required("statValue", &BattleStatisticsFrameRow::statValue);
    members.Required("battleStatisticsParameters", &BattleStatisticsFrameRow::battleStatisticsParameters);
}

void BattleStatisticsFrameRow::Init(int value, std::string_view locKey, BattleStatisticsType type) {
    statValue->SetText(GameData::GetCultureSpecificFormatOfNumber(value));
    // The text is translated first and then put into capitals by the text culture's rules.
    statFieldName->SetText(engine::TextCulture().Upper(Localizer::GetText(locKey)));
    // The type's number is the index, so the list must follow the enum's order; at() throws if it
    // is too short.
    image->SetSprite(battleStatisticsParameters.at(static_cast<std::size_t>(type)).sprite);
}
