/*
 * Adds an invitation row to the friends' leaderboard page and runs that row. Reposition creates
 * the row when the page is laid out, and Clear forgets it, so each refill can make a new one. The
 * row shows its bonus while one is available and follows changes through an event.
 */
#include "game/social/friends/FriendsScoresPage.h"

#include "engine/interface/Label.h"
#include "engine/services/Container.h"
#include "game/hangar/HangarController.h"
#include "game/model/IProfile.h"
#include "game/ports/ISocialService.h"
#include "game/socialnet/SocialSettings.h"
#include "game/util/MiscTools.h"

ENGINE_MEMBERS(FriendsScoresPage, ScoresPagePlayers) {
    members.Required("inviteTemplate", &FriendsScoresPage::inviteTemplate);
    members.Service(&FriendsScoresPage::instantiator);
    members.Service(&FriendsScoresPage::socialSettings);
}

ScoresItem* FriendsScoresPage::Reposition() {
    // The handle keeps repeated layouts from adding a second row. The row is created before the
    // base class lays out the page, so that it gets its place too.
    if (!inviteItem && SocialSettings::IsAnyServiceAvailable() &&
        socialSettings->GetSocialService().FriendsInvitationsAllowed())
        inviteItem = &instantiator->Create(*inviteTemplate, &GetObject());
    return ScoresPagePlayers::Reposition();
}

void FriendsScoresPage::Clear() {
    ScoresPagePlayers::Clear();
    inviteItem = nullptr;
}

ENGINE_MEMBERS(InviteItem, engine::Component) {
    members.Field("bonusValue", &InviteItem::bonusValue);
    members.Field("bonusObjects", &InviteItem::bonusObjects);
    members.Operation("InviteClicked", &InviteItem::InviteClicked);
    members.Service(&InviteItem::profile);
    members.Service(&InviteItem::hangarController);
    members.Service(&InviteItem::socialSettings);
}

void InviteItem::OnEnable() {
    ISocialSettings::OnLastInviteChanged.Add(this, &InviteItem::LastFriendInviteChanged);
    // With a maximum of 5 fuel the label reads "+5".
    if (bonusValue) bonusValue->SetText("+" + std::to_string(profile->MaxFuel()));
    // Changes made while the row was disabled were not heard, so the state is read anew.
    LastFriendInviteChanged();
}

void InviteItem::OnDisable() {
    ISocialSettings::OnLastInviteChanged.Remove(this, &InviteItem::LastFriendInviteChanged);
}

void InviteItem::LastFriendInviteChanged() {
    MiscTools::SetObjectsActivity(bonusObjects, SocialSettings::IsBonusForInviteAvailable());
}

void InviteItem::InviteClicked() {
    ISocialSettings::IsLoggedIn() ? socialSettings->GetSocialService().InviteFriend()
                                  : hangarController->OpenLinkAccountPage();
}
