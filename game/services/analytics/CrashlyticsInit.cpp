/*
 * Checks the crash reporter's dependencies and then attaches the player's details to it. The check
 * sets `isReady` on the main thread, while the hangar and profile events call SetUserData, which
 * does nothing until that flag is set.
 */
#include "game/services/analytics/CrashlyticsInit.h"

#include "engine/base/Log.h"
#include "engine/scene/Workers.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/server/IManager.h"
#include "game/services/analytics/ReportingClients.h"

ENGINE_MEMBERS(CrashlyticsInit, engine::Component) {
    members.OptionalService(&CrashlyticsInit::client);
    members.Service(&CrashlyticsInit::profile);
    members.Service(&CrashlyticsInit::gameData);
    members.Service(&CrashlyticsInit::http);
}

void CrashlyticsInit::OnCreate() {
    // Without a client there are no subscriptions either, so SetUserData is not called and can use
    // `client` untested.
    if (!client) return;
    client->CheckAndFixDependencies([self = engine::Handle(this)](DependencyStatus status) {
        engine::RunOnMainThread([self, status] {
            if (status != DependencyStatus::Available)
                return engine::LogError("Could not resolve the dependencies of the crash reporter: {0}",
                                        status);
            if (self) self->isReady = true;
        });
    });
    for (const EventId id : {EventId::AfterHangarInit, EventId::ProfileInfoLoadedFromServer})
        subscriptions.Add(id, {this, &CrashlyticsInit::SetUserData});
}

void CrashlyticsInit::SetUserData(EventId, EventInfo*) {
    // An event that arrives before the check has finished is skipped; the next one sets the
    // details. Each later event sets them again, which picks up a changed nickname or region.
    if (!isReady) return;
    client->SetUserId(std::to_string(profile->ID()));
    client->SetCustomKey("Nickname", profile->PlayerName());
    client->SetCustomKey("Region", engine::NameOf(http->Region()));
    client->SetCustomKey("Version", gameData->GetBundleVersion());
}
