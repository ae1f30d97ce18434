/*
 * Shows the box that matches the current action type, fills the widgets found on it, and turns a
 * press of its button into an event for the shops. Setup stores the type and the record; Refresh
 * draws them, and does so again on activation, on timer ticks and when the profile is loaded. Fill
 * leaves the price it showed in shownPrice, which OnButtonClick sends along. ActionBoxPress
 * converts to and from the untyped payload of that event.
 */
#include "game/hangar/shops/ActionBoxModule.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "game/hangar/shops/ActionBoxWidgets.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/ui/localization/Localizer.h"

using namespace engine;
using ButtonAction = std::function<void()>;

ENGINE_MEMBERS(ActionBox) {
    members.Field("type", &ActionBox::type);
    members.Field("obj", &ActionBox::obj);
}
ENGINE_MEMBERS(ActionBoxModule, engine::Component) {
    members.Field("actionBoxes", &ActionBoxModule::actionBoxes);
    members.Field("vipIcon", &ActionBoxModule::vipIcon);
    members.Operation("OnButtonClick", &ActionBoxModule::OnButtonClick);
}

std::optional<ActionBoxPress> ActionBoxPress::From(EventInfo* info) {
    const auto* list = dynamic_cast<EventInfo_U*>(info);
    // Type, lock and unlock are required, while the price may be left out: three entries give a
    // default price, two give nullopt. A null event fails the cast and ends here too.
    if (!list || list->objects.size() < 3) return std::nullopt;
    const auto action = [](const Value& value) {
        return value.HoldsObject<ButtonAction>() ? *value.AsObject<ButtonAction>() : ButtonAction();
    };
    return ActionBoxPress{
        static_cast<ActionBoxType>(list->objects[0].ToInt()), action(list->objects[1]),
        action(list->objects[2]),
        list->objects.size() > 3 ? VQ::Price::FromDictionary(list->objects[3]) : VQ::Price()};
}

EventInfo_U ActionBoxPress::ToEventInfo() const {
    const auto value = [](const ButtonAction& action) {
        return action ? Value(std::make_shared<ButtonAction>(action)) : Value();
    };
    // From reads these by position: 0 type, 1 lock, 2 unlock, 3 price. Change the order in both
    // places or in neither.
    return EventInfo_U({static_cast<int>(type), value(lock), value(unlock), price.ToDictionary()});
}

void ActionBoxModule::OnCreate() {
    Instance = this;
    // The tick keeps the remaining time and the progress of a rental up to date.
    subscriptions.Add(EventId::TimerTick, {this, &ActionBoxModule::OnRefreshNeeded});
    subscriptions.Add(EventId::ProfileInfoLoadedFromServer, {this, &ActionBoxModule::OnRefreshNeeded});
}

void ActionBoxModule::Setup(ActionBoxType type, std::shared_ptr<IShopItemData> data) {
    curType = type;
    curData = std::move(data);
    Refresh();
}

void ActionBoxModule::Refresh() {
    // Ticks can come before the first Setup, when there is no record yet.
    if (!curData || !GetObject().IsActiveInTree()) return;
    for (const ActionBox& box : actionBoxes)
        box.obj->SetActive(box.type == curType);
    if (vipIcon) vipIcon->SetActive(curData->IsForVip());
    // Types should be unique in the list: two boxes of one type would both be shown, but only the
    // first filled. A type without a box leaves them all hidden.
    const auto current = std::ranges::find(actionBoxes, curType, &ActionBox::type);
    if (current != actionBoxes.end()) Fill(*current->obj);
}

void ActionBoxModule::Fill(SceneObject& box) {
    // Null for a record that is no body kit; its bonuses and times then stay empty and its
    // progress 0.
    const auto* kit = dynamic_cast<const BodykitData*>(curData.get());
    const std::string bonuses = kit ? kit->GetBonusesText() : "";
    const VQ::Price price = curData->Price().value_or(VQ::Price());

    if (auto* locked = box.Get<HangarInaccessibleBox>())
        locked->SetLevel(Localizer::GetText("lblInaccessible", curData->AvailabilityLevel()));
    if (auto* renting = box.Get<HangarRentingBox>()) {
        renting->SetStatsText(bonuses);
        renting->SetProgressVal(kit ? kit->Progress() : 0);
        renting->SetRemainingTimeText(kit ? kit->RemainingLifetimeString() : "");
        // HangarRentingBox is also a HangarRentBox, so going on would replace its text with the
        // rental offer and set a price that it does not show.
        return;
    }
    if (auto* rent = box.Get<HangarRentBox>())
        rent->SetStatsText(Localizer::GetText("lblBuy") + "\n" + (kit ? kit->FullLifetimeString() : "") +
                           "\n" + bonuses);

    auto* sale = box.Get<IActionBox_OldPrice>();
    if (sale) sale->SetOldPrice(price);
    // The discount counts only in a box that can show the old price as well. At 100 reduced to 80,
    // a sale box shows 100 as old and charges 80, while a plain box shows and sends 100.
    shownPrice = sale ? curData->DiscountedPrice().value_or(price) : price;
    if (auto* buying = box.Get<HangarBuyingBox>()) buying->SetPrice(shownPrice);
}

void ActionBoxModule::OnButtonClick(Handle<SceneObject> sender) {
    const auto box = std::ranges::find(actionBoxes, sender, &ActionBox::obj);
    // A sender that belongs to no box is sent as None.
    const ActionBoxPress press{.type = box == actionBoxes.end() ? ActionBoxType::None : box->type,
                               .price = shownPrice};
    Dispatcher::Send(EventId::ActionBoxButtonClicked, press.ToEventInfo());
}
