/*
 * Builds the chat's requests, hands each response back room by room, and turns pending requests
 * into the texts on the chat button and tabs. LoadMessages and SendChatMessage both go through
 * Send, which handles the waiting indicator, the error log and a component that is gone when the
 * response arrives. LoadIndicators starts its request directly and ends in UpdateIndicators. That
 * method reads the static friendMessageManager, so new friend messages have to be checked before
 * it runs.
 */
#include "game/social/chat/ChatManager.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "game/model/IProfile.h"
#include "game/social/chat/ChatController.h"
#include "game/social/chat/pages/FriendChatPage.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/util/CollectionExtensions.h"

using engine::Value;
using VQ::Models::ChatRoom;
using VQ::Models::WireKey;

namespace {

std::string_view SendMessageRoute(ChatRoom room) {
    switch (room) {
        case ChatRoom::Country:
            return "/chat/setMessage";
        case ChatRoom::Clan:
            return "/chat/setClanMessage";
        case ChatRoom::Friend:
            return "/chat/setFriendMessage";
        // The exception leaves SendChatMessage before any request has been created.
        default:
            throw engine::Error("nobody writes into the friends overview");
    }
}

// A count below 1 gives way to the other text: 3 and "!" give "3", 0 and "!" give "!".
std::string CountOr(int count, const std::string& otherwise) {
    return count >= 1 ? std::to_string(count) : otherwise;
}

}  // namespace

ENGINE_MEMBERS(ChatManager, engine::Component) {
    members.Service(&ChatManager::http);
    members.Service(&ChatManager::profile);
    members.Service(&ChatManager::splashScreen);
}

FriendMessageManager ChatManager::friendMessageManager;

void ChatManager::LoadMessages(const ChatController& chatController, RoomCallback successCallback,
                               std::vector<ChatRoom> chatRooms) {
    // Only the default list is adjusted to the player's clan; rooms that the caller names are
    // requested as they are.
    if (chatRooms.empty()) {
        chatRooms = {ChatRoom::Country, ChatRoom::Clan, ChatRoom::Friends};
        if (!profile->Clan()) std::erase(chatRooms, ChatRoom::Clan);
    }
    // Null when no page is shown or the page is of another type; the friends query then carries no
    // player id.
    const auto* conversation = dynamic_cast<const FriendChatPage*>(chatController.CurrentChatPage());
    Value payload = Value::Table();
    for (const ChatRoom room : chatRooms) {
        const ChatPage* page = chatController.TryGetChatPage(room);
        // A room without a page asks from id 0.
        Value query = Value::Table({{"lastMessageId", page ? page->LastId() : 0}});
        // An open conversation has no entry of its own in the payload. It travels in the friends
        // query, with its own last id in place of the overview's, so its answer also comes back
        // under the friends key.
        if (room == ChatRoom::Friends && conversation && conversation->Friend()) {
            query.Set("lastMessageId", conversation->LastId());
            query.Set("playerId", conversation->Friend()->Id);
        }
        payload.Set(WireKey(room), query);
    }
    auto request = http->CreateRequest(LOAD_MESSAGES_ROUTE);
    request->Form().Add("payload", engine::WriteJson(payload));
    // The waiting indicator appears only if the controller is running at the time of the request.
    Send(request, chatController.IsRunning(), [chatRooms, successCallback](const Value& data) {
        for (const ChatRoom room : chatRooms) {
            const Value& part = data[WireKey(room)];
            // A missing part is reported, yet the callback still runs with an empty table, so on
            // success it is called once for each requested room.
            if (part.IsNone()) CollectionExtensions::ReportMissing(WireKey(room));
            successCallback(part.IsTable() ? part : Value::Table(), room);
        }
    });
}

