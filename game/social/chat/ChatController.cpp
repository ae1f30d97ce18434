/*
 * Runs the chat window: it polls through the chat manager, sends what the player writes, and
 * merges the responses into the pages. Receiver filters the responses, ChatDataReceived queues
 * them, and a single MergeResponses routine works through the queue, since one merge may last
 * several frames. When a page starts over, pagesVersion is raised, which makes late responses for
 * rooms other than the country's invalid. Merging also counts the requests that UpdateIndicators
 * passes on for the badge. The answer to a sent message takes the same path as a poll.
 */
#include "game/social/chat/ChatController.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Text.h"
#include "engine/interface/InputField.h"
#include "engine/scene/SceneObject.h"
#include "game/app/Clock.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/server/IManager.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/chat/pages/ClanChatPage.h"
#include "game/social/chat/pages/FriendChatPage.h"
#include "game/social/chat/pages/FriendsChatPage.h"
#include "game/social/chat/pages/Tabs.h"
#include "game/social/friends/FriendsManager.h"
#include "game/social/helpcalls/HelpCallChatAgent.h"
#include "game/social/platoons/MyNewPlatoonsHandler.h"
#include "game/social/platoons/PlatoonsController.h"
#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/GenericWindowController.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/ui/windows/ISplashScreen.h"

using engine::Routine;
using engine::Value;
using namespace VQ::Models;

namespace {

/// Spreads a long response over several frames.
Routine Pace(const ChatPage& page) {
    // Callers await this after each row. Ten new rows are thus created as 4, 4 and 2 over three
    // frames.
    constexpr int kRowsPerFrame = 4;
    if (page.RowsCreatedInThisFrame() >= kRowsPerFrame) co_await engine::NextFrame();
}

// Equal times count as not before. MergeCountry then puts the call after the message, and
// MergeFriends lets it replace the message.
bool StartsBefore(const HelpCallChatAgentItem& item, const Message& message) {
    return item.HelpCall->StartTime() < static_cast<double>(message.CreateTime);
}

}  // namespace

ENGINE_MEMBERS(ChatController, engine::Component) {
    members.Field("refreshRate", &ChatController::refreshRate);
    members.Required("platoonCreatedTemplate", &ChatController::platoonCreatedTemplate);
    members.Required("platoonCreatedFriendsPageTemplate", &ChatController::platoonCreatedFriendsPageTemplate);
    members.Required("friendsTab", &ChatController::friendsTab);
    members.Required("inputField", &ChatController::inputField);
    members.Required("btnSend", &ChatController::btnSend);
    members.Required("friendToggle", &ChatController::friendToggle);
    members.Field("chatPages", &ChatController::chatPages);
    members.Field("nickNameDelimiter", &ChatController::nickNameDelimiter);
    members.Event("onNewMessageRecieved", &ChatController::onNewMessageRecieved);
    members.Operation("SendChatMessage", &ChatController::SendChatMessage);
    members.Operation("OnFriendsTabSwitched", &ChatController::OnFriendsTabSwitched);
    members.Operation("OnFriendTabSwitched", &ChatController::OnFriendTabSwitched);
    members.Operation("ChangeRoom", &ChatController::ChangeRoom);
    members.Service(&ChatController::helpCallChatAgent);
    members.Service(&ChatController::splashScreen);
    members.Service(&ChatController::messageBox);
    members.Service(&ChatController::http);
    members.Service(&ChatController::profile);
    members.Service(&ChatController::platoonsController);
    members.Service(&ChatController::chatManager);
    members.Service(&ChatController::myNewPlatoonsHandler);
}

void ChatController::OnCreate() {
    Instance = this;
    for (const auto& page : chatPages)
        page->Init();
    // 0 stands for no clan. OnClanChanged compares with this to tell a change of clan from a
    // change within it.
    clanId = profile->Clan() ? profile->Clan()->Id : 0;
    inputField->onValueChanged.Add(this, &ChatController::OnInputFieldValueChanged);
    inputField->onEndEdit.Add(this, &ChatController::OnEndEdit);
    platoonsController->platoonsDataChanged.Add(this, &ChatController::PlatoonsDataChanged);
    GetObject().Get<GenericWindowController>()->OnClosedAndRemovedFromHistory.Add(this,
                                                                                  &ChatController::OnClosed);
    FriendsManager::FriendsChanged.Add(this, &ChatController::OnFriendsChanged);
    subscriptions.Add(EventId::ClanChanged, {this, &ChatController::OnClanChanged});
}

