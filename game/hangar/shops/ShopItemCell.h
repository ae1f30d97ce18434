#pragma once

#include <memory>

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/interface/UIImage.h"

class AdvancedScrollRect;
class EntityData;
class IProfile;

/// One entry of a shop's list, on the object of its toggle. A template needs only the parts that it shows.
class ShopItemCell : public engine::Component {
    ENGINE_CLASS(ShopItemCell)
public:
    using SelectHandler = engine::Delegate<void(ShopItemCell&)>;

    virtual std::shared_ptr<EntityData> Data() const { return data; }
    /// Takes the record, and its preview from the atlas.
    virtual void Init(std::shared_ptr<EntityData> record, const engine::SpriteAtlas* atlas);
    /// When the toggle turns on, the view scrolls to this cell and the handler runs. Group and view may be null.
    void ScrollInit(engine::ToggleGroup* toggleGroup, AdvancedScrollRect* scrollRect, SelectHandler onSelect);
    /// Draws the record's state; also runs whenever the cell becomes active.
    virtual void UpdateElements() {}

    void Select() { ItemToggle().SetOn(true); }
    void Deselect() { ItemToggle().SetOn(false); }
    engine::Toggle& ItemToggle() const;
    void SaleStickerSetActive(bool active) { Show(saleSticker, active); }

protected:
    void OnEnable() override { UpdateElements(); }

    /// Whether it has a record and is active.
    bool CanDraw() const;
    /// The lock with its level, the owned and VIP marks, and the sale sticker.
    void DrawMarks(bool isOwned);
    bool SetPreview(const engine::SpriteAtlas& atlas, std::string_view name);
    static void Show(const engine::Handle<engine::SceneObject>& object, bool shown);

    engine::Handle<engine::UIImage> sprImage, sprLockedImage;
    IProfile* profile = nullptr;

private:
    void OnToggled(bool on);

    engine::Handle<engine::SceneObject> disactivated, icoVipObject, ownedMark, saleSticker;
    engine::Handle<engine::Label> lblLockedUntilLevel, lblSaleText;
    std::shared_ptr<EntityData> data;
    engine::Handle<AdvancedScrollRect> scrollView;
    SelectHandler selected;
};
