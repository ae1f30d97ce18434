// The chat's rooms, as one response describes them. A room throws an engine::Error when its list of messages or
// requests holds something that is no object.
#pragma once

#include <map>
#include <vector>

#include "game/social/records/Message.h"

class IProfile;

namespace VQ::Models {

/// Friends is the overview of all conversations, Friend one of them.
ENGINE_ENUM(ChatRoom, Country = 1, Clan = 4, Friends = 5, Friend = 6)

struct Room {
    explicit Room(const engine::Value& room);
    Room(std::string name, std::string code, ChatRoom type)
        : Name(std::move(name)), Code(std::move(code)), type(type) {}
    virtual ~Room() = default;

    std::string Name;
    std::string Code;               // in lower case it names the room's flag
    std::vector<Message> Messages;  // oldest first
    ChatRoom type = ChatRoom::Country;
};

struct ClansRoom : Room {
    explicit ClansRoom(const engine::Value& room);

    std::vector<RequestToJoinClan> ClanJoinRequests;
};

/// A friend with his conversation, oldest message first.
struct Friend : Player {
    Friend(const JsonPrefs& friendPrefs, const IProfile& profile);

    std::vector<Message> Messages;
};

struct FriendsChat {
    FriendsChat(const engine::Value& data, const IProfile& profile);

    std::vector<Friend> Friends;
};

/// The conversation with the first friend of the response.
struct FriendRoom : Room {
    /// `checkNewMessage` lets the FriendMessageManager look for unseen messages of all friends.
    FriendRoom(const engine::Value& room, bool checkNewMessage, const IProfile& profile);

    int friendId = -1;  // when the response holds no friend
};

/// One line for each accepted friend: the last message of the conversation, with the friend as its sender.
struct FriendsRoom : Room {
    FriendsRoom(const engine::Value& room, const IProfile& profile);

    std::vector<RequestToAddAsFriend> AddAsFriendRequests;
};

struct Chat {
    /// From {"ban", "messages": {"country": room, ...}}.
    explicit Chat(const engine::Value& data);
    Chat(ChatRoom roomDictName, std::shared_ptr<Room> room, std::int64_t ban)
        : Rooms{{roomDictName, std::move(room)}}, Ban(ban) {}

    std::map<ChatRoom, std::shared_ptr<Room>> Rooms;
    std::int64_t Ban = 0;  // its end in seconds since 1970; 0 or less when the player is not banned
};

}  // namespace VQ::Models
