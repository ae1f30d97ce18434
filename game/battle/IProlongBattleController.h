#pragma once

/// Prolongs battles.
class IProlongBattleController {
public:
    virtual ~IProlongBattleController() = default;
};
