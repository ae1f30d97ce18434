// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IGPGSWrapper.h"

/// No game service of the platform is connected: nobody is signed in.
class GPGSWrapper : public IGPGSWrapper {
public:
    bool IsSignedIn() const override { return false; }
    std::string PlayerId() const override { return {}; }
};
