#pragma once

class IPushClient;

/// Seconds until each reminder is due; 0 or less for none.
struct Reminders {
    int moduleDelivered = -1, fuelRefilled = -1, dailyBonus = -1;
};

/// The platform's local notifications.
class IPusher {
public:
    virtual ~IPusher() = default;
    virtual void SchedulingLocalNotifications(const Reminders& reminders) = 0;
    virtual void RemovingOldNotifications() = 0;
};

class AndroidPusher : public IPusher {
public:
    explicit AndroidPusher(IPushClient& client) : client(client) {}

    void SchedulingLocalNotifications(const Reminders& reminders) override;
    void RemovingOldNotifications() override;

private:
    IPushClient& client;
};
