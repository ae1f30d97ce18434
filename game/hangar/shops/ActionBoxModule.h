// The action box shows what the player can do with the selected item, and notifies the shops when its button is pressed.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "game/app/Dispatcher.h"
#include "game/model/Price.h"

class IShopItemData;

ENGINE_ENUM(ActionBoxType, None, Buy, Install, Installed, Inaccessible, Rent,
            Renting,  // rented and installed
            Rented,   // rented, but another one is installed
            Sale, RentSale, FreeTank, ComingSoon)

/// The payload of ActionBoxButtonClicked.
struct ActionBoxPress {
    /// None when the payload is something else.
    static std::optional<ActionBoxPress> From(EventInfo* info);
    EventInfo_U ToEventInfo() const;

    ActionBoxType type = ActionBoxType::None;
    // Run before the request and at its response; either may be empty.
    std::function<void()> lock = {}, unlock = {};
    VQ::Price price = {};  // that the button showed
};

struct ActionBox {
    ENGINE_RECORD(ActionBox)
    ActionBoxType type = ActionBoxType::None;
    engine::Handle<engine::SceneObject> obj;
};

class ActionBoxModule : public engine::Component {
    ENGINE_CLASS(ActionBoxModule)
public:
    inline static engine::Handle<ActionBoxModule> Instance;

    /// Shows the box of that type for the record, now or when this becomes active.
    void Setup(ActionBoxType type, std::shared_ptr<IShopItemData> data);
    /// Each button passes the object of its box.
    void OnButtonClick(engine::Handle<engine::SceneObject> sender);

protected:
    void OnCreate() override;
    void OnEnable() override { Refresh(); }

private:
    void OnRefreshNeeded(EventId, EventInfo*) { Refresh(); }
    void Refresh();
    void Fill(engine::SceneObject& box);

    std::vector<ActionBox> actionBoxes;
    engine::Handle<engine::SceneObject> vipIcon;
    ActionBoxType curType = ActionBoxType::None;
    std::shared_ptr<IShopItemData> curData;
    VQ::Price shownPrice;
    Dispatcher::Subscriptions subscriptions;
};
