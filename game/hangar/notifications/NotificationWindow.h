#pragma once

#include <functional>

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/interface/UIImage.h"
#include "game/hangar/notifications/Notification.h"

class IBankServiceCoordinator;
class NotificationsManager;
class NotificationWindow;
namespace Http {
class IManager;
}

/// A button of the notification window, which has one of each kind.
class NotificationWindowButton : public engine::Component {
    ENGINE_CLASS(NotificationWindowButton)
public:
    Vequor::Notifications::Models::Button Kind() const { return button; }
    void Setup(NotificationWindow& window, const Vequor::Notifications::Models::Action& action,
               int notificationId, std::function<void()> clickedAction);
    /// Performs the action, notifies the game server, then runs the clicked action.
    void OnClick();

private:
    void Perform() const;
    void OpenShop() const;
    void PromoteProduct() const;
    void Acknowledge() const;

    Vequor::Notifications::Models::Button button = {};
    Vequor::Notifications::Models::Action action;
    int notificationId = 0;
    std::function<void()> clickedAction;
    engine::Handle<NotificationWindow> window;
    IBankServiceCoordinator* bankServiceCoordinator = nullptr;
    Http::IManager* http = nullptr;
};

/// Shows one notification: a header, a text, perhaps an image, and its buttons.
class NotificationWindow : public engine::Component {
    ENGINE_CLASS(NotificationWindow)
public:
    void FillData(const Vequor::Notifications::Models::Notification& notification,
                  const std::function<void()>& clickedAction);

    engine::ActionList<> navigateToVehicleShopEvent, navigateToPatternShopEvent, navigateToDecalShopEvent;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { ShowImage(nullptr); }

private:
    void ShowImage(const std::shared_ptr<engine::Texture>& texture) const;

    engine::Handle<engine::Label> lblHeader, lblText;
    engine::Handle<engine::UIImage> image;
    std::vector<engine::Handle<NotificationWindowButton>> windowButtons;
    NotificationsManager* notificationsManager = nullptr;
    bool firstEnter = true;  // the frame enables a screen once when it creates it
};
