// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Registers for push notifications and plans local ones.
class PushNotifications : public engine::Component {
    ENGINE_CLASS(PushNotifications)
public:
    void ScheduleLocalNotifications() {}
};
