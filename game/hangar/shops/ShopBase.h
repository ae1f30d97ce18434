// What the hangar's shops have in common: a list of cells, one of them selected, and one request at a time.
#pragma once

#include <functional>

#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"
#include "game/hangar/shops/ActionBoxModule.h"
#include "game/hangar/shops/ShopItemCell.h"
#include "game/server/IManager.h"

class AudioDispatcher;
class HangarController;
class IBankServiceCoordinator;
class IMessageBox;
namespace engine {
class Container;
}

class ShopBase : public engine::Component {
    ENGINE_CLASS(ShopBase)
public:
    /// Its window calls these.
    virtual void OnOpen() {}
    virtual void OnClose() {}
    /// Makes that item the selection without announcing it: the shop will open on it. Unknown ids change nothing.
    virtual void SelectItem(int id);
    /// Null when the item isn't listed.
    ShopItemCell* FindCell(int id) const;

    engine::Handle<ShopItemCell> SelectedShopItem;

protected:
    void OnEnable() override;
    void OnDisable() override;

    virtual void FillPanel() {}
    virtual void OnItemSelected(int /*id*/) { SetupActionBox(); }
    virtual void SetupActionBox() {}
    /// What it shows may change without a press here: sales end, and a lost response to an earlier purchase arrives.
    void Redraw(EventId, EventInfo*);

    void ClearCells();
    void UpdateCells();
    /// A new cell at the end of the list. Turning it on selects it.
    ShopItemCell& AddCell(std::shared_ptr<EntityData> record);
    /// The selected cell's; null, with an error in the name of `operation`, when there is none.
    std::shared_ptr<EntityData> SelectedRecord(std::string_view operation) const;

    /// Whether a request of any shop is pending.
    bool IsWaitingForSaving() const;
    /// A request with the field "tankId" and, for a purchase, "price": the server takes no more than the button showed.
    std::shared_ptr<Http::IRequest> CreateRequest(std::string_view path, int vehicleId,
                                                  const VQ::Price& shownPrice = {}) const;
    /// Keeps all shops locked until the response. A failure is told to the player, unless the response brings its reason: what he
    /// has changed on another device. `failureRead` runs when he has read that. Nothing happens when the hangar has been left.
    void Send(std::shared_ptr<Http::IRequest> request, const ActionBoxPress& press,
              std::function<void()> succeeded, std::function<void()> failureRead = {});

    bool opened = false;  // cells can be selected only while the shop's window is open
    IProfile* profile = nullptr;
    IMessageBox* messageBox = nullptr;
    IBankServiceCoordinator* bankServiceCoordinator = nullptr;
    AudioDispatcher* audioDispatcher = nullptr;
    engine::Handle<HangarController> hangarController;
    Dispatcher::Subscriptions subscriptions;

private:
    void OnCellSelected(ShopItemCell& cell);

    engine::TemplateOf<ShopItemCell> shopItemCellTemplate;
    engine::Handle<engine::ToggleGroup> toggleGroup;
    engine::Handle<AdvancedScrollRect> scrollableArea;
    std::shared_ptr<engine::SpriteAtlas> itemsAtlas;  // the previews, named by id: "07"
    engine::OrderedMap<int, engine::Handle<ShopItemCell>> cells;
    engine::Container* instantiator = nullptr;
    Http::IManager* http = nullptr;
};
