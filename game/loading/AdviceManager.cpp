/*
 * Picks a random tip number and turns it into localized text, preferring the variant that names
 * the player's keys where there is a keyboard and such a text exists.
 */
#include "game/loading/AdviceManager.h"

#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/ui/input/KeyNames.h"
#include "game/ui/input/KeymapActions.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/CollectionExtensions.h"

ENGINE_MEMBERS(AdviceManager, engine::Component) {
    members.Field("advices", &AdviceManager::advices);
}

std::string AdviceManager::GetRandomAdvice() const {
    if (advices.empty()) {
        engine::LogError("Can't get advice, some var not defined. advices = not null, advices.Count = 0");
        return {};
    }
    const std::string number = std::to_string(CollectionExtensions::GetRandomItem(advices));
    const std::string withKeys = "adviceKey_" + number;
    // With number 3, adviceKey_3 is tried first; a mobile platform or a missing text leads to
    // advice_3, which takes no key names.
    if (GameData::IsMobilePlatform() || !Localizer::HasText(withKeys))
        return Localizer::GetText("advice_" + number);
    using namespace KeymapActions;
    // Asks for the binding at the moment of the call, so a tip shows the keys as currently
    // assigned.
    const auto key = [](engine::ActionName action) {
        return KeyName(engine::InputPlayer::Get().KeyFor(action));
    };
    return Localizer::GetText(withKeys, key(USE_CONSUMABLE_1), key(USE_CONSUMABLE_2), key(USE_CONSUMABLE_3),
                              key(ZOOM));
}
