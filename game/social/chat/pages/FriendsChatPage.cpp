#include "game/social/chat/pages/FriendsChatPage.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "game/social/chat/items/ChatItemMessage.h"
#include "game/social/chat/items/ChatItemRequest.h"

ENGINE_MEMBERS(FriendsChatPage, ChatPage) {
    members.Required("chatMessageFriendsPageTemplate", &FriendsChatPage::chatMessageFriendsPageTemplate);
    members.Required("requestToAddAsFriendTemplate", &FriendsChatPage::requestToAddAsFriendTemplate);
}

ChatItemMessage* FriendsChatPage::AddChatMessage(const VQ::Models::Message& message) {
    if (!IsReady()) return nullptr;
    auto* row = AddRow(*chatMessageFriendsPageTemplate).Get<ChatItemMessage>();
    row->Init(message, *profile);
    return row;
}

void FriendsChatPage::AddRequestToAddAsFriend(const VQ::Models::RequestToAddAsFriend& request) {
    if (std::ranges::count(requests, request) > 0)
        return engine::LogError("Requests already contain {{\"id\":{0}}}", request.Sender->Id);
    engine::SceneObject& row = AddRow(*requestToAddAsFriendTemplate);
    row.Get<ChatItemRequestToAddAsFriend>()->Init(request, *profile);
    row.SetAsFirstChild();
    requests.push_back(request);
}

void FriendsChatPage::Clear() {
    ChatPage::Clear();
    requests.clear();
    AddedPlatoons.clear();
}
