#pragma once

#include "engine/base/Enum.h"

/// What a test can make the game server do wrong.
ENGINE_ENUM(Fault, None,
            LostResponses,      // requests are carried out, but their responses are lost
            LateResponse,       // the next response waits until the fault ends, and later ones overtake it
            CrashBeforeCommit,  // the process is killed with SIGKILL inside the next request that writes
            CrashAfterCommit)   // likewise, between its commit and its response