/// A beginner reads in the empty field that he can't write yet, not after he has written.
void ChatController::OnEnable() {
    auto* hint = inputField->GetObject().GetInChildren<LabelLocalizationAgent>(true);
    hint->SetKey(MayWrite() ? "lblChatHint" : "ChatFromLevel");
    hint->SetParameter(engine::Format("{0}", GameData::chatMinAccessLevel));
    // Also replaces the slow polling that OnDisable may have left running.
    BeginMessagesUpdating();
}

bool ChatController::MayWrite() const {
    return profile->Level() >= GameData::chatMinAccessLevel;
}

/// With a keyboard the player can type whenever nothing covers the input field. On a phone the focus would bring up the
/// on-screen keyboard, so it takes a tap.
void ChatController::OnFrame() {
    if (GameData::IsMobilePlatform()) return;
    engine::Pointer::Reaches(inputField->GetObject()) ? inputField->Activate() : inputField->Deactivate();
}

/// A focused field takes the Escape key from the window. Return sends, and the next message may follow in the same frame.
void ChatController::OnEndEdit(std::string) {
    if (GameData::IsMobilePlatform()) return;
    if (inputField->Keyboard() == engine::KeyboardState::Cancelled)
        GetObject().Get<WindowController>()->UI_Close();
    else if (inputField->Keyboard() == engine::KeyboardState::Done)
        OnFrame();
}

/// While it is hidden it polls only for the sake of its button, which may count requests that are withdrawn.
void ChatController::OnDisable() {
    constexpr float kHiddenRefreshSeconds = 30;
    // Both rates call the same method, so the fast one is cancelled before the slow one starts.
    StopMessagesUpdating();
    // The first call waits for 30 seconds as well, so closing the window briefly causes no extra
    // request.
    CallEvery({this, &ChatController::LoadAllMessages}, kHiddenRefreshSeconds, kHiddenRefreshSeconds);
    if (hasPolled) splashScreen->ShowWaitingIndicator(false);  // no response may come to do it
}

void ChatController::OnDestroy() {
    // The routine runs on the chat manager, so unless it is stopped here it would go on using this
    // window after its end.
    merging.Stop();
    // The agent is initialised with the first response, so without one there is nothing to dispose
    // of.
    if (chatAgentInited) helpCallChatAgent->Dispose();
}

// --- Pages

ChatPage* ChatController::CurrentChatPage() const {
    // Callers must expect null, since it may be that no page is active.
    const auto shown = std::ranges::find_if(
        chatPages, [](const auto& page) { return page && page->GetObject().IsActive(); });
    return shown == chatPages.end() ? nullptr : shown->Get();
}

ChatPage* ChatController::TryGetChatPage(ChatRoom chatRoom) const {
    const auto found =
        std::ranges::find_if(chatPages, [=](const auto& page) { return page && page->room == chatRoom; });
    return found == chatPages.end() ? nullptr : found->Get();
}

std::shared_ptr<Room> ChatController::GetChatRoomModel(ChatRoom room) const {
    const ChatPage* page = TryGetChatPage(room);
    return page ? page->roomModel : nullptr;
}

void ChatController::OpenChatWithFriend(PlayerPtr other) {
    // The toggle comes first, because the page below is looked up as the one that is shown.
    friendToggle->SetOn(true);
    ChangeRoom(ChatRoom::Friend);
    auto* page = dynamic_cast<FriendChatPage*>(CurrentChatPage());
    if (!page) return;
    // Reads the name before the next line moves the pointer away.
    friendsTab->ChangeLabelToFriendName(other->NickName);
    page->Init(std::move(other));
    // The page belongs to another friend now. Responses asked for earlier are dropped, and a new
    // poll starts at once.
    DropPendingResponses();
    BeginMessagesUpdating();
}

