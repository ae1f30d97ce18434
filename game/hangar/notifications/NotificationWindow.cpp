/*
 * Fills the notification window from one notification and carries out the button that the player
 * presses. The window registers itself with the notifications manager, and FillData sets the texts
 * and the image and passes each button its action, the notification's id and a callback. A press
 * performs the action if the button is of the kind Action, reports the press to the server and
 * then calls the callback. Setup arms a button for a single press, so FillData has to run again
 * for each notification.
 */
#include "game/hangar/notifications/NotificationWindow.h"

#include <ranges>

#include "engine/base/Log.h"
#include "game/app/HelpTools.h"
#include "game/hangar/notifications/NotificationsManager.h"
#include "game/hangar/shops/BodyKitShop.h"
#include "game/hangar/shops/VehicleShop.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/server/IManager.h"
#include "game/ui/input/ButtonKey.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/Conversion.h"

namespace Models = Vequor::Notifications::Models;

ENGINE_MEMBERS(NotificationWindowButton, engine::Component) {
    members.Field("button", &NotificationWindowButton::button);
    members.Service(&NotificationWindowButton::bankServiceCoordinator);
    members.Service(&NotificationWindowButton::http);
    members.Operation("OnClick", &NotificationWindowButton::OnClick);
}

ENGINE_MEMBERS(NotificationWindow, engine::Component) {
    members.Required("lblHeader", &NotificationWindow::lblHeader);
    members.Required("lblText", &NotificationWindow::lblText);
    members.Required("image", &NotificationWindow::image);
    members.Field("windowButtons", &NotificationWindow::windowButtons);
    members.Event("navigateToVehicleShopEvent", &NotificationWindow::navigateToVehicleShopEvent);
    members.Event("navigateToPatternShopEvent", &NotificationWindow::navigateToPatternShopEvent);
    members.Event("navigateToDecalShopEvent", &NotificationWindow::navigateToDecalShopEvent);
    members.Service(&NotificationWindow::notificationsManager);
}

// --- The window

void NotificationWindow::OnCreate() {
    notificationsManager->notificationWindow = this;
}

void NotificationWindow::OnEnable() {
    // The exchange returns the old value and leaves false behind, so BeforeActivation is skipped
    // only while firstEnter is still true.
    if (!std::exchange(firstEnter, false)) notificationsManager->BeforeActivation();
}

void NotificationWindow::FillData(const Models::Notification& notification,
                                  const std::function<void()>& clickedAction) {
    // The game's own messages are the keys of its texts.
    const auto text = [](const std::string& sent) {
        return Localizer::HasText(sent) ? Localizer::GetText(sent) : sent;
    };
    lblHeader->SetText(text(notification.header));
    lblText->SetText(text(notification.text));
    ShowImage(notification.texture);
    for (const auto& windowButton : windowButtons) {
        std::optional<Models::Action> action;
        for (const Models::ActionButton& listed : notification.buttons) {
            // If a notification lists the same kind twice, the later entry wins; a kind that no
            // window button has is passed over.
            if (listed.button == windowButton->Kind()) action = listed.action;
        }
        // Hidden ones too: the window's corner button clicks Close, so a notification without buttons can be dismissed.
        windowButton->Setup(*this, action.value_or(Models::Action()), notification.id, clickedAction);
        windowButton->GetObject().SetActive(action.has_value());
    }
    // Return presses one of the visible buttons: the last that has it.
    bool isTaken = false;
    // Has to follow the loop above, which decides the buttons that are active. Going backwards,
    // the first active button with a ButtonKey gets it enabled and the others get it disabled:
    // with OK and Close visible in this order, Return presses Close.
    for (const auto& windowButton : std::views::reverse(windowButtons)) {
        auto* key = windowButton->GetObject().Get<ButtonKey>();
        if (!key || !windowButton->GetObject().IsActive()) continue;
        key->SetEnabled(!isTaken);
        isTaken = true;
    }
}

