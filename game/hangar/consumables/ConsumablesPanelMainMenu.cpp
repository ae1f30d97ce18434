/*
 * Destroys its scene object once the hangar has started if the profile doesn't show both required
 * tutorials as done.
 */
#include "game/hangar/consumables/ConsumablesPanelMainMenu.h"

#include "engine/scene/SceneObject.h"
#include "game/model/IProfile.h"

ENGINE_MEMBERS(ConsumablesPanelMainMenu, engine::Component) {
    members.Service(&ConsumablesPanelMainMenu::profile);
}

void ConsumablesPanelMainMenu::OnCreate() {
    subscriptions.Add(EventId::AfterHangarInit, {this, &ConsumablesPanelMainMenu::UpdateElements});
}

void ConsumablesPanelMainMenu::UpdateElements(EventId, EventInfo*) {
    const auto isDone = [&](std::string_view tutorial) {
        // Find gives null for a tutorial without a record, which counts the same as one recorded
        // as false.
        const bool* done = profile->AccomplishedTutorials().Find(tutorial);
        return done && *done;
    };
    if (!isDone("vehicleUpgrade") || !isDone("buyCamouflage")) GetObject().Destroy();
}