void ChatController::OnFriendsTabSwitched(bool isOn) {
    // Starts the polling over, so the page that was switched to doesn't wait out the interval.
    if (isOn) BeginMessagesUpdating();
}

void ChatController::OnFriendTabSwitched(bool isOn) {
    if (!isOn) friendsTab->ChangeLabelToFriendName(Localizer::GetText("lblStatsFriends"));
}

void ChatController::ChangeRoom(ChatRoom tabRoom) {
    if (tabRoom != ChatRoom::Clan && CurrentChatPage()) splashScreen->ShowWaitingIndicator(true);
}

void ChatController::OnClanChanged(EventId, EventInfo*) {
    const int current = profile->Clan() ? profile->Clan()->Id : 0;
    // Compares and stores in one step: from 7 to 7 it returns, from 7 to 9 or to 0 it goes on.
    if (current == std::exchange(clanId, current)) return;  // only its score or size has changed
    clanRequests = 0;
    UpdateIndicators(ChatRoom::Clan);
    // Stops a merge that may be halfway through and discards earlier requests' responses. Either
    // could put the former clan's messages back on the page.
    DropPendingResponses();
    if (auto* page = dynamic_cast<ClanChatPage*>(TryGetChatPage(ChatRoom::Clan))) page->Reset();
    // A hidden window needs no restart here, as OnEnable polls at once.
    if (IsRunning()) BeginMessagesUpdating();
}

/// Next time the chat opens at what is new. A window that only covers it doesn't close it.
void ChatController::OnClosed() {
    if (const ChatPage* page = CurrentChatPage()) page->ScrollToNewest();
}

/// The friends page has a line for each.
void ChatController::OnFriendsChanged() {
    if (IsRunning()) BeginMessagesUpdating();
}

void ChatController::PlatoonsDataChanged() {
    ChatPage* country = TryGetChatPage(ChatRoom::Country);
    if (!country) return;
    for (const PlatoonPtr& platoon : OpenPlatoonsByAge())
        country->AddPlatoonCreatedMessage(platoon, *platoonCreatedTemplate);
}

std::vector<PlatoonPtr> ChatController::OpenPlatoonsByAge() const {
    std::vector<PlatoonPtr> platoons = platoonsController->Platoons();
    // Stable, so platoons of the same time keep the controller's order. MergeCountry relies on the
    // ascending order to walk platoons and messages side by side.
    std::ranges::stable_sort(platoons, {}, [](const PlatoonPtr& platoon) { return platoon->CreateTime; });
    return platoons;
}

// --- Polling and sending

void ChatController::BeginMessagesUpdating() {
    // Cancelling first keeps a second timer from running beside the old one. With the delay of 0
    // the next poll comes at once, so callers use this to refresh as well.
    StopMessagesUpdating();
    CallEvery({this, &ChatController::LoadAllMessages}, 0, refreshRate);
}

void ChatController::StopMessagesUpdating() {
    CancelCall({this, &ChatController::LoadAllMessages});
}

void ChatController::LoadAllMessages() {
    // With no cached requests the hidden window has no count to correct, so the slow timer's call
    // ends here.
    if (!IsRunning() && chatManager->CachedRequestsNumber() == 0) return;
    // Tells OnDisable that a waiting indicator may need hiding.
    hasPolled = true;
    chatManager->LoadMessages(*this, Receiver());
}

/// When a page starts over. A late response would fill it with another conversation, and hide its own messages.
void ChatController::DropPendingResponses() {
    // Receivers made earlier hold the old number and fail the comparison in Receiver. The response
    // being merged is given up too, and the queue is emptied whichever rooms it holds.
    ++pagesVersion;
    merging.Stop();
    responses.clear();
}

// Binds a response to the version at the time of the request. If a request leaves at version 3 and
// the player then opens another friend, the version is 4 when the answer comes, and it is dropped.
// The country's page isn't started over in this way, so its room passes at any version. The handle
// covers a window that is gone by then.
ChatManager::RoomCallback ChatController::Receiver() {
    return [self = engine::Handle(this), version = pagesVersion](const Value& data, ChatRoom room) {
        if (self && (room == ChatRoom::Country || version == self->pagesVersion))
            self->ChatDataReceived(data, room);
    };
}

