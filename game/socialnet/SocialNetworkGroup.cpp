/*
 * Takes a player into a group: the message box asks him, a Yes sends the request to the service,
 * and the service's events bring the result back. The group listens to those events only while a
 * request is open. A successful join is passed on through Joined and, for the game's own group,
 * may be reported for a reward.
 */
#include "game/socialnet/SocialNetworkGroup.h"

#include "game/socialnet/Networks.h"
#include "game/socialnet/SocialSettings.h"
#include "game/ui/localization/Localizer.h"

std::string SocialNetworkGroupInfo::ToString() const {
    return engine::Format("SocialNetworkGroupInfo: {{platform:{0}; id:{1}; name:{2}; url:{3}}}",
                          engine::NameOf(Platform), Id, Name, Url);
}

SocialNetworkGroup::SocialNetworkGroup(SocialNetworkGroupInfo info, bool isMember, ISocialService& service,
                                       IProfile& profile)
    : Info(std::move(info)), isMember(isMember), service(service), profile(profile) {}

void SocialNetworkGroup::Join(IMessageBox& messageBox) {
    // The answer may come after the group is gone; the handle then tests false and nothing is
    // sent.
    ShowJoinPopup(messageBox, [self = engine::Handle(this)](IMessageBox::Answer answer) {
        if (self && answer == IMessageBox::Answer::Yes) self->RequestJoin();
    });
}

void SocialNetworkGroup::ShowJoinPopup(IMessageBox& messageBox,
                                       std::function<void(IMessageBox::Answer)> answered) const {
    messageBox.Show(IMessageBox::Type::Question, Localizer::GetText("lblJoinGroupConfirm", Info.Name),
                    std::move(answered));
}

void SocialNetworkGroup::RequestJoin() {
    Unsubscribe();  // an earlier attempt may have had no result
    service.GroupJoined.Add(this, &SocialNetworkGroup::OnGroupJoined);
    service.GroupJoinErrorOccured.Add(this, &SocialNetworkGroup::OnJoinError);
    service.JoinGroup(Info.Id);
}

void SocialNetworkGroup::OnGroupJoined(const std::string& id) {
    // The service raises this event for other groups too. A foreign id leaves the subscription in
    // place.
    if (id != Info.Id) return;
    isMember = true;
    // Must precede Joined: if a listener started a new request there, unsubscribing afterwards
    // would cut off its result.
    Unsubscribe();
    Joined(Info.Id);
    const bool isRewarded =
        id == Networks::GameGroupId("fb") ||
        (id == Networks::GameGroupId("vk") && !Networks::HasDone(profile, SocialAction::joined));
    // GameGroupId is empty for a network without a group, so an empty id would match it; this
    // check keeps that from counting as a join.
    if (isRewarded && !id.empty()) SocialSettings::Instance->ReportSocialActivity(SocialAction::joined);
}

// The event carries no id, so an error ends whatever attempt is open here.
void SocialNetworkGroup::OnJoinError() {
    Unsubscribe();
    JoinFailed();
}

void SocialNetworkGroup::Unsubscribe() {
    service.GroupJoined.Remove(this, &SocialNetworkGroup::OnGroupJoined);
    service.GroupJoinErrorOccured.Remove(this, &SocialNetworkGroup::OnJoinError);
}
