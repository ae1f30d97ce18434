/*
 * Shows quick-chat commands and kills as lines that fade after a while. A fixed set of lines is
 * created once and reused: an event becomes item data, TakeLine picks a line, and Setup fills it
 * and restarts its timer. A line that has faded switches itself off, which marks it as free. The
 * panel's own visibility depends on the other windows and not on its lines.
 */
#include "game/hud/chat/BattleChatPanel.h"

#include <algorithm>

#include "engine/interface/Canvas.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/World.h"
#include "game/app/RoutineHelper.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/hud/BattleSettings.h"
#include "game/hud/Flags.h"
#include "game/ui/windows/MessageBox.h"
#include "game/vehicle/VehicleController.h"

ENGINE_MEMBERS(BattleChatPanelItem, engine::Component) {
    members.Required("imgFlag", &BattleChatPanelItem::imgFlag);
    members.Required("imgKill", &BattleChatPanelItem::imgKill);
    members.Required("lblPlayerNick", &BattleChatPanelItem::lblPlayerNick);
    members.Required("lblMessage", &BattleChatPanelItem::lblMessage);
    members.Field("myNickColor", &BattleChatPanelItem::myNickColor);
    members.Field("friendNickColor", &BattleChatPanelItem::friendNickColor);
    members.Field("enemyNickColor", &BattleChatPanelItem::enemyNickColor);
}

void BattleChatPanelItem::OnCreate() {
    // Saved before a kill can recolour the label, so that a later chat message gets its normal
    // colour back.
    normalChatMessageColor = lblMessage->GetColor();
    group = GetObject().GetInChildren<engine::UIGroup>(true);
}

void BattleChatPanelItem::Setup(const BattleChatPanelItemData& message, const engine::SpriteAtlas& flags) {
    // Has to come first: it makes sure that the line is created, and OnCreate is what saves
    // normalChatMessageColor and finds the group.
    ShowLine(message, flags);
    lblMessage->SetText(message.ChatMessage());
    // The line may have shown a kill before, so the colour and the icon are both reset.
    lblMessage->SetColor(normalChatMessageColor);
    imgKill->GetObject().SetActive(false);
}

void BattleChatPanelItem::Setup(const BattleInfoPanelKillingItemData& kill, const engine::SpriteAtlas& flags,
                                std::shared_ptr<engine::Sprite> weapon) {
    ShowLine(kill, flags);
    lblMessage->SetText(kill.VictimName);
    lblMessage->SetColor(GetColorByPlayerId(kill.victimId));
    // Tests the sprite before the next line moves it away. Without a sprite the icon is hidden,
    // and the names remain.
    imgKill->GetObject().SetActive(weapon != nullptr);
    imgKill->SetSprite(std::move(weapon));
}

void BattleChatPanelItem::ShowLine(const BattleChatPanelItemData& data, const engine::SpriteAtlas& flags) {
    GetObject().SetActive(true);
    GetObject().CreateNow();  // the panel may be hidden
    imgFlag->SetSprite(FindFlag(flags, data.Country));
    lblPlayerNick->SetText(data.PlayerNickname);
    lblPlayerNick->SetColor(GetColorByPlayerId(data.realtimePlayerId));
    // A reused line may still have its old timer running, which would fade the new text too early.
    dissapearRoutine.Stop();
    // On the application's host, so that lines expire while the panel is hidden.
    dissapearRoutine =
        RoutineHelper::Play(DisappearRoutine(static_cast<float>(GameData::battleChatPanelItemLiveTime)));
}

engine::Color BattleChatPanelItem::GetColorByPlayerId(int playerId) const {
    const VehicleController* const vehicle = BattleController::vehicles->TryGetVehicle(playerId);
    // A player without a vehicle in the list gets the enemy colour.
    if (!vehicle) return enemyNickColor;
    return vehicle->IsMain() ? myNickColor : vehicle->IsMainsFriend() ? friendNickColor : enemyNickColor;
}

engine::Routine BattleChatPanelItem::DisappearRoutine(float delay) {
    // A reused line may have faded to 0 before. After the delay the opacity falls by 1 per second,
    // so the fade takes about one second, or some 50 frames of 0.02 seconds.
    group->SetOpacity(1);
    co_await engine::Seconds(delay);
    while (group->Opacity() > 0) {
        co_await engine::EndOfFrame();
        group->SetOpacity(group->Opacity() - engine::World::Current().DeltaTime());
    }
    // TakeLine recognises a free line by its being inactive.
    GetObject().SetActive(false);
}

ENGINE_MEMBERS(BattleChatPanel::ShellData) {
    members.Field("shellType", &ShellData::shellType);
    members.Field("shellSprite", &ShellData::shellSprite);
}

ENGINE_MEMBERS(BattleChatPanel, InterfaceModuleBase) {
    members.Required("itemTemplate", &BattleChatPanel::itemTemplate);
    members.Field("inverseItemsOrder", &BattleChatPanel::inverseItemsOrder);
    members.Field("shellsData", &BattleChatPanel::shellsData);
    members.Required("flagsAtlas", &BattleChatPanel::flagsAtlas);
}

