/*
 * Tracks which friends have unseen messages by comparing the last message id of a conversation
 * with a stored table. CheckNewMessages rebuilds the list of friends from scratch, and
 * UpdateListIdFriend takes one friend off it and records the newest id. The table is written to
 * the preferences, while the list lives only in memory until the next check.
 */
#include "game/social/chat/FriendMessageManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/system/Preferences.h"
#include "game/model/IProfile.h"

using namespace VQ::Models;

FriendMessageManager FriendMessageManager::Load() {
    FriendMessageManager tracker;
    try {
        // If loading throws, the table stays empty and the tracker is returned all the same.
        tracker.lastMessageIds = LoadIdTable(LAST_MESSAGE_IDS_PREFS_KEY);
    } catch (const engine::Error& error) {
        engine::LogWarning("<color=yellow> Error: {0}</color>", error.what());
    }
    return tracker;
}

bool FriendMessageManager::ContainsFriendId(const Message& message) const {
    return message.Sender && std::ranges::count(listIdFriend, message.Sender->Id) > 0;
}

void FriendMessageManager::CheckNewMessages(const FriendsChat& friendsChat) {
    const bool isFirstCheck = !engine::Preferences::Current().Has(LAST_MESSAGE_IDS_PREFS_KEY);
    if (isFirstCheck) lastMessageIds.clear();
    listIdFriend.clear();
    for (const Friend& entry : friendsChat.Friends) {
        if (entry.Messages.empty()) continue;
        const Message& last = entry.Messages.back();
        // A friend without a stored id counts as unseen only if the friend wrote the last message.
        // Otherwise a differing id is enough: 7 stored and 9 last puts the friend on the list.
        const auto seen = lastMessageIds.find(entry.Id);
        if (isFirstCheck)
            lastMessageIds[entry.Id] = last.Id;
        else if (seen == lastMessageIds.end() ? last.Sender->Id == entry.Id : seen->second != last.Id)
            listIdFriend.push_back(entry.Id);
    }
    if (isFirstCheck) SaveIdTable(LAST_MESSAGE_IDS_PREFS_KEY, lastMessageIds);
}

void FriendMessageManager::UpdateListIdFriend(const Room& room) {
    const auto* conversation = dynamic_cast<const FriendRoom*>(&room);
    if (!conversation) return;
    // An empty conversation is stored as 0, so a later message with another id counts as unseen.
    lastMessageIds[conversation->friendId] = room.Messages.empty() ? 0 : room.Messages.back().Id;
    std::erase(listIdFriend, conversation->friendId);
    SaveIdTable(LAST_MESSAGE_IDS_PREFS_KEY, lastMessageIds);
}

bool FriendMessageManager::IsAnyMessageFromFriend(const Room& room, const IProfile& profile,
                                                  std::optional<int> lastId) {
    // Without a lastId the answer is false, whatever the room holds.
    return lastId && std::ranges::any_of(room.Messages, [&](const Message& message) {
               return message.Id > *lastId && message.Sender->Id != profile.ID();
           });
}
