#pragma once

#include "game/services/IGPGSWrapper.h"

/// No game service of the platform is connected: nobody is signed in.
class GPGSWrapper : public IGPGSWrapper {
public:
    bool IsSignedIn() const override { return false; }
    std::string PlayerId() const override { return {}; }
};
