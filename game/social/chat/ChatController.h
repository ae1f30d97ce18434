#pragma once

#include <deque>

#include "engine/base/ActionList.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/social/platoons/Platoon.h"
#include "game/social/records/Chat.h"

class ChatManager;
class ChatPage;
class FriendsTab;
class HelpCallChatAgent;
class IMessageBox;
class ISplashScreen;
namespace Http {
class IManager;
class IResponse;
}  // namespace Http
class MyNewPlatoonsHandler;
class PlatoonsController;
namespace engine {
class Button;
class InputField;
class Template;
class Toggle;
}  // namespace engine

/// The chat window. While it is shown it polls the server, and merges each room's messages into its page in time order,
/// together with platoons, help calls and requests.
class ChatController : public engine::Component {
    ENGINE_CLASS(ChatController)
public:
    using ChatRoom = VQ::Models::ChatRoom;

    inline static engine::Handle<ChatController> Instance;

    /// Each of these may be null.
    ChatPage* CurrentChatPage() const;
    ChatPage* TryGetChatPage(ChatRoom chatRoom) const;
    std::shared_ptr<VQ::Models::Room> GetChatRoomModel(ChatRoom room) const;

    /// Sends the input's text to the room that is shown. It stays in the input until the server has it.
    void SendChatMessage();
    void InsertNickName(const std::string& nickName);
    void OpenChatWithFriend(VQ::Models::PlayerPtr other);

    // --- For the window's toggles
    void OnFriendsTabSwitched(bool isOn);
    void OnFriendTabSwitched(bool isOn);
    void ChangeRoom(ChatRoom tabRoom);

    /// Merges one room's part of a response: a short one at once, a long one a few rows per frame. Parts take turns.
    void ChatDataReceived(const engine::Value& data, ChatRoom receivedForRoom);

    /// Others have written in the clan's room while it is shown.
    engine::ActionList<> onNewMessageRecieved;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    using Room = VQ::Models::Room;

    bool MayWrite() const;
    void BeginMessagesUpdating();
    void StopMessagesUpdating();
    void LoadAllMessages();
    std::function<void(const engine::Value&, ChatRoom)> Receiver();
    void DropPendingResponses();
    void OnEndEdit(std::string text);
    void OnInputFieldValueChanged(std::string text);
    void PlatoonsDataChanged();
    void OnFriendsChanged();
    void OnClosed();
    void OnClanChanged(EventId, EventInfo*);
    void MessageArrived();
    void MessageFailed(const Http::IResponse& response, const VQ::Models::PlayerPtr& receiver);
    void EndSending();
    void ShowBannedForMessage(std::int64_t banEnd);
    bool AddWhenNew(ChatPage& page, const VQ::Models::Message& message);

    engine::Routine MergeResponses();
    engine::Routine Merge(engine::Value data, ChatRoom receivedForRoom);
    VQ::Models::Chat ReadChat(const engine::Value& data, ChatRoom room);
    engine::Routine MergeCountry(ChatPage& page, const Room& room);
    engine::Routine MergeClan(ChatPage& page, const Room& room);
    engine::Routine MergeFriends(ChatPage& page, const Room& room);
    engine::Routine MergeFriend(ChatPage& page, const Room& room);
    engine::Routine MergeRequests(const Room& room);
    void UpdateIndicators(ChatRoom room);
    std::vector<PlatoonPtr> OpenPlatoonsByAge() const;

    float refreshRate = 5;  // seconds between polls
    std::shared_ptr<engine::Template> platoonCreatedTemplate, platoonCreatedFriendsPageTemplate;
    engine::Handle<FriendsTab> friendsTab;
    engine::Handle<engine::InputField> inputField;
    engine::Handle<engine::Button> btnSend;
    engine::Handle<engine::Toggle> friendToggle;
    std::vector<engine::Handle<ChatPage>> chatPages;
    std::string nickNameDelimiter = ", ";

    std::deque<std::pair<engine::Value, ChatRoom>> responses;  // waiting to be merged
    engine::RoutineHandle merging;
    int clanRequests = 0, friendsRequests = 0;
    int clanId = 0;        // whose room the clan page shows
    int pagesVersion = 0;  // changes when a page starts over; responses asked for before that are dropped
    bool hasPolled = false, chatAgentInited = false;
    std::string sentText;       // until the server is known to have it or to refuse it
    double sentTime = 0;        // by the server's clock
    bool isSending = false;     // the response is still awaited
    std::int64_t knownBan = 0;  // the end of the ban that the player has been told of

    HelpCallChatAgent* helpCallChatAgent = nullptr;
    ISplashScreen* splashScreen = nullptr;
    IMessageBox* messageBox = nullptr;
    Http::IManager* http = nullptr;
    IProfile* profile = nullptr;
    PlatoonsController* platoonsController = nullptr;
    ChatManager* chatManager = nullptr;
    MyNewPlatoonsHandler* myNewPlatoonsHandler = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
