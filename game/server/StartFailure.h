// Why the game server can't start. It is the program's exit code, so that the game can say it in the player's language.
#pragma once

#include "engine/base/Enum.h"
#include "engine/base/Object.h"

// clang-format off
ENGINE_ENUM(StartFailure,
    Other = 1,
    PortInUse = 3,
    DataDamaged = 4,     // and there is no good copy
    DataUnreadable = 5,  // for now: the disk or the rights fail
    DiskFull = 6)
// clang-format on

struct StartError : engine::Error {
    StartError(StartFailure failure, const std::string& text) : Error(text), failure(failure) {}
    StartFailure failure;
};
