/*
 * Writes the profile's values into whichever widgets the template has set. Start and every
 * subscribed event lead to the same full redraw in Show, so no handler has to know which value
 * changed.
 */
#include "game/hangar/menu/ProfilePanel.h"

#include <cmath>

#include "engine/base/Format.h"
#include "engine/interface/Label.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/SimpleProgressBar.h"

ENGINE_MEMBERS(ProfilePanel, engine::Component) {
    members.Service(&ProfilePanel::profile);
    members.Field("playerName", &ProfilePanel::playerName);
    members.Field("level", &ProfilePanel::level);
    members.Field("levelProgress", &ProfilePanel::levelProgress);
    members.Field("silver", &ProfilePanel::silver);
    members.Field("gold", &ProfilePanel::gold);
    members.Field("fuel", &ProfilePanel::fuel);
    members.Field("fuelTime", &ProfilePanel::fuelTime);
}

namespace {

// The timer tick keeps the refuelling countdown moving, and the language change renews the
// translated level text.
constexpr EventId kProfileEvents[] = {EventId::ProfileInfoLoadedFromServer,
                                      EventId::NickNameChanged,
                                      EventId::PlayerLevelChanged,
                                      EventId::ProfileMoneyChange,
                                      EventId::FuelUpdated,
                                      EventId::MaxFuelUpdated,
                                      EventId::OnLanguageChange,
                                      EventId::TimerTick};

}  // namespace

void ProfilePanel::OnCreate() {
    for (const EventId change : kProfileEvents)
        subscriptions.Add(change, {this, &ProfilePanel::OnProfileChanged});
}

void ProfilePanel::Show() {
    const auto show = [](const engine::Handle<engine::Label>& label, std::string_view text) {
        if (label) label->SetText(text);
    };
    show(playerName, profile->PlayerName());
    show(level, Localizer::GetText("lblLevel", profile->Level()));
    const float from = static_cast<float>(profile->PrevExperience());
    const float to = static_cast<float>(profile->NextExperience());
    const float reached = static_cast<float>(profile->Experience());
    // Progress counts from the current level's threshold: with 1000 and 3000 as bounds, 1500 gives
    // 0.25. If the bounds don't rise, the bar is full and nothing is divided by zero.
    if (levelProgress) levelProgress->SetProgress(to > from ? (reached - from) / (to - from) : 1);
    show(silver, GameData::GetCultureSpecificFormatOfNumber(profile->Silver()));
    show(gold, GameData::GetCultureSpecificFormatOfNumber(profile->Gold()));
    show(fuel, profile->FuelString());
    show(fuelTime, RefuellingTime());
}

std::string ProfilePanel::RefuellingTime() const {
    if (profile->IsFullTank() || GameData::refuellingTime <= 0) return "";
    // The fraction of fuel is the part of the next unit already gained: 3.25 leaves 0.75, which at
    // a refuelling time of 600 is 450 seconds, shown as 7:30. A whole number leaves a full unit to
    // wait for.
    const double missing = 1 - std::fmod(profile->Fuel(), 1);
    // Rounded before the split into minutes and seconds, so 59.6 becomes 1:00 and not 0:60.
    const std::int64_t seconds = std::llround(missing * GameData::refuellingTime);
    return engine::Format("+1  {0}:{1:D2}", seconds / 60, seconds % 60);
}
