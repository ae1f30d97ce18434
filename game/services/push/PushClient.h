#pragma once

#include <functional>
#include <string>
#include <string_view>

/// The push service's client library. Optional: where none is bound, there are no reminders.
class IPushClient {
public:
    using Callback = std::function<void(std::string_view)>;

    virtual ~IPushClient() = default;
    /// The callbacks get the push token or an error message, on the main thread.
    virtual void Register(std::string_view applicationCode, std::string_view senderId, Callback registered,
                          Callback failed) = 0;
    virtual std::string HardwareId() const = 0;
    virtual void ScheduleLocalNotification(std::string_view text, int seconds) = 0;
    virtual void ClearLocalNotifications() = 0;
};