void NotificationWindow::ShowImage(const std::shared_ptr<engine::Texture>& texture) const {
    // Cleared first, so that the picture of the previous notification does not stay when this one
    // has none.
    image->SetSprite(nullptr);
    image->GetObject().SetActive(texture != nullptr);
    if (!texture) return;
    const engine::Rect whole = {0, 0, texture->Size().x, texture->Size().y};
    image->SetSprite(std::make_shared<engine::Sprite>(texture, whole, engine::Vector2{0.5f, 0.5f}));
}

// --- Its buttons

void NotificationWindowButton::Setup(NotificationWindow& owner, const Models::Action& newAction, int id,
                                     std::function<void()> clicked) {
    window = owner;
    action = newAction;
    notificationId = id;
    clickedAction = std::move(clicked);
}

void NotificationWindowButton::OnClick() {
    // The callback is taken out before anything else runs, so one Setup allows one press, and the
    // server gets one report for it.
    const auto clicked = std::exchange(clickedAction, nullptr);
    if (!clicked) return;  // pressed again while the window closes
    // The other kinds, such as Close, perform nothing but are still reported below.
    if (button == Models::Button::Action) Guard("OnClick", [&] { Perform(); });
    // Goes before the callback: should that fill the window anew, Setup would overwrite
    // notificationId.
    Acknowledge();
    clicked();
}

void NotificationWindowButton::Perform() const {
    // URL is also what a missing or unknown type becomes, so an action without any data ends here
    // and, its value being empty, opens nothing. A page other than Shop and Bank, such as Map, has
    // no effect either.
    if (action.type == Models::Type::URL) {
        if (!action.value.empty()) HelpTools::OpenURL(action.value);
    } else if (action.location == Models::Page::Shop) {
        OpenShop();
    } else if (action.location == Models::Page::Bank) {
        PromoteProduct();
    }
}

void NotificationWindowButton::OpenShop() const {
    const auto open = [&](ShopBase& shop, engine::ActionList<>& navigate) {
        const std::optional<int> id = ConvertTo<int>(action.value);
        // The value must be a number with a cell in that shop: "abc", or an id that the shop
        // lacks, is logged and the player stays where he is.
        if (!id || !shop.FindCell(*id))
            return engine::LogError("Notification {0}: the shop has no item \"{1}\"", notificationId,
                                    action.value);
        // The item is selected before the navigation starts, so the selection is in place when the
        // shop's screen is asked for.
        shop.SelectItem(*id);
        navigate();
    };
    // The branches dereference the shop's Instance, so the chosen shop must have been created by
    // the time of the press.
    switch (action.tab) {
        case Models::ShopTab::Tank:
            return open(*VehicleShop::Instance, window->navigateToVehicleShopEvent);
        case Models::ShopTab::Camouflage:
            return open(*PatternShop::Instance, window->navigateToPatternShopEvent);
        case Models::ShopTab::Decal:
            return open(*DecalShop::Instance, window->navigateToDecalShopEvent);
    }
}

void NotificationWindowButton::PromoteProduct() const {
    // An action for a Kit opens nothing, whatever its value.
    if (action.productType == ProductType::Kit) return;
    // Without a product's name the whole category is promoted. Vip is the exception: it goes to
    // TriggerPromoteItem even with an empty name.
    if (action.value.empty() && action.productType != ProductType::Vip)
        bankServiceCoordinator->TriggerPromoteStoreCategory(action.productType);
    else
        bankServiceCoordinator->TriggerPromoteItem(action.value);
}

void NotificationWindowButton::Acknowledge() const {
    const auto request = http->CreateRequest("/player/notification/callback");
    request->Form().Add("id", std::to_string(notificationId));
    // Sends the name of the button's kind, for instance "Close", not the text that the player saw.
    request->Form().Add("button", engine::NameOf(button));
    // OnClick goes on without waiting for the answer. The handler captures nothing, so it does not
    // matter if the button is gone when it runs.
    http->StartAsyncRequest(
        request, {}, [](Http::IResponse&) { engine::LogError("Notification acknowledged erroneously"); });
}
