#pragma once

#include <string>

#include "engine/base/Delegate.h"
#include "game/ports/ISocialService.h"
#include "game/ui/windows/IMessageBox.h"

class IProfile;

struct SocialNetworkGroupInfo {
    std::string ToString() const;

    SocialPlatform Platform = SocialPlatform::Undefined;
    std::string Id, Name, Url;
};

/// A group of the game on a social network. The service that lists it outlives it.
class SocialNetworkGroup : public engine::Object {
public:
    SocialNetworkGroup(SocialNetworkGroupInfo info, bool isMember, ISocialService& service,
                       IProfile& profile);

    const SocialNetworkGroupInfo Info;
    ISocialService& SocialService() const { return service; }
    bool IsMember() const { return isMember; }

    /// Asks the player first. Joined or JoinFailed follows his Yes, if the network reports the result.
    void Join(IMessageBox& messageBox);
    void ShowJoinPopup(IMessageBox& messageBox, std::function<void(IMessageBox::Answer)> answered) const;
    engine::Event<const std::string&> Joined;
    engine::Event<> JoinFailed;

private:
    void RequestJoin();
    void OnGroupJoined(const std::string& id);
    void OnJoinError();
    void Unsubscribe();

    bool isMember;
    ISocialService& service;
    IProfile& profile;
};
