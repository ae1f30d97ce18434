#pragma once

#include <functional>

#include "engine/content/Template.h"
#include "engine/scene/Component.h"
#include "game/social/platoons/Platoon.h"
#include "game/social/records/Chat.h"

class ChatItemMessage;
class ChatItemMessageButton;
class LabelLocalizationAgent;
namespace engine {
class Container;
class SpriteAtlas;
class UIImage;
}  // namespace engine

/// The rows of one room, newest first. The ChatController decides what goes in; no row is made before Init.
class ChatPage : public engine::Component {
    ENGINE_CLASS(ChatPage)
public:
    virtual void Init();
    virtual ChatItemMessage* AddChatMessage(const VQ::Models::Message& message);
    /// A clickable line, which leaves LastId alone.
    ChatItemMessageButton* AddChatMessage(const VQ::Models::Message& message, std::function<void()> onClick,
                                          std::function<std::string()> languageChanged);
    /// Ignores a platoon that it shows already, or whose map is unknown.
    void AddPlatoonCreatedMessage(const PlatoonPtr& platoon, const engine::Template& platoonCreatedTemplate);
    virtual void Clear();
    void ScrollToNewest() const;

    /// Of the last message that was added.
    int LastId() const { return lastId; }
    int RowsCreatedInThisFrame() const;

    VQ::Models::ChatRoom room = VQ::Models::ChatRoom::Country;
    std::shared_ptr<VQ::Models::Room> roomModel;  // the last that arrived

protected:
    bool IsReady() const { return isInit; }
    engine::SceneObject& AddRow(const engine::Template& model);
    void OnEnable() override;
    void OnDisable() override;
    void OnChildrenChanged() override { ShowEmptyHint(); }
    void OnDestroy() override { isInit = false; }

    int lastId = 0;
    bool isInit = false;
    std::vector<PlatoonPtr> AddedPlatoons;
    IProfile* profile = nullptr;

private:
    void ShowEmptyHint() const;

    std::shared_ptr<engine::Template> chatMessageButtonTemplate, chatMessageTemplate;
    engine::Handle<LabelLocalizationAgent> tabLabel;
    engine::Handle<engine::UIImage> tabImage;
    std::shared_ptr<engine::SpriteAtlas> spriteAtlas;
    engine::Handle<engine::SceneObject> emptyHint;  // shown in place of a page without rows
    bool wasCovered = false;                        // by another window, not by another page
    std::int64_t lastRowFrame = -1;
    int rowsInThatFrame = 0;
    engine::Container* container = nullptr;
};
