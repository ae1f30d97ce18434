#pragma once

#include "game/battle/IMatchmakerSettings.h"

class MatchmakerSettings : public IMatchmakerSettings {
public:
    void SetMatchmakerRules(const engine::Value& rules) override;
    void SetSpecialCountries(const engine::Value& countries) override;

    engine::Value rules = engine::Value::List();
    engine::Value specialCountries = engine::Value::List();
};
