#pragma once

/// The player's stock of one consumable.
class ConsumableProfileData {
public:
    int id = 0;
    int count = 0;
    int deathTime = 0;  // by the client's own time stamps
};
