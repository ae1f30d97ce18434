/*
 * Turns a chat response into rooms with their messages and requests. Plain rooms take their lists
 * in the order received, while conversations with friends pass through FriendsChat, where each
 * Friend reverses his messages to oldest first. FriendRoom then keeps the first conversation in
 * full, and FriendsRoom the last message of each accepted friend. Both depend on FriendsManager:
 * without its instance no conversation is filled in.
 */
#include "game/social/records/Chat.h"

#include <algorithm>

#include "engine/base/Object.h"
#include "game/model/IProfile.h"
#include "game/ports/ISocialService.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/friends/FriendsManager.h"
#include "game/socialnet/SocialSettings.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/JsonPrefs.h"

using engine::Value;

namespace VQ::Models {
namespace {

template <class Record>
std::vector<Record> ReadRecords(const Value& list) {
    std::vector<Record> records;
    for (const Value& item : list.Items()) {
        // A null entry is left to the record's constructor; a number or a text throws and so ends
        // the construction of the whole room.
        if (!item.IsTable() && !item.IsNone()) throw engine::Error("an entry of a chat room is no object");
        records.emplace_back(item);
    }
    return records;
}

PlayerPtr LocalPlayer(const IProfile& profile) {
    // The object from the friends list comes first, so that messages share it with the list; the
    // profile serves when the player is not listed there.
    if (const auto* listed = FriendsManager::Friends().Find(profile.ID())) return *listed;
    const std::string uid =
        SocialSettings::Instance ? SocialSettings::Instance->GetSocialService().Uid() : "";
    return Player::Create(profile.ID(), profile.PlayerName(), profile.Experience(), ISocialSettings::Platform,
                          uid, 0, profile.IsPlayerVIP(),
                          profile.Clan() ? std::optional(*profile.Clan()) : std::nullopt);
}

}  // namespace

Room::Room(const Value& room)
    : Name(room["name"].ToText()),
      Code(room["code"].ToText()),
      Messages(ReadRecords<Message>(room["messages"])) {}

ClansRoom::ClansRoom(const Value& room)
    : Room(room), ClanJoinRequests(ReadRecords<RequestToJoinClan>(room["requests"])) {}

Friend::Friend(const JsonPrefs& friendPrefs, const IProfile& profile) : Player(friendPrefs) {
    if (!FriendsManager::Instance) return;
    const auto* listed = FriendsManager::Friends().Find(Id);
    const PlayerPtr me = LocalPlayer(profile);
    // For an unlisted friend the Player part is copied, so the messages keep a valid sender when
    // this Friend is moved or destroyed.
    const PlayerPtr other = listed ? *listed : std::make_shared<Player>(*this);
    const Value newestFirst = friendPrefs.ValueObjectList("messages");
    // The index is compared before it is decremented: three messages are visited as 2, 1, 0, and
    // an empty list does not enter the body.
    for (std::size_t i = newestFirst.Size(); i-- > 0;)
        Messages.push_back(
            Message::Create(newestFirst[i]["senderId"].ToInt() == profile.ID() ? me : other, newestFirst[i]));
}

FriendsChat::FriendsChat(const Value& data, const IProfile& profile) {
    for (const auto& [key, entry] : data["messages"].Members())
        Friends.emplace_back(JsonPrefs(entry), profile);
}

FriendRoom::FriendRoom(const Value& room, bool checkNewMessage, const IProfile& profile) : Room(room) {
    FriendsChat chat(room, profile);
    if (chat.Friends.empty()) return;
    // Has to precede the move below, which takes the messages out of the first friend.
    if (checkNewMessage) ChatManager::friendMessageManager.CheckNewMessages(chat);
    Messages = std::move(chat.Friends.front().Messages);
    friendId = chat.Friends.front().Id;
}

FriendsRoom::FriendsRoom(const Value& room, const IProfile& profile) : Room(room) {
    if (!FriendsManager::Instance) return;
    const FriendsChat chat(room, profile);
    for (const auto& [id, entry] : FriendsManager::Friends()) {
        if (id == profile.ID() || entry->Status != FriendStatus::STATUS_ACCEPTED) continue;
        const auto found = std::ranges::find(chat.Friends, id, &Friend::Id);
        const bool hasMessages = found != chat.Friends.end() && !found->Messages.empty();
        Messages.push_back(hasMessages ? found->Messages.back()
                                       : Message::Create(entry, Localizer::GetText("ChatNoMessagesYet")));
        // The last message may be the player's own, but the line stands for the friend.
        Messages.back().Sender = entry;
    }
    // Ids 12, 0, 7, 0 become 0, 0, 7, 12: the latest conversation ends up last. The made-up lines
    // with id 0 keep their order from the friends list, which an unstable sort would not promise.
    std::ranges::stable_sort(Messages, {}, &Message::Id);
    AddAsFriendRequests = ReadRecords<RequestToAddAsFriend>(room["requests"]);
}

Chat::Chat(const Value& data) : Ban(data["ban"].ToLong()) {
    for (const ChatRoom kind : {ChatRoom::Country, ChatRoom::Clan, ChatRoom::Friends, ChatRoom::Friend}) {
        // A room that the response lacks gets no entry, so a lookup in Rooms must allow for its
        // absence.
        if (const Value& room = data["messages"][WireKey(kind)]; room.IsTable())
            Rooms[kind] = std::make_shared<Room>(room);
    }
}

}  // namespace VQ::Models
