#pragma once

#include <functional>
#include <map>

#include "game/social/helpcalls/HelpCall.h"
#include "game/social/records/Chat.h"

class ChatController;
class ChatItemMessageButton;
class ChatManager;
class ChatPage;
class GameData;
class IHelpCallController;
class IHelpCallOptionsModel;

/// A help call as the chat knows it: in which rooms it belongs, and where it is shown already.
class HelpCallChatAgentItem {
public:
    using ChatRoom = VQ::Models::ChatRoom;

    HelpCallChatAgentItem(HelpCallPtr helpCall, std::int64_t creationTime)
        : HelpCall(std::move(helpCall)), CreationTime(creationTime) {}

    /// 1 when the other item is older, else -1: the oldest sorts first.
    int CompareTo(const HelpCallChatAgentItem& other) const {
        return other.CreationTime < CreationTime ? 1 : -1;
    }

    void AddRoom(ChatRoom room) { chatRoomMessageUpdate.emplace(room, false); }
    bool ContainsRoom(ChatRoom room) const { return chatRoomMessageUpdate.contains(room); }
    /// Does nothing for the friends' pages, which are emptied again and again.
    void MarkRoomAsUpdated(ChatRoom room);
    bool IsRoomUpdated(ChatRoom room) const { return ContainsRoom(room) && chatRoomMessageUpdate.at(room); }

    HelpCallPtr HelpCall;
    std::int64_t CreationTime;
    std::vector<engine::Handle<ChatItemMessageButton>> rows;  // they go when the call ends

private:
    std::map<ChatRoom, bool> chatRoomMessageUpdate;
};

/// Shows the live help calls in the chat as clickable red lines. Inert before Init and while help calls are off.
class HelpCallChatAgent : public engine::Object {
public:
    using Predicate = std::function<bool(const HelpCallChatAgentItem&)>;
    static constexpr const char* HELPCALL_CHATMESSAGE_KEY = "lblMessageHelpCall";

    HelpCallChatAgent(IHelpCallController& helpCallController, ChatManager& chatManager,
                      IHelpCallOptionsModel& helpCallOptionsModel, GameData& gameData);

    void Init(ChatController& chatController);
    /// Adds the calls that belong in the page's room, are not shown there yet and pass the predicate. False when there is none.
    bool TryAddHelpCallChatMessageForRoom(ChatPage& page, const Predicate& predicate);
    void Dispose();

private:
    HelpCallChatAgentItem& Track(const HelpCallPtr& call);
    void OnNewHelpCall(const HelpCallPtr& call);
    void OnExpired(HelpCall& call);
    void AddChatMessage(ChatPage& page, HelpCallChatAgentItem& item);
    void Follow(const HelpCall& call);

    IHelpCallController& helpCallController;
    ChatManager& chatManager;
    IHelpCallOptionsModel& helpCallOptionsModel;
    GameData& gameData;
    engine::Handle<ChatController> chatController;
    std::vector<HelpCallChatAgentItem> helpCallsForChat;
};
