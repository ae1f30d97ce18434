// How a request fails.
#pragma once

#include "game/server/Error.h"

/// Thrown by a request that is not allowed: all of its changes are rolled back, and the client gets the error code.
struct Refusal {
    Http::Error error = Http::Error::InternalInvalidParameters;
    bool isBanned = false;  // the response carries "banned", on which the client quits
};

/// Refuses the request unless the condition holds.
inline void Require(bool condition, Http::Error error = Http::Error::InternalInvalidParameters) {
    if (!condition) throw Refusal{error};
}
