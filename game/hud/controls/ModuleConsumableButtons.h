#pragma once

#include "game/hud/InterfaceModuleBase.h"

class BattleConsumableButton;
class IConsumableInventoryPanelController;
class IConsumableInventoryPanelModel;

/// Connects one button per inventory slot to the consumable that the own vehicle carries in it.
class ModuleConsumableButtons : public InterfaceModuleBase {
    ENGINE_CLASS(ModuleConsumableButtons)
protected:
    void OnCreate() override;

private:
    void OnMainVehicleAppeared(EventId, EventInfo*);
    void InitButtons();

    std::shared_ptr<engine::SpriteAtlas> consumablesAtlas;
    std::vector<engine::Handle<BattleConsumableButton>> buttons;
    IConsumableInventoryPanelModel* inventoryPanel = nullptr;
    IConsumableInventoryPanelController* inventoryPanelController = nullptr;
};
