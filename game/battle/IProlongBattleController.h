// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Prolongs battles.
class IProlongBattleController {
public:
    virtual ~IProlongBattleController() = default;
};
