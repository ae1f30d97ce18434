// The rows of the link-account page. The services outlive them.
#pragma once

#include "engine/scene/Component.h"
#include "game/socialnet/SocialNetworkGroup.h"
#include "game/ui/windows/ISplashScreen.h"

class SocialUserInfoView;
namespace engine {
class Label;
class Sprite;
class UIImage;
}  // namespace engine

/// A network, with a button that logs in. The waiting indicator stays until the outcome or a timeout.
class LinkAccountPageLoginItem : public engine::Component {
    ENGINE_CLASS(LinkAccountPageLoginItem)
public:
    void Initialize(ISocialService& offered, std::shared_ptr<engine::Sprite> sprite);
    engine::Event<> LoginSucceed;

protected:
    void OnDestroy() override { EndRequest(); }

private:
    void Refresh();
    void OnLoginClick();
    void OnLoginSucceed(ISocialService&);
    void EndRequest();

    engine::Handle<engine::UIImage> icon;
    engine::Handle<engine::Label> lblName;
    ISocialService* service = nullptr;
    bool loginRequestSended = false;
    engine::Handle<ISplashScreen> splashScreen;  // may be destroyed first when the game quits
};

/// The linked account, with a button that logs out after a confirmation.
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
