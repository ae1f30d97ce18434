/*
 * Holds the player's own platoons, taken from the profile, and the joinable ones, requested from
 * the server, and converts platoon ids to and from the text that room players carry. Both lists
 * pass through Replace, which exchanges a list only for different content, so repeated identical
 * data raises no event. Server answers arrive asynchronously; their handlers hold an
 * engine::Handle to the controller and do nothing, not even call back, once it is gone.
 */
#include "game/social/platoons/PlatoonsController.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/rooms/Room.h"
#include "game/app/ILogger.h"
#include "game/model/IProfile.h"
#include "game/server/ShowError.h"
#include "game/social/platoons/PlatoonSettings.h"
#include "game/util/Conversion.h"

using engine::Value;

ENGINE_MEMBERS(PlatoonsController, engine::Component) {
    members.Service(&PlatoonsController::platoonFactory);
    members.Service(&PlatoonsController::settings);
    members.Service(&PlatoonsController::logger);
    members.Service(&PlatoonsController::profile);
    members.Service(&PlatoonsController::http);
    members.Service(&PlatoonsController::messageBox);
}

void PlatoonsController::OnCreate() {
    subscriptions.Add(EventId::ProfileInfoLoadedFromServer,
                      {this, &PlatoonsController::OnProfileInfoLoadedFromServer});
    subscriptions.Add(EventId::AfterHangarInit, {this, &PlatoonsController::AfterHangarInit});
}

std::vector<int> PlatoonsController::MyPlatoonIds() const {
    std::vector<int> ids;
    for (const PlatoonPtr& platoon : myPlatoons)
        ids.push_back(platoon->ID);
    return ids;
}

void PlatoonsController::OnProfileInfoLoadedFromServer(EventId, EventInfo*) {
    // The list is already exchanged when the event fires, so a listener that asks for MyPlatoons
    // gets the new one.
    if (Replace(myPlatoons, profile->MyPlatoonsObjectList(),
                "PlatoonsController.OnProfileInfoLoadedFromServer: MyPlatoons: "))
        myPlatoonsDataChanged();
}

void PlatoonsController::SetPlatoons(const Value& objects) {
    if (Replace(platoons, objects.Items(), "PlatoonsController.GetPlatoonsList: Platoons: "))
        platoonsDataChanged();
}

/// False when the objects describe the same platoons, in whatever order.
bool PlatoonsController::Replace(List& list, std::span<const Value> objects, std::string_view logPrefix) {
    // Reading goes into a separate list, because the present one is still needed for the
    // comparison.
    List read;
    Value logged = Value::List();
    for (const Value& object : objects) {
        PlatoonPtr platoon = platoonFactory->Create(object);
        // An object that yields no platoon is left out of the log as well, which thus shows just
        // what the list holds.
        if (!platoon) continue;
        read.push_back(std::move(platoon));
        logged.Add(object);
    }
    // The platoons themselves are compared, not the pointers. Ids 1, 2 read again as 2, 1 count as
    // unchanged and the old order stays; duplicates count too, so 1, 1 against 1, 2 is a change.
    if (std::ranges::is_permutation(list, read,
                                    [](const PlatoonPtr& a, const PlatoonPtr& b) { return *a == *b; }))
        return false;
    list = std::move(read);
    logger->Verbose("{0}{1}", logPrefix, list.empty() ? "null" : engine::WriteJson(logged));
    return true;
}

void PlatoonsController::GetPlatoonsList() {
    if (!settings->Enabled) return;
    // One handler serves success and failure. A failure goes on as an empty Value instead of
    // returning early, so platoons of an earlier answer are not kept as joinable.
    const auto finish = [self = engine::Handle(this)](Http::IResponse& response) {
        if (!self) return;
        if (response.HaveErrors()) self->logger->Error("Platoons list getting failed.");
        self->SetPlatoons(response.HaveErrors() ? Value() : response.Data()["platoons"]);
    };
    http->StartAsyncRequest(http->CreateRequest("/platoons/get/list"), finish, finish);
}

void PlatoonsController::CreatePlatoon(MapId mapId, std::function<void()> successCallback,
                                       std::function<void()> failCallback) {
    auto request = http->CreateRequest("/platoons/add/platoon");
    request->Form().Add("mapName", engine::NameOf(mapId));
    // The callbacks are captured by value because the answer comes after this method has returned.
    const auto finish = [self = engine::Handle(this), successCallback,
                         failCallback](Http::IResponse& response) {
        if (!self) return;
        if (response.HaveErrors()) {
            self->logger->Error("Platoon creation failed.");
            Http::ShowError(response, *self->http, *self->messageBox);
        } else {
            self->logger->Verbose("Platoon successfully created: {0}", response.Text());
        }
        // failCallback is empty by default, and calling an empty std::function would throw.
        if (const auto& callback = response.HaveErrors() ? failCallback : successCallback) callback();
    };
    http->StartAsyncRequest(request, finish, finish);
}

// No ids give an empty text instead of "[]"; DeserializePlatoonIds reads both as no ids.
std::string PlatoonsController::SerializePlatoonIds(const std::vector<int>& platoonIds) {
    Value list = Value::List();
    for (const int id : platoonIds)
        list.Add(id);
    return platoonIds.empty() ? "" : engine::WriteJson(list);
}

std::vector<int> PlatoonsController::DeserializePlatoonIds(std::string_view idsString) {
    std::vector<int> ids;
    if (idsString.empty()) return ids;
    // Text that is no JSON costs a warning and not an exception, so one player's property cannot
    // break off a count over the whole room. From [17,null,3000000000,42] come 17 and 42: null is
    // passed over silently, and the third entry, too large for 32 bits, is logged.
    try {
        const Value list = engine::ParseJson(idsString, "platoon ids");
        for (const Value& item : list.Items()) {
            if (item.IsNone()) continue;
            if (const std::optional<int> id = ConvertTo<int>(item))
                ids.push_back(*id);
            else
                engine::LogError("A platoon id is no 32-bit integer: {0}", ToText(item));
        }
    } catch (const engine::Error& error) {
        engine::LogWarning("{0}", error.what());
    }
    return ids;
}

std::vector<int> PlatoonsController::PlatoonIdsOf(const engine::RoomPlayer& player) {
    return DeserializePlatoonIds(player.properties["pl"].ToText());
}
