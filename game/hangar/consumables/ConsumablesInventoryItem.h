#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/interface/UIImage.h"
#include "game/app/Dispatcher.h"
#include "game/ui/widgets/FactoryItem.h"

class IConsumablesModel;
class IProfile;

/// One cell of an InventoryBase: a consumable's icon, and how many of it go into battle.
class ConsumablesInventoryItem : public FactoryItem {
    ENGINE_CLASS(ConsumablesInventoryItem)
public:
    /// `clickOverride` may be null; it outlives the cell.
    void Initialize(int slot, std::shared_ptr<engine::SpriteAtlas> atlas,
                    engine::ActionList<>* clickOverride);

    /// A consumable's id; negative for none.
    int ContentId() const { return contentId; }
    void SetContentId(int id);
    bool IsEmpty() const { return contentId < 0; }
    /// Among the cells of its panel.
    std::string GetUniqId() const { return std::to_string(slotIndex); }

    void UpdateElements();
    /// Asks for the slot to be emptied, unless the click is overridden.
    void OnItemClick();

protected:
    void OnCreate() override;

private:
    void OnProfileLoaded(EventId, EventInfo*) { UpdateElements(); }

    engine::Handle<engine::SceneObject> countWrapper;
    engine::Handle<engine::Label> lblCount;
    engine::Handle<engine::UIImage> imgBonus;
    std::shared_ptr<engine::Sprite> sprEmptyCell;
    engine::ActionList<>* onClickOverrided = nullptr;
    std::shared_ptr<engine::SpriteAtlas> consumablesAtlas;
    int slotIndex = 0, contentId = -1;
    IProfile* profile = nullptr;
    IConsumablesModel* consumablesModel = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
