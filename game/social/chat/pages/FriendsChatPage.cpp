/*
 * Rebuilds the friends page without recreating the rows that stay the same. Clear sets the keyed
 * rows aside, the add methods fetch them back through Reuse when the key matches, and
 * DropUnusedRows destroys the rest, so the calls have to come in that order.
 */
#include "game/social/chat/pages/FriendsChatPage.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/chat/items/ChatItemMessage.h"
#include "game/social/chat/items/ChatItemPlatoonCreated.h"
#include "game/social/chat/items/ChatItemRequest.h"

namespace {

// A change in one of these values gives a new key and so a new row, for example when a friend goes
// offline.
std::string KeyOf(const VQ::Models::Player& player) {
    return engine::Format("{0} {1} {2} {3} {4}", player.Id, player.NickName, player.Level(),
                          player.IsOnline(), player.IsVip);
}

}  // namespace

ENGINE_MEMBERS(FriendsChatPage, ChatPage) {
    members.Required("chatMessageFriendsPageTemplate", &FriendsChatPage::chatMessageFriendsPageTemplate);
    members.Required("requestToAddAsFriendTemplate", &FriendsChatPage::requestToAddAsFriendTemplate);
}

ChatItemMessage* FriendsChatPage::AddChatMessage(const VQ::Models::Message& message) {
    if (!IsReady()) return nullptr;
    // The unseen state is part of the key because it decides the colours. Once the conversation is
    // read, the key differs and the row is built anew.
    const std::string key =
        engine::Format("line {0} {1} {2} {3}", KeyOf(*message.Sender), message.Id,
                       ChatManager::friendMessageManager.ContainsFriendId(message), message.Content);
    if (engine::SceneObject* reused = Reuse(key)) return reused->Get<ChatItemMessage>();
    engine::SceneObject& row = AddRow(*chatMessageFriendsPageTemplate);
    rows[key] = &row;
    row.Get<ChatItemMessage>()->Init(message, *profile);
    return row.Get<ChatItemMessage>();
}

void FriendsChatPage::AddRequestToAddAsFriend(const VQ::Models::RequestToAddAsFriend& request) {
    // Clear empties this list, so a request counts as a duplicate only within one rebuild.
    if (std::ranges::count(requests, request) > 0)
        return engine::LogError("Requests already contain {{\"id\":{0}}}", request.Sender->Id);
    requests.push_back(request);
    const std::string key = "request " + KeyOf(*request.Sender);
    // A reused row is not initialised again, so it keeps its state while an answer is under way.
    if (Reuse(key)) return;
    engine::SceneObject& row = AddRow(*requestToAddAsFriendTemplate);
    rows[key] = &row;
    row.Get<ChatItemRequestToAddAsFriend>()->Init(request, *profile);
    // Unlike a message row, this one is not moved to the top by its Init.
    row.SetAsFirstChild();
}

engine::SceneObject* FriendsChatPage::Reuse(const std::string& key) {
    auto entry = unusedRows.extract(key);
    // The row is null for an unknown key and also when the row was destroyed in the meantime. The
    // caller creates a new one in both cases.
    engine::SceneObject* row = entry ? entry.mapped().Get() : nullptr;
    if (!row) return nullptr;
    rows.insert(std::move(entry));
    row->SetAsFirstChild();
    return row;
}

void FriendsChatPage::Clear() {
    unusedRows.merge(std::exchange(rows, {}));
    const auto children = GetObject().Children();
    // The children are copied first, because DestroyNow changes the list during the walk. These
    // two kinds have no key and can't be reused.
    for (engine::SceneObject* row : std::vector(children.begin(), children.end())) {
        if (row->Get<ChatItemPlatoonCreated>() || row->Get<ChatItemMessageButton>()) row->DestroyNow();
    }
    requests.clear();
    AddedPlatoons.clear();
}

void FriendsChatPage::DropUnusedRows() {
    for (const auto& [key, row] : std::exchange(unusedRows, {})) {
        if (row) row->DestroyNow();
    }
}
