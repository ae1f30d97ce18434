/*
 * Turns help calls into clickable chat lines and removes them when the calls end. Each call is
 * tracked as one item that knows its rooms and its shown rows. A new call goes into the country
 * page at once, if that page exists; other pages get theirs when TryAddHelpCallChatMessageForRoom
 * is called for them. A click either opens a chat with the caller or selects his mode and map and
 * hands over to the controller's MessageClick.
 */
#include "game/social/helpcalls/HelpCallChatAgent.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "game/model/catalogue/VehicleInfo.h"
#include "game/social/chat/ChatController.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/chat/items/ChatItemMessage.h"
#include "game/social/chat/pages/ChatPage.h"
#include "game/social/helpcalls/IHelpCallController.h"
#include "game/social/helpcalls/IHelpCallOptionsModel.h"
#include "game/ui/localization/Localizer.h"

using VQ::Models::ChatRoom;

namespace {

constexpr engine::Color kRed{1, 0, 0, 1};

std::string TextOf(const HelpCall& call) {
    // A vehicle id that the catalogue lacks leaves the first pair of brackets empty instead of
    // failing.
    const auto* vehicle = GameData::vehicleInfos.Find(call.VehicleId);
    return engine::Format("[{0}] - [{1}] {2}", vehicle ? (*vehicle)->vehicleName : "",
                          Localizer::GetText(engine::NameOf(static_cast<MapId>(call.MapId))),
                          Localizer::GetText(HelpCallChatAgent::HELPCALL_CHATMESSAGE_KEY));
}

}  // namespace

void HelpCallChatAgentItem::MarkRoomAsUpdated(ChatRoom room) {
    // The flag of the two friends' rooms stays false, so each later pass over such a page adds the
    // line again.
    if (room != ChatRoom::Friends && room != ChatRoom::Friend) chatRoomMessageUpdate[room] = true;
}

HelpCallChatAgent::HelpCallChatAgent(IHelpCallController& helpCallController, ChatManager& chatManager,
                                     IHelpCallOptionsModel& helpCallOptionsModel, GameData& gameData)
    : helpCallController(helpCallController),
      chatManager(chatManager),
      helpCallOptionsModel(helpCallOptionsModel),
      gameData(gameData) {}

void HelpCallChatAgent::Init(ChatController& controller) {
    if (!helpCallOptionsModel.IsEnabled()) return;
    chatController = &controller;
    // Calls that came before the chat existed are only tracked here, without a message or the
    // button's indicator.
    for (const HelpCallPtr& call : helpCallController.GetHelpCallsBySender({SenderArea::All}))
        Track(call);
    helpCallController.OnNewHelpCall.Add(this, &HelpCallChatAgent::OnNewHelpCall);
}

void HelpCallChatAgent::Dispose() {
    helpCallController.OnNewHelpCall.Remove(this, &HelpCallChatAgent::OnNewHelpCall);
    // The list is emptied before the handlers are removed, and the exchanged copy keeps the calls
    // alive for the loop.
    for (const HelpCallChatAgentItem& item : std::exchange(helpCallsForChat, {}))
        item.HelpCall->OnExpired.Remove(this, &HelpCallChatAgent::OnExpired);
}

/// The call's item, new or known, with the rooms of all channels through which the call has come.
HelpCallChatAgentItem& HelpCallChatAgent::Track(const HelpCallPtr& call) {
    // Calls are matched by room and caller, not by pointer, so a repeated call finds its old item
    // with its rows and flags.
    auto item =
        std::ranges::find_if(helpCallsForChat, [&](const auto& known) { return *known.HelpCall == *call; });
    if (item == helpCallsForChat.end()) {
        // Emplacing may move the whole vector, so the iterator is taken anew from the result. For
        // the same reason the returned reference holds only until the list changes again.
        item = helpCallsForChat.emplace(item, call,
                                        static_cast<std::int64_t>(GameData::CorrectedCurrentTimeStamp()));
        call->OnExpired.Add(this, &HelpCallChatAgent::OnExpired);
    }
    // AddRoom leaves an existing entry as it is. A call first seen through the country channel and
    // then through friends gains two rooms, but its country line is not written twice.
    if (call->ContainsSenderArea(SenderArea::Country)) item->AddRoom(ChatRoom::Country);
    if (call->ContainsSenderArea(SenderArea::Friends)) {
        item->AddRoom(ChatRoom::Friend);
        item->AddRoom(ChatRoom::Friends);
    }
    return *item;
}

void HelpCallChatAgent::OnNewHelpCall(const HelpCallPtr& call) {
    Track(call);
    chatManager.UpdateChatButtonIndicator("!");
    if (ChatPage* country = chatController ? chatController->TryGetChatPage(ChatRoom::Country) : nullptr)
        TryAddHelpCallChatMessageForRoom(*country, [&](const auto& item) { return *item.HelpCall == *call; });
}

void HelpCallChatAgent::OnExpired(HelpCall& call) {
    std::erase_if(helpCallsForChat, [&](const HelpCallChatAgentItem& item) {
        if (*item.HelpCall != call) return false;
        for (const auto& row : item.rows) {
            // A row's handle is empty when its page has already destroyed the row.
            if (row) row->GetObject().Destroy();
        }
        return true;
    });
}

bool HelpCallChatAgent::TryAddHelpCallChatMessageForRoom(ChatPage& page, const Predicate& predicate) {
    bool hasAdded = false;
    for (HelpCallChatAgentItem& item : helpCallsForChat) {
        if (!item.ContainsRoom(page.room) || item.IsRoomUpdated(page.room) || !predicate(item)) continue;
        AddChatMessage(page, item);
        item.MarkRoomAsUpdated(page.room);
        hasAdded = true;
    }
    return hasAdded;
}

void HelpCallChatAgent::AddChatMessage(ChatPage& page, HelpCallChatAgentItem& item) {
    // The click handler holds the call itself, not the item, because items move or vanish with the
    // vector. The agent is held by a handle that is tested at the click.
    const HelpCallPtr call = item.HelpCall;
    const auto onClick = [self = engine::Handle(this), call, room = page.room] {
        if (!self || !self->chatController) return;
        room == ChatRoom::Friends ? self->chatController->OpenChatWithFriend(call->Player)
                                  : self->Follow(*call);
    };
    ChatItemMessageButton* row = page.AddChatMessage(VQ::Models::Message::Create(call->Player, TextOf(*call)),
                                                     onClick, [call] { return TextOf(*call); });
    if (!row) return;
    row->SetMessageLabelColor(kRed);
    // Pages that are emptied and refilled leave dead handles behind; dropping them here keeps the
    // list from growing with each refill.
    std::erase_if(item.rows, [](const auto& shown) { return !shown; });
    item.rows.emplace_back(row);
}

void HelpCallChatAgent::Follow(const HelpCall& call) {
    // The line can still be clicked in the moment between the expiry and its removal.
    if (!call.IsLive()) return;
    gameData.SetMode(static_cast<GameData::GameMode>(call.GameMode));
    // Mode and map are stored before the callback runs, so that what it opens can read them: the
    // map selector with this map id selects itself when it is initialized.
    helpCallOptionsModel.SetSelectedHelpCallMapId(call.MapId);
    if (helpCallController.MessageClick) helpCallController.MessageClick();
}