void ChatController::SendChatMessage() {
    const std::string text = inputField->GetText();
    const ChatPage* page = CurrentChatPage();
    // Ends silently, while the checks below tell the player the reason. None of them touches the
    // input, so the text stays there for another try.
    if (engine::Trim(text).empty() || std::ssize(text) > inputField->CharacterLimit() || !page) return;
    if (page->room == ChatRoom::Clan && !profile->Clan())
        return messageBox->Show(IMessageBox::Type::Info, Localizer::GetText("lblChatJoinClan"));
    if (page->room == ChatRoom::Friends)
        return messageBox->Show(IMessageBox::Type::Info, Localizer::GetText("ChatChooseFriend"));
    if (!MayWrite())
        return messageBox->Show(IMessageBox::Type::Info,
                                Localizer::GetText("ChatFromLevel", GameData::chatMinAccessLevel));
    // Set after the checks, so that a refused text doesn't block the next one. Return can send
    // without the button, so disabling the button alone would not prevent a second request.
    // EndSending clears the flag after success and failure alike.
    if (std::exchange(isSending, true)) return;
    btnSend->SetInteractable(false);
    page->ScrollToNewest();  // where it will appear

    // Text and time are kept to recognise the message later: AddWhenNew compares them with what
    // the server returns, and MessageArrived takes the text out of the input.
    sentText = text;
    sentTime = GameData::CorrectedCurrentTimeStamp();
    knownBan = 0;  // if it keeps him from writing, he is told again
    const auto onResponse = [self = engine::Handle(this), receive = Receiver()](const Value& data,
                                                                                ChatRoom room) {
        // During a ban the text stays in the input. EndSending comes after the removal, because it
        // sets the button by the text that is left. Both happen before the receiver is asked,
        // which may drop the response if the page has started over meanwhile.
        if (self && data["ban"].ToLong() <= 0) self->MessageArrived();
        if (self) self->EndSending();
        receive(data, room);
    };
    // The receiver stays null on pages other than a friend's. The failure callback holds a copy,
    // because its message may name him.
    const auto* conversation = dynamic_cast<const FriendChatPage*>(page);
    const PlayerPtr receiver = conversation ? conversation->Friend() : nullptr;
    chatManager->SendChatMessage(page->room, text, onResponse, page->LastId(), receiver.get(),
                                 [self = engine::Handle(this), receiver](Http::IResponse& response) {
                                     if (self) self->MessageFailed(response, receiver);
                                 });
}

/// Takes it out of the input, where the player may have gone on writing.
void ChatController::MessageArrived() {
    // Emptied at once, since the response and the merged message may both confirm the sending, and
    // the second must not remove anything more. If "hi" was sent and the field now holds "hi
    // there", " there" remains. When the player has changed the beginning, the field is left
    // alone.
    const std::string sent = std::exchange(sentText, "");
    const std::string text = inputField->GetText();
    if (!sent.empty() && text.starts_with(sent)) inputField->SetText(text.substr(sent.size()));
}

void ChatController::MessageFailed(const Http::IResponse& response, const PlayerPtr& receiver) {
    EndSending();
    std::string reason = Localizer::GetText("ChatNotSent");
    // A refused message won't appear, so its text is forgotten. After another failure it may have
    // arrived all the same; sentText then stays, and AddWhenNew can still clear the input when a
    // poll brings the message.
    if (response.IsRefused()) {
        sentText.clear();
        reason = receiver && response.ServerError() == Http::Error::InternalInvalidParameters
                     ? Localizer::GetText("ChatNoFriend", receiver->NickName)
                     : http->LocalizeServerErrCode(response.ServerError());
    }
    messageBox->Show(IMessageBox::Type::Info, reason);
}

void ChatController::EndSending() {
    isSending = false;
    // The text may have changed during the request, so the button follows what is in the field
    // now.
    btnSend->SetInteractable(!inputField->GetText().empty());
}

