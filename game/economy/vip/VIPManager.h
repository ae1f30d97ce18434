#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class IProfile;

/// Counts the VIP time down while the hangar is shown, and ends the status, with its larger fuel tank, at zero.
class VIPManager : public engine::Component {
    ENGINE_CLASS(VIPManager)
public:
    std::int64_t ExpirationTime() const { return expirationTime; }  // seconds left
    const std::string& ExpirationString() const { return expirationString; }

protected:
    void OnCreate() override;

private:
    void OnVipStatusUpdated(EventId id, EventInfo*);
    void UpdateVipStatus(bool isVip);
    void EvaluateExpirationTime();

    std::int64_t expirationTime = 0;
    std::string expirationString;
    bool isTimerTicking = false;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
