/*
 * Compares the platoons of friends who wrote in the chat with those stored as seen.
 * CheckNewPlatoons builds newPlatoonIds and sets the flag; SaveLastPlatoonIds then stores that
 * same table, so it depends on the check before it.
 */
#include "game/social/platoons/MyNewPlatoonsHandler.h"

#include <algorithm>

#include "engine/system/Preferences.h"
#include "game/app/ILogger.h"
#include "game/social/platoons/PlatoonsController.h"
#include "game/social/records/Chat.h"

MyNewPlatoonsHandler::MyNewPlatoonsHandler(PlatoonsController& platoonsController, VQ::ILogger& logger)
    : platoonsController(platoonsController), logger(logger) {
    try {
        lastPlatoonIds = LoadIdTable(LAST_PLATOON_IDS_PREFS_KEY);
    } catch (const engine::Error& error) {
        logger.Error(error.what());
    }
}

void MyNewPlatoonsHandler::CheckNewPlatoons(const VQ::Models::FriendsRoom& friendsRoom) {
    // Without messages the previous table and flag stay as they are.
    if (friendsRoom.Messages.empty()) return;
    newPlatoonIds.clear();
    for (const VQ::Models::Message& line : friendsRoom.Messages) {
        for (const PlatoonPtr& platoon : platoonsController.MyPlatoons()) {
            if (platoon->Player->Id == line.Sender->Id) newPlatoonIds.emplace(line.Sender->Id, platoon->ID);
        }
    }
    // New means that some pair of friend and platoon is absent from the seen ones. If 7:3 was
    // seen, 7:4 is new, while an empty table never is.
    isNewPlatoon = !std::ranges::includes(lastPlatoonIds, newPlatoonIds);
    logger.Verbose("Setting IsNewPlatoon to {0}", isNewPlatoon);
    logger.Verbose(
        "{0}(): LastPlatoonIdsPrefs = {1}; lastPlatoonIds = {2}; newPlatoonIds = {3}; IsNewPlatoon: {4}",
        "CheckNewPlatoons", engine::Preferences::Current().GetText(LAST_PLATOON_IDS_PREFS_KEY),
        ToJson(lastPlatoonIds), ToJson(newPlatoonIds), isNewPlatoon);
}

void MyNewPlatoonsHandler::SaveLastPlatoonIds() {
    logger.Verbose("{0}(): lastPlatoonIds = {1}; newPlatoonIds = {2}; IsNewPlatoon: {3}",
                   "SaveLastPlatoonIds", ToJson(lastPlatoonIds), ToJson(newPlatoonIds), isNewPlatoon);
    // The seen table is replaced, not merged, so pairs that the last check did not find are
    // forgotten.
    lastPlatoonIds = newPlatoonIds;
    SaveIdTable(LAST_PLATOON_IDS_PREFS_KEY, lastPlatoonIds);
}
