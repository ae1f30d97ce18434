#pragma once

#include "engine/content/Template.h"
#include "game/socialnet/vk/VkMobile.h"

class Avatar;
class IMessageBox;
namespace engine {
class Button;
class Container;
class Label;
}  // namespace engine

/// A VK friend, with a button that invites him to the game.
class FriendToInvite : public engine::Component {
    ENGINE_CLASS(FriendToInvite)
public:
    void Init(const VkUser& vkuser);
    /// Each friend is invited once; after a failure the button works again.
    void OnInviteClick();

private:
    engine::Routine Invite();
    void OnResponse(const std::string& response);

    engine::Handle<engine::Label> lblName;
    engine::Handle<Avatar> avatar;
    engine::Handle<engine::Button> btnInvite;
    engine::Handle<engine::SceneObject> lblInvited;  // replaces the button
    std::string friendId;
    IProfile* profile = nullptr;
    IMessageBox* messageBox = nullptr;
};

/// Lists the VK friends who may be invited.
class FriendInviteWindow : public engine::Component {
    ENGINE_CLASS(FriendInviteWindow)
public:
    /// Rebuilds the list.
    void Fill();

private:
    engine::TemplateOf<FriendToInvite> friendTemplate;
    engine::Handle<engine::SceneObject> container;
    engine::Handle<engine::SceneObject> lblEmpty;
    engine::Container* instantiator = nullptr;
};
