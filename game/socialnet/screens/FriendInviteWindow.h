#pragma once

#include "engine/content/Template.h"
#include "game/socialnet/vk/VkMobile.h"

class Avatar;
class IMessageBox;
namespace engine {
class Container;
class Label;
}  // namespace engine

/// A VK friend, with a button that invites him to the game.
class FriendToInvite : public engine::Component {
    ENGINE_CLASS(FriendToInvite)
public:
    void Init(const VkUser& vkuser);
    /// Success shows nothing: the reward arrives with the profile.
    void OnInviteClick();

private:
    void OnResponse(const std::string& response);

    engine::Handle<engine::Label> lblName;
    engine::Handle<Avatar> avatar;
    std::string friendId;
    IProfile* profile = nullptr;
    IMessageBox* messageBox = nullptr;
};

/// Lists the VK friends who may be invited.
class FriendInviteWindow : public engine::Component {
    ENGINE_CLASS(FriendInviteWindow)
public:
    /// Builds the list anew.
    void Fill();

private:
    engine::TemplateOf<FriendToInvite> friendTemplate;
    engine::Handle<engine::SceneObject> container;
    engine::Container* instantiator = nullptr;
};
