/*
 * Starts the attribution client, forwards the game's events to it and passes the conversion data
 * it returns to the game server. The first component registers the second as the client's
 * listener. The second keeps the data until a hangar or profile event lets SendConversionData post
 * it.
 */
#include "game/services/attribution/VequorAppsFlyerImpl.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/system/Preferences.h"
#include "engine/system/Settings.h"
#include "game/server/IManager.h"

using engine::Preferences;

ENGINE_MEMBERS(VequorAppsFlyerImpl, engine::Component) {
    members.Service(&VequorAppsFlyerImpl::client);
}
ENGINE_MEMBERS(VequorAppsFlyerTrackerCallbacks, engine::Component) {
    members.Service(&VequorAppsFlyerTrackerCallbacks::http);
}

void VequorAppsFlyerImpl::OnCreate() {
    started = this;
    client->Initialize(engine::Setting("appsflyer_dev_key"),
                       GetObject().Get<VequorAppsFlyerTrackerCallbacks>());
    client->Start();
}

void VequorAppsFlyerImpl::TrackRichEvent(std::string_view eventName, const engine::Value& eventValues) {
    if (!started) {
        return engine::LogError(
            "VequorAppsFlyerImpl.TrackRichEvent. appIdIsValid is false! The event {0} cannot be sent.",
            eventName);
    }
    engine::LogInfo("VequorAppsFlyerImpl.TrackRichEvent, {0}\neventValues = {1}", eventName,
                    engine::WriteJson(eventValues));
    started->client->SendEvent(eventName, eventValues);
}

void VequorAppsFlyerTrackerCallbacks::OnStart() {
    for (const EventId id : {EventId::AfterHangarInit, EventId::ProfileInfoLoadedFromServer})
        subscriptions.Add(id, {this, &VequorAppsFlyerTrackerCallbacks::SendConversionData});
}

void VequorAppsFlyerTrackerCallbacks::SendConversionData(EventId, EventInfo*) {
    // Sends nothing while a request is under way, before the data has arrived, or once the
    // preference records a successful send.
    if (networkTransferInProgress || conversionData.empty() ||
        Preferences::Current().GetInt(CONVERSION_SENT_PREFS_KEY) != 0)
        return;
    const auto request = http->CreateRequest("/appsflyer/conversion");
    request->Form().Add("conversionData", conversionData);
    networkTransferInProgress = true;
    const engine::Handle self = this;
    http->StartAsyncRequest(
        request,
        [self](Http::IResponse&) {
            // Recorded before the handle is tested, so that a success counts even if the component
            // was destroyed while the request ran.
            Preferences::Current().SetInt(CONVERSION_SENT_PREFS_KEY, 1);
            Preferences::Current().TryFlush();
            if (!self) return;
            // Once the data is delivered, later hangar and profile events have nothing left to do
            // here.
            self->subscriptions.Clear();
            self->networkTransferInProgress = false;
        },
        [self](Http::IResponse& response) {
            // The subscriptions and the data are kept, so the next hangar or profile event tries
            // again.
            if (self) self->networkTransferInProgress = false;
            engine::LogError("VequorAppsFlyerTrackerCallbacks: {0}", response.ServerError());
        });
}
