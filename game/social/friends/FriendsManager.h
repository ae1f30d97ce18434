#pragma once

#include <functional>
#include <set>

#include "engine/base/OrderedMap.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/model/records/Player.h"
#include "game/ports/IFriendsManager.h"
#include "game/ports/ISocialService.h"
#include "game/server/IManager.h"

class IMessageBox;
class IProfile;
class ISocialSettings;

/// Keeps the friends list in step with the game server, for the whole run. The static operations do nothing while there is
/// no instance. When a success callback runs, the list is already the new one.
class FriendsManager : public engine::Component, public IFriendsManager {
    ENGINE_CLASS(FriendsManager)
public:
    using Table = engine::OrderedMap<int, std::shared_ptr<VQ::Models::ScoresFriend>>;
    using Callback = std::function<void()>;

    static constexpr int friendsUpdateInterval = 300;  // seconds
    inline static engine::Handle<FriendsManager> Instance;

    /// By player id, in the server's order. It may hold the player himself.
    static const Table& Friends();
    /// The same entries as the server sent them; none before the first response.
    static engine::Value FriendsScoresData() {
        return Instance ? Instance->friendsScoresData : engine::Value();
    }
    static bool HasAcceptedFriends();
    static bool CheckIfAlreadyFriends(int playerId);
    /// A friend on the player's social network, where that friendship is made and ended.
    static bool IsSocialFriend(int playerId);
    bool CanShowAddToFriendsButton(int playerId) const override;
    bool CanShowRemoveFromFriendsButton(int playerId) const;

    static void AddToFriends(const VQ::Models::Player& player, Callback successCallback = {});
    void RequestFriendship(const VQ::Models::Player& player) override { AddToFriends(player); }
    void ConfirmRequest(std::string_view nickName) const override;
    static void RemoveFromFriends(int playerId, Callback successCallback = {});
    /// When an answer fails, the player is told before the callback runs.
    static void AcceptFriendshipRequest(int playerId, Callback successCallback, Callback failCallback);
    static void DeclineFriendshipRequest(int playerId, Callback successCallback, Callback failCallback);

    /// The callback runs when that has succeeded or failed.
    static void ForceUpdateFriends(Callback done = {});
    /// The same once the refresh period has passed; the hangar calls it every second.
    static void UpdateFriends();
    /// Updates them now when the chat, whose response has an entry for each friend, knows others: somebody has just accepted
    /// a request, or ended a friendship.
    static void CompareWithChat(const engine::Value& friendsRoom);
    /// Somebody has become a friend, or is none any more.
    inline static engine::Event<> FriendsChanged;

protected:
    void OnCreate() override;

private:
    static void Post(std::string_view path, std::optional<int> playerId, Callback onSuccess,
                     Http::IManager::Callback onFailure);
    static void AnswerRequest(std::string_view path, std::string_view failureText, int playerId,
                              Callback successCallback, Callback failCallback);
    static void ShowFailure(Http::IResponse& response);
    static bool HasRelation(int playerId);
    static std::set<int> AcceptedFriends();
    void ReadSocialFriends();
    void AfterHangarInit(EventId, EventInfo*) { ForceUpdateFriends(); }
    engine::Routine Update(engine::Value response);
    bool ReplaceTable(const engine::Value& response);

    Table friends;
    engine::Value friendsScoresData;
    ISocialService::UserIds socialFriendsUids = std::make_shared<std::vector<std::string>>();
    std::string social;  // the network of those ids
    double nextFriendsUpdateTime = 0;
    bool friendsUpdateInProgress = false;

    Http::IManager* http = nullptr;
    IProfile* profile = nullptr;
    ISocialSettings* socialSettings = nullptr;
    IMessageBox* messageBox = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