void ChatController::InsertNickName(const std::string& nickName) {
    inputField->SetText(inputField->GetText() + nickName + nickNameDelimiter);
}

void ChatController::OnInputFieldValueChanged(std::string text) {
    // Typing during a request must not enable the button again; EndSending does that when the
    // request is over.
    btnSend->SetInteractable(!text.empty() && !isSending);
}

/// A ban covers the country's room, and every poll repeats it. The player is told there, once and whenever he tries to write.
void ChatController::ShowBannedForMessage(std::int64_t banEnd) {
    // An end of 1000 at the time 939.6 gives 1000 - 940 = 60 seconds.
    const std::int64_t seconds = banEnd - std::llrint(GameData::CorrectedCurrentTimeStamp());
    const ChatPage* page = CurrentChatPage();
    // The exchange stands last, so a ban counts as known only if the message is really shown.
    // While another page is open it stays unknown, and a later poll can tell it on the country's
    // page.
    if (seconds <= 0 || !page || page->room != ChatRoom::Country || std::exchange(knownBan, banEnd) == banEnd)
        return;
    messageBox->Show(IMessageBox::Type::Info,
                     Localizer::GetText("ChatBannedFor", Clock::GetTimerString(seconds, false)));
}

// --- Merging a response

void ChatController::ChatDataReceived(const Value& data, ChatRoom receivedForRoom) {
    if (!std::exchange(chatAgentInited, true)) helpCallChatAgent->Init(*this);
    // Queued even while a merge is running, since two merges at once would mix their rows. The
    // running routine finds the new entry when it returns to its loop.
    responses.emplace_back(data, receivedForRoom);
    // On the manager, since this window may be closed meanwhile.
    if (!merging.IsRunning()) merging = chatManager->StartRoutine(MergeResponses());
}

Routine ChatController::MergeResponses() {
    while (!responses.empty()) {
        // Copied and removed before the wait, because the queue may grow while Merge is suspended.
        const auto [data, room] = responses.front();
        responses.pop_front();
        co_await Merge(data, room);
    }
}

Routine ChatController::Merge(Value data, ChatRoom receivedForRoom) {
    const Chat chat = ReadChat(data, receivedForRoom);
    // The same data holds the open conversation, and tells which conversations have unseen messages.
    if (receivedForRoom == ChatRoom::Friends) co_await Merge(data, ChatRoom::Friend);
    if (receivedForRoom == ChatRoom::Friends) FriendsManager::CompareWithChat(data);
    if (chat.Ban >= 1) ShowBannedForMessage(chat.Ban);

    for (const auto& [kind, room] : chat.Rooms) {
        room->type = kind;
        if (ChatPage* page = TryGetChatPage(kind)) {
            // Set before the merge, which may take several frames, so that GetChatRoomModel
            // already gives the new data.
            page->roomModel = room;
            if (kind == ChatRoom::Country) co_await MergeCountry(*page, *room);
            if (kind == ChatRoom::Clan) co_await MergeClan(*page, *room);
            if (kind == ChatRoom::Friends) co_await MergeFriends(*page, *room);
            if (kind == ChatRoom::Friend) co_await MergeFriend(*page, *room);
        }
        // Runs for a room without a page too, since the badge counts its requests all the same.
        co_await MergeRequests(*room);
    }
    // The nested merge of the open conversation skips this. The outer one for Friends follows it
    // and updates the badge with the new counts.
    if (receivedForRoom != ChatRoom::Friend) UpdateIndicators(receivedForRoom);
}

void ChatController::UpdateIndicators(ChatRoom room) {
    chatManager->UpdateIndicators(room, friendsRequests, clanRequests,
                                  myNewPlatoonsHandler->IsNewPlatoon() ? "!" : "");
}

