#pragma once

#include <memory>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/services/push/AndroidPusher.h"

class IHangarController;
class IProfile;
class PushwooshRequestManager;

/// Registers the device for push messages in the first hangar, and schedules the reminders that the player has opted
/// into whenever he leaves the hangar for another application.
class PushNotifications : public engine::Component {
    ENGINE_CLASS(PushNotifications)
public:
    /// None before the registration has begun.
    inline static engine::Handle<PushNotifications> Instance;

    /// Only once until they are removed, only in the hangar, and only after the registration.
    void ScheduleLocalNotifications();
    void RemoveLocalNotification();
    bool IsScheduled() const { return isScheduled; }

    engine::Handle<PushwooshRequestManager> pwRequestManager;

protected:
    void OnCreate() override;
    void OnPause(bool paused) override;

private:
    void OnHangarInit(EventId, EventInfo*);
    void OnPushwooshInitialized();
    Reminders DueReminders() const;
    int ModuleUpgradeRemain() const;

    std::unique_ptr<IPusher> localPusher;
    bool isPushWooshInitialized = false, isScheduled = false;
    IPushClient* client = nullptr;
    IProfile* profile = nullptr;
    IHangarController* hangar = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
