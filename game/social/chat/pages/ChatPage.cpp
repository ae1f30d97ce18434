/*
 * Builds the rows of a chat page and keeps the player's place in the scroll list while they are
 * added. The add methods set up a ReadingPlace, create the row through AddRow and fill it, and the
 * place corrects the scroll position when the method returns. Messages need Init first, since they
 * create no row until it has set the ready flag. Enabling and disabling the page decide between
 * scrolling to the newest row and staying put.
 */
#include "game/social/chat/pages/ChatPage.h"

#include <algorithm>

#include "engine/graphics/Sprite.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/model/GameData.h"
#include "game/social/chat/items/ChatItemMessage.h"
#include "game/social/chat/items/ChatItemPlatoonCreated.h"
#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/localization/Localizer.h"

using VQ::Models::Message;

namespace {

constexpr std::size_t kMaxRows = 100;

/// Rows that are added above don't move the older ones that the player has scrolled to.
class ReadingPlace {
public:
    // The list ends up null when the page is not visible, has no scroll view above it or already
    // shows its newest row. The destructor then changes nothing.
    explicit ReadingPlace(const ChatPage& page)
        : list(page.GetObject().IsActiveInTree() ? page.GetObject().GetInParents<engine::ScrollView>()
                                                 : nullptr) {
        if (list && list->VerticalPosition() >= kNewest) list = nullptr;
        if (list) height = Height();
    }
    // A copy would run the destructor twice and shift the content twice.
    ReadingPlace(const ReadingPlace&) = delete;
    ~ReadingPlace() {
        if (!list) return;
        engine::UIRect& content = *list->Content();
        // If the content grows from 1200 to 1260, its position moves by 60, which is the space
        // that the new row takes.
        content.SetAnchoredPosition(content.AnchoredPosition() + engine::Vector2{0, Height() - height});
    }

private:
    // Position 1 is the newest end, so 0.9995 still counts as being there and 0.9 does not.
    static constexpr float kNewest = 0.999f;

    float Height() const {
        // Without this the size could still be the one from before the row was added or filled.
        engine::InterfaceLoop::UpdateLayout();
        return list->Content()->Size().y;
    }

    engine::ScrollView* list;
    float height = 0;
};

}  // namespace

ENGINE_MEMBERS(ChatPage, engine::Component) {
    members.Field("room", &ChatPage::room);
    members.Required("chatMessageButtonTemplate", &ChatPage::chatMessageButtonTemplate);
    members.Required("chatMessageTemplate", &ChatPage::chatMessageTemplate);
    members.Field("tabLabel", &ChatPage::tabLabel);
    members.Field("tabImage", &ChatPage::tabImage);
    members.Field("spriteAtlas", &ChatPage::spriteAtlas);
    members.Field("emptyHint", &ChatPage::emptyHint);
    members.Service(&ChatPage::profile);
    members.Service(&ChatPage::container);
}

void ChatPage::Init() {
    // The page becomes ready even without a room model. Later calls return at once, so the model
    // has to be set before the first call if the tab is to get its name and image.
    if (std::exchange(isInit, true) || !roomModel) return;
    if (tabLabel) tabLabel->SetParameter(roomModel->Name);
    if (tabImage && spriteAtlas) tabImage->SetSprite(spriteAtlas->Find(VQ::Models::WireKey(roomModel->Code)));
}

ChatItemMessage* ChatPage::AddChatMessage(const Message& message) {
    // Stored before the ready test, so the id moves on even when no row is made.
    lastId = message.Id;
    if (!IsReady()) return nullptr;
    // Drops the oldest message, so that a long session does not slow the window down.
    if (GetObject().ChildCount() >= kMaxRows) {
        // The limit counts children of every kind, but only a message row is dropped. The search
        // starts at the end, because new messages go to the front. At 100 children one leaves
        // before the new one comes, so the count stays at 100.
        const auto rows = GetObject().Children();
        const auto oldest = std::find_if(
            rows.rbegin(), rows.rend(), [](const auto* row) { return row->template Get<ChatItemMessage>(); });
        if (oldest != rows.rend()) (*oldest)->DestroyNow();
    }
    // Created after the oldest row has gone, so that the height difference covers just the new
    // row. It is destroyed on return, when Init has already given the row its text.
    const ReadingPlace place(*this);
    auto* row = AddRow(*chatMessageTemplate).Get<ChatItemMessage>();
    row->Init(message, *profile);
    return row;
}

ChatItemMessageButton* ChatPage::AddChatMessage(const Message& message, std::function<void()> onClick,
                                                std::function<std::string()> languageChanged) {
    if (!IsReady()) return nullptr;
    const ReadingPlace place(*this);
    auto* row = AddRow(*chatMessageButtonTemplate).Get<ChatItemMessageButton>();
    row->Init(message, *profile, std::move(onClick), std::move(languageChanged));
    return row;
}

void ChatPage::AddPlatoonCreatedMessage(const PlatoonPtr& platoon,
                                        const engine::Template& platoonCreatedTemplate) {
    if (std::ranges::any_of(AddedPlatoons, [&](const PlatoonPtr& added) { return *added == *platoon; }))
        return;
    const std::optional<MapId> map = platoon->Map();
    // A platoon refused here is not remembered, so a later call can still add it once its map has
    // a text.
    if (!map || !GameData::allMapsDic.Has(*map) || Localizer::GetText(platoon->MapName).empty()) return;
    const ReadingPlace place(*this);
    engine::SceneObject& row = AddRow(platoonCreatedTemplate);
    row.SetAsFirstChild();
    row.Get<ChatItemPlatoonCreated>()->Init(platoon);
    AddedPlatoons.push_back(platoon);
}

void ChatPage::Clear() {
    GetObject().DestroyChildren();
}

int ChatPage::RowsCreatedInThisFrame() const {
    return lastRowFrame == engine::World::Current().FrameCount() ? rowsInThatFrame : 0;
}

engine::SceneObject& ChatPage::AddRow(const engine::Template& model) {
    // The count has to be read before the frame number changes, or the old frame's rows would be
    // carried over. After three rows in frame 50, the first row in frame 51 gives 1.
    rowsInThatFrame = RowsCreatedInThisFrame() + 1;
    lastRowFrame = engine::World::Current().FrameCount();
    return container->Create(model, &GetObject());
}

/// The pages share one list, and each opens at its newest row. Whoever comes back from a player's record reads on.
void ChatPage::OnEnable() {
    if (!std::exchange(wasCovered, false)) ScrollToNewest();
    ShowEmptyHint();
}

void ChatPage::OnDisable() {
    // If the page itself is still active, something above it was switched off, and the next
    // OnEnable leaves the list where it is. A page that was switched off itself scrolls to the
    // newest row instead.
    wasCovered = GetObject().IsActive();
    ShowEmptyHint();
}

void ChatPage::ScrollToNewest() const {
    auto* list = GetObject().GetInParents<engine::ScrollView>();
    if (!list) return;
    // Remaining momentum would otherwise carry the list away from the position set next.
    list->StopMovement();
    list->SetVerticalPosition(1);
}

void ChatPage::ShowEmptyHint() const {
    if (emptyHint) emptyHint->SetActive(GetObject().IsActive() && GetObject().ChildCount() == 0);
}