// The room that was asked for decides how the data is read. The three cases wrap a model of their
// own in a chat with one room and no ban; other responses are read by Chat itself, so a ban can
// come up only there.
Chat ChatController::ReadChat(const Value& data, ChatRoom room) {
    switch (room) {
        case ChatRoom::Friend:
            return {room,
                    std::make_shared<FriendRoom>(data, !dynamic_cast<FriendChatPage*>(CurrentChatPage()),
                                                 *profile),
                    0};
        case ChatRoom::Friends:
            return {room, std::make_shared<FriendsRoom>(data, *profile), 0};
        case ChatRoom::Clan:
            return {room, std::make_shared<ClansRoom>(data), 0};
        default:
            return Chat(data);
    }
}

/// Adds it unless the page shows it already.
bool ChatController::AddWhenNew(ChatPage& page, const Message& message) {
    // Polls may repeat messages, so the page's last id decides: with 40 shown, 40 is skipped and
    // 41 is added. This needs messages in ascending order of their ids, as a lower one that
    // follows a higher one would be skipped.
    if (message.Id <= page.LastId()) return false;
    page.AddChatMessage(message);
    constexpr double kClockDrift = 5;
    // Recognises the player's own message by sender, trimmed text and time. If it was sent at
    // 1000, creation times after 995 are accepted, because the clocks may differ. An older message
    // with the same words isn't mistaken for it.
    const bool isSent = message.Sender->Id == profile->ID() && message.Content == engine::Trim(sentText) &&
                        static_cast<double>(message.CreateTime) > sentTime - kClockDrift;
    if (isSent) MessageArrived();  // also when the response was lost
    return true;
}

/// Each help call and platoon goes before the first message that is newer.
Routine ChatController::MergeCountry(ChatPage& page, const Room& room) {
    const std::vector<PlatoonPtr> platoons = OpenPlatoonsByAge();
    // Moves forward only, so each platoon is offered to the page once in a merge. Messages of 10
    // and 20 with platoons of 5, 15 and 25 give the order 5, 10, 15, 20, 25, where the last one is
    // added after the loop.
    auto nextPlatoon = platoons.begin();
    bool hasAdded = false;
    for (const Message& message : room.Messages) {
        helpCallChatAgent->TryAddHelpCallChatMessageForRoom(
            page, [&](const auto& item) { return StartsBefore(item, message); });
        for (; nextPlatoon != platoons.end() && (*nextPlatoon)->CreateTime < message.CreateTime;
             ++nextPlatoon)
            page.AddPlatoonCreatedMessage(*nextPlatoon, *platoonCreatedTemplate);
        // The call stands first, because || would skip it once hasAdded is true, and the later
        // messages would be lost.
        hasAdded = AddWhenNew(page, message) || hasAdded;
        co_await Pace(page);
    }
    // What is newer than the last message is added here only along with a new message, or when the
    // room has no messages at all.
    if (!hasAdded && !room.Messages.empty()) co_return;
    helpCallChatAgent->TryAddHelpCallChatMessageForRoom(page, [](const auto&) { return true; });
    for (; nextPlatoon != platoons.end(); ++nextPlatoon)
        page.AddPlatoonCreatedMessage(*nextPlatoon, *platoonCreatedTemplate);
}

Routine ChatController::MergeClan(ChatPage& page, const Room& room) {
    // Has to be checked before the loop, since adding the messages raises LastId and nothing would
    // count as new afterwards. While LastId is below 1 the page hasn't been filled, and its first
    // messages raise no event.
    if (&page == CurrentChatPage() && page.LastId() >= 1 &&
        FriendMessageManager::IsAnyMessageFromFriend(room, *profile, page.LastId()))
        onNewMessageRecieved();
    for (const Message& message : room.Messages) {
        AddWhenNew(page, message);
        co_await Pace(page);
    }
}

