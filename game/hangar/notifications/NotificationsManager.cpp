/*
 * Moves notifications from the profile's list to the hangar window through two routines and one
 * event. ProcessNotifications starts DownloadImage for an arrival and TakeIn for the batch; they
 * share the notification and its loaded flag. TakeIn fills the queue and raises
 * OnNotificationsChanged, whose handler enqueues, refills or closes the window. A click on the
 * shown notification ends in MarkViewed, which raises the same event, so the queue drains by
 * itself.
 */
#include "game/hangar/notifications/NotificationsManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/content/Content.h"
#include "engine/content/Template.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Workers.h"
#include "game/app/RoutineHelper.h"
#include "game/hangar/HangarController.h"
#include "game/hangar/notifications/NotificationWindow.h"
#include "game/model/IProfile.h"
#include "game/ui/widgets/graphics/ImageFromUrl.h"
#include "game/ui/windows/UIFrame.h"

using engine::Routine;

constexpr std::string_view kWindowPath = "Services/HangarScreens/NotificationWindow";

void NotificationsManager::Initialize() {
    for (const EventId id : {EventId::AfterHangarInit, EventId::ProfileInfoLoadedFromServer})
        subscriptions.Add(id, {this, &NotificationsManager::ProcessNotifications});
    OnNotificationsChanged.Add(this, &NotificationsManager::NotificationsChangedHandler);
}

void NotificationsManager::Dispose() {
    subscriptions.Clear();
    for (const engine::RoutineHandle& routine : disposables)
        routine.Stop();
}

// --- Intake

void NotificationsManager::ProcessNotifications(EventId, EventInfo*) {
    // Returning here leaves the profile's list untouched, so a later event can still take it.
    if (!profile.NickEntered() && profile.IsNameEnterTutorial()) return;
    std::vector<std::shared_ptr<Notification>> arrived;
    // The exchange empties the profile's list while reading it, so the second of the two
    // subscribed events finds nothing to parse again.
    for (const engine::Value& json : std::exchange(profile.NotificationsList(), {})) {
        arrived.push_back(std::make_shared<Notification>(Notification::Parse(json)));
        disposables.push_back(RoutineHelper::Play(DownloadImage(arrived.back())));
    }
    if (!arrived.empty()) disposables.push_back(RoutineHelper::Play(TakeIn(std::move(arrived))));
}

Routine NotificationsManager::DownloadImage(std::shared_ptr<Notification> notification) {
    try {
        if (!notification->imageUri.empty()) {
            std::string bytes;
            co_await ImageFromUrl::Fetch(notification->imageUri, bytes);
            const auto decoded =
                engine::RunOnWorker([bytes = std::move(bytes)] { return ImageFromUrl::Decode(bytes); });
            const engine::Image image = co_await decoded;
            notification->texture = std::make_shared<engine::Texture>(image, false);
        }
    } catch (const engine::Error& error) {
        engine::LogError("Notification.DownloadFinished error: {0}", error.what());
    }
    // Set after a failed download or an empty address too, because TakeIn waits for this flag and
    // would otherwise hold up the rest of its batch.
    notification->loaded = true;
}

Routine NotificationsManager::TakeIn(std::vector<std::shared_ptr<Notification>> arrived) {
    bool isAnyAdded = false;
    for (const auto& notification : arrived) {
        // Waiting in list order keeps the order of arrival: a slow first image delays the second
        // notification even if that one is ready.
        if (!notification->loaded) co_await engine::Until([&] { return notification->loaded; });
        // Checked after the wait, so ids that were queued or viewed in the meantime are dropped as
        // well.
        if (viewedNotificationsIds.contains(notification->id) ||
            std::ranges::any_of(notifications,
                                [&](const auto& known) { return known->id == notification->id; }))
            continue;
        notifications.push_back(notification);
        isAnyAdded = true;
    }
    if (isAnyAdded) OnNotificationsChanged();
}

// --- The window

bool NotificationsManager::IsWindowCurrent() const {
    const WindowController* current = uiFrame.CurrentWindow();
    // The two are different component types, so they are compared by the scene object they sit on.
    return current && notificationWindow && &current->GetObject() == &notificationWindow->GetObject();
}

void NotificationsManager::NotificationsChangedHandler() {
    if (IsWindowCurrent()) return notifications.empty() ? uiFrame.CloseCurrentWindow() : BeforeActivation();
    // The flag is raised only when something waits, and it stops a second batch from enqueuing the
    // window twice before BeforeActivation clears it.
    if (!notifications.empty() && !std::exchange(isWindowEnqueued, true))
        hangar.EnqueueBehindResult(engine::Content::Current().Resource<engine::Template>(kWindowPath));
}

void NotificationsManager::BeforeActivation() {
    isWindowEnqueued = false;
    if (notifications.empty()) return;
    const Notification& first = *notifications.front();
    // The handle guards against a click after the manager is gone, and the id is copied because
    // MarkViewed erases the notification.
    notificationWindow->FillData(first, [self = engine::Handle(this), id = first.id] {
        if (self) self->MarkViewed(id);
    });
}

void NotificationsManager::MarkViewed(int id) {
    // Remembering the id makes TakeIn skip the same notification if the server sends it again.
    viewedNotificationsIds.insert(id);
    std::erase_if(notifications, [&](const auto& notification) { return notification->id == id; });
    OnNotificationsChanged();
}
