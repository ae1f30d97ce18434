/*
 * Stores matchmaker rules and special countries if they are lists; otherwise the previous value
 * stays, with an error logged for rules.
 */
#include "game/battle/MatchmakerSettings.h"

#include "engine/base/Log.h"

void MatchmakerSettings::SetMatchmakerRules(const engine::Value& newRules) {
    if (newRules.IsList())
        rules = newRules;
    else
        engine::LogError("No matchmaker rules loaded!");
}
void MatchmakerSettings::SetSpecialCountries(const engine::Value& countries) {
    if (countries.IsList()) specialCountries = countries;
}
