// The install-attribution service, which learns which installs lead to play.
#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/services/analytics/ReportingClients.h"

namespace Http {
class IManager;
}

/// Starts the service's client with the setting "appsflyer_dev_key", and sends its events.
class VequorAppsFlyerImpl : public engine::Component {
    ENGINE_CLASS(VequorAppsFlyerImpl)
public:
    /// `eventValues` is a table of strings. Before the start an error is logged instead.
    static void TrackRichEvent(std::string_view eventName,
                               const engine::Value& eventValues = engine::Value::Table());

protected:
    void OnCreate() override;

private:
    inline static engine::Handle<VequorAppsFlyerImpl> started;
    IAttributionClient* client = nullptr;
};

/// On the same object. Passes the install's conversion data on to the game server, once per install.
class VequorAppsFlyerTrackerCallbacks : public engine::Component, public IConversionListener {
    ENGINE_CLASS(VequorAppsFlyerTrackerCallbacks)
public:
    static constexpr std::string_view CONVERSION_SENT_PREFS_KEY = "AF_CONVERSION_SENT";

    void onConversionDataSuccess(std::string_view data) override { conversionData = data; }

protected:
    void OnStart() override;

private:
    void SendConversionData(EventId, EventInfo*);

    std::string conversionData;
    bool networkTransferInProgress = false;
    Http::IManager* http = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