void ChatManager::SendChatMessage(ChatRoom room, std::string_view message, RoomCallback successCallback,
                                  int lastId, const VQ::Models::Player* receiver,
                                  Http::IManager::Callback failCallback) {
    auto request = http->CreateRequest(SendMessageRoute(room));
    // A friend's message is addressed by player id, the others by the room's key.
    if (room == ChatRoom::Friend && receiver)
        request->Form().Add("playerId", std::to_string(receiver->Id));
    else
        request->Form().Add("room", WireKey(room));
    request->Form().Add("message", message);
    request->Form().Add("lastMessageId", std::to_string(lastId));
    Send(
        request, true, [room, successCallback](const Value& data) { successCallback(data, room); },
        std::move(failCallback));
}

void ChatManager::LoadIndicators() {
    const Value query = Value::Table({{"lastMessageId", 0}});
    Value payload = Value::Table({{WireKey(ChatRoom::Friends), query}});
    if (profile->Clan()) payload.Set(WireKey(ChatRoom::Clan), query);
    auto request = http->CreateRequest(LOAD_MESSAGES_ROUTE);
    request->Form().Add("payload", engine::WriteJson(payload));
    // No waiting indicator is shown here, since the result only changes indicator texts.
    http->StartAsyncRequest(request, [self = engine::Handle(this)](Http::IResponse& response) {
        if (!self) return;
        const Value& friends = response.Data()[WireKey(ChatRoom::Friends)];
        const auto count = [](const Value& room) {
            return static_cast<int>(room["requests"].Items().size());
        };
        // This comes first because UpdateIndicators asks the same manager whether there is an
        // unseen message.
        friendMessageManager.CheckNewMessages(VQ::Models::FriendsChat(friends, *self->profile));
        self->UpdateIndicators(ChatRoom::Friends, count(friends),
                               count(response.Data()[WireKey(ChatRoom::Clan)]), "");
    });
}

void ChatManager::Send(std::shared_ptr<Http::IRequest> request, bool isPlayerWaiting,
                       std::function<void(const Value&)> onSuccess, Http::IManager::Callback onFailure) {
    if (isPlayerWaiting) splashScreen->ShowWaitingIndicator(true);
    // The same function serves both outcomes, and HaveErrors alone decides between them. A
    // response that arrives as a success but carries errors is therefore logged and passed to
    // onFailure.
    const auto finish = [self = engine::Handle(this), isPlayerWaiting, onSuccess = std::move(onSuccess),
                         onFailure = std::move(onFailure)](Http::IResponse& response) {
        if (!self) return;
        // Hidden before either callback runs, and only if this request had shown it.
        if (isPlayerWaiting) self->splashScreen->ShowWaitingIndicator(false);
        if (!response.HaveErrors()) return onSuccess(response.Data());
        engine::LogError("Can't load chat data. Error: {0}", response.ErrorText());
        engine::LogError("Result text: {0}", response.Text());
        if (onFailure) onFailure(response);
    };
    http->StartAsyncRequest(std::move(request), finish, finish);
}

void ChatManager::UpdateIndicators(ChatRoom room, int friendsRequests, int clanRequests,
                                   const std::string& platoonIndicatorMessage) {
    // With 2 friend and 1 clan requests and the friends room, the button gets "3", the friends tab
    // "2", and the clan tab keeps its text.
    const int total = friendsRequests + clanRequests;
    if (room == ChatRoom::Clan || room == ChatRoom::Friends)
        ChatButtonIndicatorUpdated(CountOr(total, platoonIndicatorMessage));
    if (room == ChatRoom::Clan) ClanTabIndicatorUpdated(CountOr(clanRequests, ""));
    if (room == ChatRoom::Friends)
        FriendsTabIndicatorUpdated(CountOr(friendsRequests, platoonIndicatorMessage));
    if (room == ChatRoom::Friends || room == ChatRoom::Friend) {
        const std::string unseen = friendMessageManager.IsNewMessage() ? "!" : "";
        if (total <= 0) ChatButtonIndicatorUpdated(unseen);
        if (friendsRequests <= 0) FriendsTabIndicatorUpdated(unseen);
    }
    // A conversation's response leaves the cached number alone and does not raise
    // IndicatorsUpdated.
    if (room == ChatRoom::Friend) return;
    // Stored before the event, so that its listeners already read the new number.
    cachedRequestsNumber = total;
    IndicatorsUpdated();
}
