/*
 * Hands out bot names in turn from a list that the caller keeps, and makes up numbered names. The
 * order of the list is the only record of whose turn it is.
 */
#include "game/bots/BotNameRotation.h"

#include "game/battle/BattleController.h"
#include "game/model/GameData.h"
#include "game/ui/localization/Localizer.h"

namespace {

bool CheckBotNameForUnique(std::string_view name) {
    // Before there is a vehicle list, every name counts as free.
    return !BattleController::vehicles || !BattleController::vehicles->ContainsVehicleName(name);
}

}  // namespace

std::optional<BotName> GetName(BotNames& names, bool uniqueForBattle) {
    for (std::size_t tried = 0; tried < names.size(); ++tried) {
        // Rotating first sends rejected names to the back too: {A, B, C} with A taken yields B and
        // leaves {C, A, B}.
        std::ranges::rotate(names, names.begin() + 1);
        if (!uniqueForBattle || CheckBotNameForUnique(names.back().name)) return names.back();
    }
    return std::nullopt;
}

BotNames GetDummyNames(bool isBattleTutorial) {
    constexpr int kTutorialBots = 4;
    const std::string base = Localizer::GetText("tutorialBotName");
    BotNames names;
    for (int number = 1; number <= (isBattleTutorial ? kTutorialBots : GameData::maxPlayers); ++number)
        names.push_back({engine::Format("{0} {1}", base, number), "xx"});
    return names;
}
