#pragma once

#include "engine/scene/Component.h"
#include "game/model/records/Player.h"

class Avatar;
class ClansManager;
class IProfile;
namespace engine {
class Label;
}

/// A row of the chat, with its author's name, level and avatar.
class ChatItem : public engine::Component {
    ENGINE_CLASS(ChatItem)
public:
    virtual void Init(VQ::Models::PlayerPtr plr, const IProfile* profile);
    /// Opens the context menu for the author.
    virtual void OnClick();
    /// Opens the conversation with the author: what rows of the friends page do when they are pressed.
    void OpenFriendChat();

protected:
    engine::Handle<engine::Label> nameLabel, lblUserLevel;
    engine::Handle<Avatar> avatar;
    VQ::Models::PlayerPtr player;
};

/// The invitation to join a clan.
class ChatItemJoinClanMessage : public ChatItem {
    ENGINE_CLASS(ChatItemJoinClanMessage)
public:
    void OnClick() override;

private:
    ClansManager* clansManager = nullptr;
};
