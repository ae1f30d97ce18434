// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Finds the room in which the player's battle takes place.
class IMatchMaker {
public:
    virtual ~IMatchMaker() = default;
};
