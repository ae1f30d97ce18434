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
    IdTable current;
    for (const Friend& entry : friendsChat.Friends) {
        if (!entry.Messages.empty()) current[entry.Id] = entry.Messages.back().Id;
    }
    if (!engine::Preferences::Current().Has(LAST_MESSAGE_IDS_PREFS_KEY)) {
        if (!current.empty()) SaveIdTable(LAST_MESSAGE_IDS_PREFS_KEY, lastMessageIds = current);
        return;
    }
    listIdFriend.clear();
    for (const auto& [friendId, messageId] : current) {
        const auto seen = lastMessageIds.find(friendId);
        if (seen != lastMessageIds.end() && seen->second != messageId) listIdFriend.push_back(friendId);
    }
}

void FriendMessageManager::UpdateListIdFriend(const Room& room) {
    const auto* conversation = dynamic_cast<const FriendRoom*>(&room);
    if (!conversation) return;
    lastMessageIds[conversation->friendId] = room.Messages.empty() ? 0 : room.Messages.back().Id;
    std::erase(listIdFriend, conversation->friendId);
    SaveIdTable(LAST_MESSAGE_IDS_PREFS_KEY, lastMessageIds);
}

bool FriendMessageManager::IsAnyMessageFromFriend(const Room& room, const IProfile& profile,
                                                  std::optional<int> lastId) {
    return lastId && std::ranges::any_of(room.Messages, [&](const Message& message) {
               return message.Id > *lastId && message.Sender->Id != profile.ID();
           });
}
