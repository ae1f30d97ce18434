#pragma once

#include <functional>
#include <span>

#include "engine/base/Delegate.h"
#include "engine/scene/Component.h"
#include "game/server/IManager.h"
#include "game/social/chat/FriendMessageManager.h"

class ChatController;
class ISplashScreen;

/// The chat's transport, and the source of the texts on its button and tabs. It keeps no messages.
class ChatManager : public engine::Component {
    ENGINE_CLASS(ChatManager)
public:
    using ChatRoom = VQ::Models::ChatRoom;
    /// Gets one room's part of a response. No callback is called once this component is destroyed.
    using RoomCallback = std::function<void(const engine::Value& data, ChatRoom room)>;

    static constexpr std::string_view LOAD_MESSAGES_ROUTE = "/chat/load/messages";
    /// Reloaded with each hangar scene.
    static FriendMessageManager friendMessageManager;

    /// Loads what is newer than the controller's pages show. Without rooms: all that the player is in.
    void LoadMessages(const ChatController& chatController, RoomCallback successCallback,
                      std::vector<ChatRoom> chatRooms = {});
    /// `receiver` is the friend, for ChatRoom::Friend.
    void SendChatMessage(ChatRoom room, std::string_view message, RoomCallback successCallback, int lastId,
                         const VQ::Models::Player* receiver, Http::IManager::Callback failCallback);

    /// For the badge on the chat's button, while the chat has not been opened.
    void LoadIndicators();
    /// Raises the events below after a response for that room.
    void UpdateIndicators(ChatRoom room, int friendsRequests, int clanRequests,
                          const std::string& platoonIndicatorMessage);
    void UpdateChatButtonIndicator(const std::string& value) { ChatButtonIndicatorUpdated(value); }
    /// Pending friend and clan requests, as last counted.
    int CachedRequestsNumber() const { return cachedRequestsNumber; }

    engine::Event<> IndicatorsUpdated;
    engine::Event<const std::string&> ChatButtonIndicatorUpdated, FriendsTabIndicatorUpdated,
        ClanTabIndicatorUpdated;

protected:
    void OnCreate() override { friendMessageManager = FriendMessageManager::Load(); }

private:
    void Send(std::shared_ptr<Http::IRequest> request, bool isPlayerWaiting,
              std::function<void(const engine::Value&)> onSuccess, Http::IManager::Callback onFailure = {});

    int cachedRequestsNumber = 0;
    Http::IManager* http = nullptr;
    IProfile* profile = nullptr;
    ISplashScreen* splashScreen = nullptr;
};
