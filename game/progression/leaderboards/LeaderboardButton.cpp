/*
 * Shows the button from GameData::hideScoresTillLevel on, checking at creation and at each change
 * of level. With a limit of 5, level 4 hides it and level 5 shows it.
 */
#include "game/progression/leaderboards/LeaderboardButton.h"

#include "engine/scene/SceneObject.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"

ENGINE_MEMBERS(LeaderboardButton, engine::Component) {
    members.Service(&LeaderboardButton::profile);
}

void LeaderboardButton::OnCreate() {
    subscriptions.Add(EventId::PlayerLevelChanged, {this, &LeaderboardButton::UpdateVisibility});
    UpdateVisibility();
}

void LeaderboardButton::UpdateVisibility(EventId, EventInfo*) {
    GetObject().SetActive(profile->Level() >= GameData::hideScoresTillLevel);
}
