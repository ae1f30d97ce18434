/*
 * Holds a table of friends that each good answer from the game server replaces whole, and passes
 * the same rows on to the leaderboard's page. Requests go out through Post, whose answers go to
 * Update and ReplaceTable, so adding, removing or answering somebody refreshes the list too.
 * Timed, forced and chat-driven refreshes meet in ForceUpdateFriends. The static methods reach the
 * shared state through Instance, which OnCreate sets, and the queries read the table through
 * Friends.
 */
#include "game/social/friends/FriendsManager.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "game/app/Clock.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/ISocialService.h"
#include "game/ports/ISocialSettings.h"
#include "game/progression/leaderboards/ScoresController.h"
#include "game/server/ShowError.h"
#include "game/social/friends/FriendsScoresPage.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/JsonPrefs.h"

using engine::Value;
using VQ::Models::FriendStatus;

ENGINE_MEMBERS(FriendsManager, engine::Component) {
    members.Service(&FriendsManager::http);
    members.Service(&FriendsManager::profile);
    members.Service(&FriendsManager::messageBox);
    members.OptionalService(&FriendsManager::socialSettings);
}

void FriendsManager::OnCreate() {
    // This comes first because ReadSocialFriends ends in a request, and ForceUpdateFriends and
    // Post return at once without an Instance.
    Instance = this;
    if (socialSettings && socialSettings->GetSocialService().IsLoggedIn()) ReadSocialFriends();
    ISocialSettings::LoginSucceed.Add(this, &FriendsManager::ReadSocialFriends);
    // A refresh asked for before the server data has arrived is dropped, so the hangar's start
    // asks again.
    subscriptions.Add(EventId::AfterHangarInit, {this, &FriendsManager::AfterHangarInit});
}

void FriendsManager::ReadSocialFriends() {
    // The ids and their network's key are set together and before the refresh, since Post sends
    // both.
    socialFriendsUids = socialSettings->GetSocialService().GetFriendsAppUsersIds();
    social = VQ::Models::WireKey(ISocialSettings::Platform);
    ForceUpdateFriends();
}

// --- The list

const FriendsManager::Table& FriendsManager::Friends() {
    // The shared empty table lets callers search or loop without checking for an instance. The
    // reference is to the live table, which ReplaceTable clears, so don't keep it or its iterators
    // across a refresh.
    static const Table none;
    return Instance ? Instance->friends : none;
}

bool FriendsManager::HasAcceptedFriends() {
    for (const auto& [id, entry] : Friends()) {
        if (entry->Status == FriendStatus::STATUS_ACCEPTED) return true;
    }
    return false;
}

bool FriendsManager::CheckIfAlreadyFriends(int playerId) {
    const auto* entry = Friends().Find(playerId);
    return entry && (*entry)->Status == FriendStatus::STATUS_ACCEPTED;
}

bool FriendsManager::IsSocialFriend(int playerId) {
    const auto* entry = Friends().Find(playerId);
    // Instance needs no check here: an entry can only have been found in an instance's table.
    return entry && (*entry)->Social &&
           std::ranges::count(*Instance->socialFriendsUids, (*entry)->Social->Uid) > 0;
}

/// Accepted, pending or declined.
bool FriendsManager::HasRelation(int playerId) {
    const auto* entry = Friends().Find(playerId);
    // The range test relies on the order of the enumerators. A status added between these two
    // would count as a relation.
    return entry && (*entry)->Status >= FriendStatus::STATUS_PENDING &&
           (*entry)->Status <= FriendStatus::STATUS_DECLINED;
}

bool FriendsManager::CanShowAddToFriendsButton(int playerId) const {
    // The player's own id is ruled out first because the table may hold him.
    return playerId != profile->ID() && !HasRelation(playerId) && !IsSocialFriend(playerId);
}

bool FriendsManager::CanShowRemoveFromFriendsButton(int playerId) const {
    return playerId != profile->ID() && HasRelation(playerId) && !IsSocialFriend(playerId);
}

// --- Requests

void FriendsManager::AddToFriends(const VQ::Models::Player& player, Callback successCallback) {
    // The name is copied because the answer comes later, when the caller's player may be gone. The
    // caller's callback runs before the message is shown.
    const auto onSuccess = [nickName = player.NickName, successCallback] {
        if (successCallback) successCallback();
        Instance->ConfirmRequest(nickName);
    };
    Post("/player/addFriend", player.Id, onSuccess, ShowFailure);
}

void FriendsManager::ConfirmRequest(std::string_view nickName) const {
    messageBox->Show(IMessageBox::Type::Info,
                     Localizer::GetText("ChatSentRequestToAddAsFriend", nickName,
                                        Clock::GetTimerString(friendsUpdateInterval, true)));
}

void FriendsManager::RemoveFromFriends(int playerId, Callback successCallback) {
    Post("/player/removeFriend", playerId, std::move(successCallback), ShowFailure);
}

void FriendsManager::ShowFailure(Http::IResponse& response) {
    // Instance is used unchecked because Post's handler has already tested it before calling any
    // failure callback.
    Http::ShowError(response, *Instance->http, *Instance->messageBox);
}

void FriendsManager::AcceptFriendshipRequest(int playerId, Callback successCallback, Callback failCallback) {
    AnswerRequest("/player/acceptFriend", "Can't accept request to add as friend. Error: ", playerId,
                  std::move(successCallback), std::move(failCallback));
}

void FriendsManager::DeclineFriendshipRequest(int playerId, Callback successCallback, Callback failCallback) {
    AnswerRequest("/player/declineFriend", "Can't reject request to add as friend. Error: ", playerId,
                  std::move(successCallback), std::move(failCallback));
}

