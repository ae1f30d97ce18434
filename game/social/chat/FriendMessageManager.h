#pragma once

#include <optional>
#include <vector>

#include "game/social/IdTablePreference.h"
#include "game/social/records/Chat.h"

/// Remembers, across runs, the last message that the player has seen of each friend.
class FriendMessageManager {
public:
    static constexpr const char* LAST_MESSAGE_IDS_PREFS_KEY = "LastMessageIds";

    /// A tracker with the stored ids.
    static FriendMessageManager Load();

    /// Whether any conversation has unseen messages.
    bool IsNewMessage() const { return !listIdFriend.empty(); }
    /// Whether its sender is a friend with unseen messages.
    bool ContainsFriendId(const VQ::Models::Message& message) const;

    /// Finds the friends with unseen messages. The first check on a device takes all as seen.
    void CheckNewMessages(const VQ::Models::FriendsChat& friendsChat);
    /// Marks the conversation of a FriendRoom as seen.
    void UpdateListIdFriend(const VQ::Models::Room& room);

    /// Whether somebody else has written a message after `lastId`.
    static bool IsAnyMessageFromFriend(const VQ::Models::Room& room, const IProfile& profile,
                                       std::optional<int> lastId = {});

private:
    IdTable lastMessageIds;  // by friend
    std::vector<int> listIdFriend;
};
