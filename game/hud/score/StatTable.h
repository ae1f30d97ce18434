// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "game/battle/score/PlayerStat.h"

/// The score table of a battle.
class StatTable : public engine::Component {
public:
    ENGINE_NESTED_ENUM(TableState, AfterDeath = 0, Quit = 1, BattleEnd = 2, ExitWaiting = 3, None = 4)

    inline static int MyVehicleRank = 0;
    inline static bool IsEnoughPlayers = false;
    inline static engine::Handle<StatTable> instance;
    inline static engine::Event<> OnStopRespawnCounter;

    static void Show(const PlayerStats&, int, TableState) {}
    static void Hide() {}
    static void Refresh(const PlayerStats&) {}
    static bool OnScreen() { return false; }
    static bool ChangeVisibilityAllowed() { return false; }
    void OnQuitCancelClick() {}
};
