#pragma once

#include <deque>
#include <set>

#include "engine/scene/Routine.h"
#include "engine/services/Lifecycle.h"
#include "game/app/Dispatcher.h"
#include "game/hangar/notifications/Notification.h"

class IProfile;
class HangarController;
class NotificationWindow;
class UIFrame;

/// Takes the server's notifications out of the profile, downloads their images, and shows them one by one in the
/// hangar's notification window.
class NotificationsManager : public engine::Object, public engine::Initializable, public engine::Disposable {
public:
    NotificationsManager(IProfile& profile, UIFrame& uiFrame, HangarController& hangar)
        : profile(profile), uiFrame(uiFrame), hangar(hangar) {}

    void Initialize() override;
    /// Cancels the downloads.
    void Dispose() override;

    /// Fills the window with the first notification that waits.
    void BeforeActivation();

    engine::Handle<NotificationWindow> notificationWindow;
    engine::Event<> OnNotificationsChanged;

private:
    using Notification = Vequor::Notifications::Models::Notification;

    void ProcessNotifications(EventId, EventInfo*);
    static engine::Routine DownloadImage(std::shared_ptr<Notification> notification);
    engine::Routine TakeIn(std::vector<std::shared_ptr<Notification>> arrived);
    void NotificationsChangedHandler();
    void MarkViewed(int id);
    bool IsWindowCurrent() const;

    IProfile& profile;
    UIFrame& uiFrame;
    HangarController& hangar;
    std::deque<std::shared_ptr<Notification>> notifications;  // waiting, in order of arrival
    std::set<int> viewedNotificationsIds;
    bool isWindowEnqueued = false;
    std::vector<engine::RoutineHandle> disposables;
    Dispatcher::Subscriptions subscriptions;
};
