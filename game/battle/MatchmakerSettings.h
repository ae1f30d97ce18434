// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IMatchmakerSettings.h"

class MatchmakerSettings : public IMatchmakerSettings {
public:
    void SetMatchmakerRules(const engine::Value& rules) override;
    void SetSpecialCountries(const engine::Value& countries) override;

    engine::Value rules = engine::Value::List();
    engine::Value specialCountries = engine::Value::List();
};