/// For each friend whichever is newest: his platoon, his help call or the last message.
Routine ChatController::MergeFriends(ChatPage& page, const Room& room) {
    const auto now = static_cast<std::int64_t>(GameData::CorrectedCurrentTimeStamp());
    const std::vector<PlatoonPtr> platoons = platoonsController->MyPlatoons();
    // The page is rebuilt with each response. A friend's line can change from a message to a
    // platoon or a call, so LastId could not tell what is new.
    page.Clear();
    for (const Message& line : room.Messages) {
        const int friendId = line.Sender->Id;
        // The platoon must not have expired and must be newer than the line. At the time 200, a
        // line of 100 gives way to a platoon created at 150 that expires at 200, but not to one
        // created at 100.
        const auto platoon = std::ranges::find_if(platoons, [&](const PlatoonPtr& candidate) {
            return candidate->Player->Id == friendId && candidate->ExpirationTime >= now &&
                   candidate->CreateTime > line.CreateTime;
        });
        // The sender of the last message may be the player himself. The line then takes a newer
        // call whoever made it.
        const auto isNewerCall = [&](const HelpCallChatAgentItem& item) {
            return (item.HelpCall->PlayerId() == friendId || friendId == profile->ID()) &&
                   !StartsBefore(item, line);
        };
        // The branches exclude each other, so a line becomes one row. The helper in the second one
        // adds the call itself and returns whether it did, so it must not run when a platoon has
        // taken the line.
        if (platoon != platoons.end())
            page.AddPlatoonCreatedMessage(*platoon, *platoonCreatedFriendsPageTemplate);
        else if (!helpCallChatAgent->TryAddHelpCallChatMessageForRoom(page, isNewerCall))
            page.AddChatMessage(line);
        co_await Pace(page);
    }
}

Routine ChatController::MergeFriend(ChatPage& page, const Room& room) {
    const auto* conversation = dynamic_cast<const FriendChatPage*>(&page);
    const auto* friendRoom = dynamic_cast<const FriendRoom*>(&room);
    // While the page is hidden, or the friendship has ended, the response begins with some other friend.
    if (&page != CurrentChatPage() || !conversation || !conversation->Friend() || !friendRoom) co_return;
    if (friendRoom->friendId != conversation->Friend()->Id || room.Messages.empty()) co_return;

    ChatManager::friendMessageManager.UpdateListIdFriend(room);
    // Points into the room, which the chat in Merge keeps alive while this routine waits.
    const Message* lastAdded = nullptr;
    for (const Message& message : room.Messages) {
        if (AddWhenNew(page, message)) lastAdded = &message;
        co_await Pace(page);
    }
    // If no message was new, lastAdded is null and no call is added. Otherwise the call must come
    // from this friend and be no older than the last message added.
    helpCallChatAgent->TryAddHelpCallChatMessageForRoom(page, [&](const HelpCallChatAgentItem& item) {
        return lastAdded && item.HelpCall->PlayerId() == friendRoom->friendId &&
               !StartsBefore(item, *lastAdded);
    });
}

Routine ChatController::MergeRequests(const Room& room) {
    if (const auto* clan = dynamic_cast<const ClansRoom*>(&room)) {
        // Counted before the page is looked up, so the badge is right without one.
        clanRequests = static_cast<int>(clan->ClanJoinRequests.size());
        auto* page = dynamic_cast<ClanChatPage*>(TryGetChatPage(ChatRoom::Clan));
        if (!page) co_return;
        page->KeepRequests(clan->ClanJoinRequests);
        for (const RequestToJoinClan& request : clan->ClanJoinRequests) {
            page->AddRequestToJoinClan(request);
            co_await Pace(*page);
        }
    } else if (const auto* friends = dynamic_cast<const FriendsRoom*>(&room)) {
        friendsRequests = static_cast<int>(friends->AddAsFriendRequests.size());
        // Comes before Merge updates the indicators, which ask this handler whether there is a new
        // platoon.
        myNewPlatoonsHandler->CheckNewPlatoons(*friends);
        auto* page = dynamic_cast<FriendsChatPage*>(TryGetChatPage(ChatRoom::Friends));
        if (!page) co_return;
        for (const RequestToAddAsFriend& request : friends->AddAsFriendRequests) {
            page->AddRequestToAddAsFriend(request);
            co_await Pace(*page);
        }
        // Must wait until MergeFriends has refilled the lines and the loop has added the requests,
        // since the unused rows aren't known earlier.
        page->DropUnusedRows();
        // With another page open the ids are not saved, as the player hasn't had these platoons
        // before him.
        if (page == CurrentChatPage()) myNewPlatoonsHandler->SaveLastPlatoonIds();
    }
}
