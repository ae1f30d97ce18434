#pragma once

#include "engine/content/Template.h"
#include "game/hud/chat/BattleChatPanelItemData.h"

/// One line of the chat panel. It fades out after the live time of chat lines.
class BattleChatPanelItem : public engine::Component {
    ENGINE_CLASS(BattleChatPanelItem)
public:
    void Setup(const BattleChatPanelItemData& message, const engine::SpriteAtlas& flags);
    void Setup(const BattleInfoPanelKillingItemData& kill, const engine::SpriteAtlas& flags,
               std::shared_ptr<engine::Sprite> weapon);
    engine::Color GetColorByPlayerId(int playerId) const;

protected:
    void OnCreate() override;
    void OnDestroy() override { dissapearRoutine.Stop(); }

private:
    void ShowLine(const BattleChatPanelItemData& data, const engine::SpriteAtlas& flags);
    engine::Routine DisappearRoutine(float delay);

    engine::Handle<engine::UIImage> imgFlag, imgKill;
    engine::Handle<engine::Label> lblPlayerNick, lblMessage;
    engine::Color myNickColor, friendNickColor, enemyNickColor;

    engine::Color normalChatMessageColor;
    engine::Handle<engine::UIGroup> group;
    engine::RoutineHandle dissapearRoutine;
};

/// The latest quick-chat messages and kills, in a fixed number of lines.
class BattleChatPanel : public InterfaceModuleBase {
    ENGINE_CLASS(BattleChatPanel)
public:
    struct ShellData {
        ENGINE_RECORD(ShellData)
        GunShellInfo::ShellType shellType = GunShellInfo::ShellType::Usual;
        std::shared_ptr<engine::Sprite> shellSprite;
    };

    void AddItem(const BattleChatPanelItemData& message);
    void AddItem(const BattleInfoPanelKillingItemData& kill);
    /// Null for a weapon without an entry.
    std::shared_ptr<engine::Sprite> GetShellSprite(GunShellInfo::ShellType shellType) const;
    /// Hidden after the battle, and while a message box, the settings or the commands are open.
    void UpdateVisibility();

protected:
    void OnCreate() override;

private:
    void InstantiateItems();
    /// A free line, else the oldest one. It moves to the end of the list.
    BattleChatPanelItem* TakeLine();
    void OnVisibilityEvent(EventId, EventInfo*) { UpdateVisibility(); }
    void OnBattleChatCommand(EventId, EventInfo* info);
    void OnVehicleKilled(EventId, EventInfo* info);

    engine::TemplateOf<BattleChatPanelItem> itemTemplate;
    bool inverseItemsOrder = false;
    std::vector<ShellData> shellsData;
    std::shared_ptr<engine::SpriteAtlas> flagsAtlas;

    std::vector<engine::Handle<BattleChatPanelItem>> items;  // the latest last
};