void BattleChatPanel::OnCreate() {
    // The lines exist before the base's OnCreate and the calls below subscribe to events that
    // could need them.
    InstantiateItems();
    InterfaceModuleBase::OnCreate();
    for (const EventId id : {EventId::OnStatTableChangeVisibility, EventId::MessageBoxChangeVisibility,
                             EventId::OnBattleChatCommandsChangeVisibility,
                             EventId::OnBattleSettingsChangeVisibility, EventId::BattleEnd})
        subscriptions.Add(id, {this, &BattleChatPanel::OnVisibilityEvent});
    subscriptions.Add(EventId::BattleChatCommand, {this, &BattleChatPanel::OnBattleChatCommand});
    subscriptions.Add(EventId::VehicleKilled, {this, &BattleChatPanel::OnVehicleKilled});
}

void BattleChatPanel::InstantiateItems() {
    for (int i = 0; i < GameData::battleChatPanelItemsMaxCount; ++i) {
        engine::SceneObject& line = itemTemplate.Asset()->Copy().Place(&GetObject());
        line.SetActive(false);
        // Each copy goes to the front, so three lines A, B and C stand as C, B, A in the scene,
        // while the list keeps A, B, C.
        if (inverseItemsOrder) line.SetSiblingIndex(0);
        items.push_back(line.Get<BattleChatPanelItem>());
    }
}

void BattleChatPanel::UpdateVisibility() {
    // Checks all the conditions together, so closing one window does not bring the panel back
    // while another is still open.
    SetActive(!BattleController::IsBattleFinished() && !MessageBox::IsShown() &&
              !BattleSettings::OnScreen() && !BattleChatCommands::OnScreen());
}

// Takes a free line, or the oldest if all are in use, and makes it the newest. The list runs from
// oldest to newest: with A, B, C all showing, A is taken and the order becomes B, C, A; if only B
// is free, it becomes A, C, B. Returns null when there are no lines.
BattleChatPanelItem* BattleChatPanel::TakeLine() {
    if (items.empty()) return nullptr;
    const auto free =
        std::ranges::find_if(items, [](const auto& item) { return !item->GetObject().IsActive(); });
    const auto taken = free == items.end() ? items.begin() : free;
    std::rotate(taken, taken + 1, items.end());
    engine::SceneObject& line = items.back()->GetObject();
    // Gives the line the same place on screen as in the list: the newest is first in inverse
    // order, otherwise last.
    inverseItemsOrder ? line.SetAsFirstChild() : line.SetAsLastChild();
    return items.back().Get();
}

void BattleChatPanel::AddItem(const BattleChatPanelItemData& message) {
    if (BattleChatPanelItem* line = TakeLine()) line->Setup(message, *flagsAtlas);
}

void BattleChatPanel::AddItem(const BattleInfoPanelKillingItemData& kill) {
    if (BattleChatPanelItem* line = TakeLine())
        line->Setup(kill, *flagsAtlas, GetShellSprite(kill.shellType));
}

std::shared_ptr<engine::Sprite> BattleChatPanel::GetShellSprite(GunShellInfo::ShellType shellType) const {
    // The first entry of that type counts. A type without an entry gives null, for which Setup
    // hides the icon.
    const auto entry = std::ranges::find(shellsData, shellType, &ShellData::shellType);
    return entry == shellsData.end() ? nullptr : entry->shellSprite;
}

void BattleChatPanel::OnBattleChatCommand(EventId, EventInfo* info) {
    const auto command = BattleChatCommands::Command::From(info);
    // A bad id and an unknown sender both end in a warning, and no line is used up.
    if (!command) {
        engine::LogWarning("A malformed quick-chat command is dropped: {0}", info->ToString());
    } else if (const VehicleController* sender =
                   BattleController::vehicles->TryGetVehicle(command->senderId)) {
        AddItem(BattleChatPanelItemData(*sender, command->messageId));
    } else {
        engine::LogWarning("BattleChatPanel. Cant find player {0} in BattleController.allVehicles",
                           command->senderId);
    }
}

void BattleChatPanel::OnVehicleKilled(EventId, EventInfo* info) {
    const auto kill = info->As<KillEvent>();
    const VehicleController* const victim = BattleController::vehicles->TryGetVehicle(kill.victimId);
    const VehicleController* const killer = BattleController::vehicles->TryGetVehicle(kill.killerId);
    // Only warnings: a vehicle may leave while its shell is in flight.
    if (!killer) return engine::LogWarning("Sender not found {0}", kill.killerId);
    if (!victim) return engine::LogWarning("Victim not found {0}", kill.victimId);
    // The killer takes the sender's place in the line, with flag and nickname, and the victim's
    // name stands where the message would be.
    AddItem(BattleInfoPanelKillingItemData(*killer, *victim, kill.shellType));
}
