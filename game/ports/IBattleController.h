#pragma once

#include "engine/base/Enum.h"
#include "engine/base/Object.h"

class IVehicleController;

/// The running battle, for the layers below it. Without one its answers are neutral.
class IBattleController {
public:
    ENGINE_NESTED_ENUM(EndBattleCause, Timeouted = 0, Manually = 1, Inactivity = 2, ApplicationPaused = 3,
                       AlreadyInBattle = 4, FinishedTutorial = 5)

    /// From the entry until the battle ends.
    inline static bool PlayerInBattle = false;

    virtual ~IBattleController() = default;
    virtual bool IsOpen() const = 0;                    // the player is in its scene
    virtual double TimeRemaining() const = 0;           // in seconds
    virtual IVehicleController* MyVehicle() const = 0;  // null until the player has spawned
    virtual int MyPlayerId() const = 0;                 // -1 until it is known
    virtual float TimeInBattleStage() const = 0;        // in game time
    virtual float TimeInBattleRealtime() const = 0;     // in room time
    virtual bool IsTeamMode() const = 0;
};
