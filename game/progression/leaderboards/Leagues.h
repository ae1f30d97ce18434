// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Members.h"
#include "game/ports/ILeagues.h"

class Leagues : public ILeagues {
public:
    /// How leagues look.
    struct Settings {
        ENGINE_RECORD(Settings)
    };

    explicit Leagues(const Settings& settings) : settings(settings) {}
    void Load(const engine::Value& options) override;
    bool AnyLeagueAwardAvailable() const { return false; }

    bool Enabled = false;
    engine::Value playerLeagues, clanLeagues;
    const Settings& settings;
};