void FriendsManager::AnswerRequest(std::string_view path, std::string_view failureText, int playerId,
                                   Callback successCallback, Callback failCallback) {
    // The lambda keeps only a view of failureText until the answer comes, so callers must pass
    // text that lives that long, such as the literals above.
    Post(path, playerId, std::move(successCallback), [failureText, failCallback](Http::IResponse& response) {
        engine::LogError("{0}{1}", failureText, response.ErrorText());
        // The server's invalid-parameters error is taken to mean that the other player withdrew
        // his request, which gets a message of its own instead of the general error.
        const bool isWithdrawn = response.ServerError() == Http::Error::InternalInvalidParameters;
        if (isWithdrawn)
            Instance->messageBox->Show(IMessageBox::Type::Info,
                                       Localizer::GetText("ChatFriendRequestWithdrawn"));
        else
            ShowFailure(response);
        if (failCallback) failCallback();
    });
}

void FriendsManager::ForceUpdateFriends(Callback done) {
    // On this early return the done callback is not called.
    if (!Instance || !GameData::ServerDataReceived()) return;
    // There is no player id in this request. A failure is only logged, so background refreshes
    // don't disturb the player with messages.
    Post("/statistics/friends", {}, done, [done](Http::IResponse&) {
        engine::LogInfo("Friends update failed");
        if (done) done();
    });
    // The time moves on when the request is sent, not when it is answered, so the calls made every
    // second don't pile up requests. Sent at 1000, it allows the next timed one after 1300.
    Instance->nextFriendsUpdateTime = GameData::CurrentTimeStamp() + friendsUpdateInterval;
}

void FriendsManager::UpdateFriends() {
    if (Instance && Instance->nextFriendsUpdateTime < GameData::CurrentTimeStamp()) ForceUpdateFriends();
}

std::set<int> FriendsManager::AcceptedFriends() {
    std::set<int> accepted;
    for (const auto& [id, entry] : Friends()) {
        if (entry->Status == FriendStatus::STATUS_ACCEPTED) accepted.insert(id);
    }
    return accepted;
}

void FriendsManager::CompareWithChat(const Value& friendsRoom) {
    if (!friendsRoom["messages"].IsTable()) return;
    std::set<int> named;
    for (const auto& [key, conversation] : friendsRoom["messages"].Members())
        named.insert(conversation["id"].ToInt());
    // Sets compare without regard to order or repeats. If the chat names 5 and 9 but only 5 is
    // accepted here, the list is fetched again.
    if (named != AcceptedFriends()) ForceUpdateFriends();
}

void FriendsManager::Post(std::string_view path, std::optional<int> playerId, Callback onSuccess,
                          Http::IManager::Callback onFailure) {
    if (!Instance) return;
    auto request = Instance->http->CreateRequest(path);
    if (playerId) request->Form().Add("playerId", std::to_string(*playerId));
    // The ids go along only when a network is known and has friends there; the server gets them as
    // one JSON list.
    if (!Instance->social.empty() && !Instance->socialFriendsUids->empty()) {
        Value uids = Value::List();
        for (const std::string& uid : *Instance->socialFriendsUids)
            uids.Add(uid);
        request->Form().Add("friends", engine::WriteJson(uids));
        request->Form().Add("social", Instance->social);
    }
    // One handler serves both outcomes and tells them apart by HaveErrors. The instance may have
    // gone while the request was under way, hence the test.
    const auto finish = [onSuccess = std::move(onSuccess),
                         onFailure = std::move(onFailure)](Http::IResponse& response) {
        if (!Instance) return;
        if (response.HaveErrors()) return onFailure(response);
        Instance->StartRoutine(Instance->Update(response.Data()));
        if (onSuccess) onSuccess();
    };
    Instance->http->StartAsyncRequest(request, finish, finish);
}

// --- Responses

/// False when the response holds no list.
bool FriendsManager::ReplaceTable(const Value& response) {
    if (!response.Has("status") || !response.Has("stats")) return false;
    const int status = response["status"].ToInt();
    if (status == 0) engine::LogError("Failed to update friends list or no friends");
    // Any status but 1 leaves the old table and scores as they were, and Update then leaves the
    // page alone too.
    if (status != 1) return false;
    friendsScoresData = response["stats"];
    // Taken before the table is cleared, so that only a change among accepted friends raises the
    // event. Going from 5 and 9 to 5, 9 and 12 does; a new pending request alone does not.
    const std::set<int> before = AcceptedFriends();
    friends.Clear();
    for (const Value& row : friendsScoresData.Items()) {
        auto entry = std::make_shared<VQ::Models::ScoresFriend>(JsonPrefs(row));
        friends.Set(entry->Id, entry);
    }
    if (AcceptedFriends() != before) FriendsChanged();
    return true;
}

/// Takes the list over and rebuilds the leaderboard's page of friends, one row per frame. Responses take turns.
engine::Routine FriendsManager::Update(Value response) {
    // The response is a parameter by value because this routine outlives its caller by many
    // frames.
    while (friendsUpdateInProgress)
        co_await engine::NextFrame();
    if (!ReplaceTable(response) || !ScoresController::Instance) co_return;

    // Nothing suspends between the wait above and this line, so two waiting updates can't both get
    // past it.
    friendsUpdateInProgress = true;
    const engine::Handle page(ScoresController::Instance->FriendsScoresPage());
    page->Clear();
    for (const Value& row : response["stats"].Items()) {
        page->AddItem(row);
        co_await engine::NextFrame();
        // The page may be destroyed during the wait. Leaving the loop rather than the routine
        // makes sure that the flag is cleared; otherwise later updates would wait forever.
        if (!page) break;
    }
    friendsUpdateInProgress = false;
    if (!page) co_return;
    page->Reposition();
    Dispatcher::Send(EventId::FriendsScoresHighlightedItemsReady);
}
