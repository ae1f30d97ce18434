// The rows of the link-account page. The services outlive them.
#pragma once

#include "engine/scene/Component.h"
#include "game/socialnet/SocialNetworkGroup.h"

class ISplashScreen;
class SocialUserInfoView;
namespace engine {
class Label;
class Sprite;
class UIImage;
}  // namespace engine

class LinkAccountPageLoginItem : public engine::Component {
    ENGINE_CLASS(LinkAccountPageLoginItem)
public:
    /// The Russian networks are offered only in Russian.
    static bool IsOffered(const ISocialService& service);

    void Initialize(ISocialService& offered, std::shared_ptr<engine::Sprite> sprite);
    void Refresh();
    engine::Event<> LoginSucceed;

private:
    /// The waiting indicator blocks the screen, so a network that never responds must not keep it up.
    static constexpr float kMaxLoginSeconds = 60;

    void OnLoginClick();
    engine::Routine GiveUpLater();
    void OnLoginSucceed(ISocialService&);
    void EndRequest();

    engine::Handle<engine::UIImage> icon;
    engine::Handle<engine::Label> lblName;
    ISocialService* service = nullptr;
    bool loginRequestSended = false;
    engine::RoutineHandle timeout;
    ISplashScreen* splashScreen = nullptr;
};

class LinkAccountPageLogoutItem : public engine::Component {
    ENGINE_CLASS(LinkAccountPageLogoutItem)
public:
    void Initialize(ISocialService& linked);
    engine::Event<> LogoutSucceed;

private:
    void Refresh();
    void OnLogoutClick();
    void OnLogoutSucceed();

    engine::Handle<engine::SceneObject> loggedInObject;
    engine::Handle<SocialUserInfoView> userInfo;
    ISocialService* service = nullptr;
    ISplashScreen* splashScreen = nullptr;
    IMessageBox* messageBox = nullptr;
};

/// A group of the game, with a button that joins it or, for a member, opens it in the browser.
class LinkAccountPageGroupItem : public engine::Component {
    ENGINE_CLASS(LinkAccountPageGroupItem)
public:
    void Initialize(std::shared_ptr<SocialNetworkGroup> shown, std::shared_ptr<engine::Sprite> sprite);

private:
    void Refresh();
    void OnJoinClick() { group->Join(*messageBox); }
    void OnJoined(const std::string&) { Refresh(); }
    void OnLinkClick();

    engine::Handle<engine::SceneObject> btnJoin, btnLink;
    engine::Handle<engine::Label> lblName;
    engine::Handle<engine::UIImage> icon;
    std::shared_ptr<SocialNetworkGroup> group;
    IMessageBox* messageBox = nullptr;
};
