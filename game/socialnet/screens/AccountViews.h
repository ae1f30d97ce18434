// Small widgets that follow the player's social account.
#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/ports/ISocialService.h"

class Avatar;
class IProfile;
namespace engine {
class Label;
}

/// The player's name and avatar on a network; the network's name while his own is unknown.
class SocialUserInfoView : public engine::Component {
    ENGINE_CLASS(SocialUserInfoView)
public:
    /// Changes nothing while he is not logged in there.
    void Initialize(const ISocialService& service);

private:
    engine::Handle<Avatar> avatar;
    engine::Handle<engine::Label> lblName;
    IProfile* profile = nullptr;
};

/// Binds an avatar widget to the account that the player is logged in with.
class ShowAvatar : public engine::Component {
    ENGINE_CLASS(ShowAvatar)
protected:
    void OnStart() override;

private:
    void Refresh();

    engine::Handle<Avatar> avatar;
    IProfile* profile = nullptr;
};

/// Invites the player to link an account. Hidden while he is logged in, and where there is no network.
class SocialLoginButton : public engine::Component {
    ENGINE_CLASS(SocialLoginButton)
protected:
    void OnStart() override;

private:
    void Refresh();
    void OnLanguageChange(EventId, EventInfo*) { Refresh(); }

    Dispatcher::Subscriptions subscriptions;
    engine::Handle<engine::SceneObject> loginObject;
    engine::Handle<engine::SceneObject> activationObject;  // in its place while linking is rewarded
    IProfile* profile = nullptr;
};

/// Hides its object if the player is logged in when it is created.
class SocialButton : public engine::Component {
    ENGINE_CLASS(SocialButton)
protected:
    void OnCreate() override;
};
