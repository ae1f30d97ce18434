#pragma once

#include "engine/base/Enum.h"

/// What a test can make the game server do wrong.
ENGINE_ENUM(Fault, None,
            LostResponses,      // requests are carried out, but their responses are lost
            CrashBeforeCommit,  // the process is killed with SIGKILL inside the next request that writes
            CrashAfterCommit)   // likewise, between its commit and its response
