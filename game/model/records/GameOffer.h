#pragma once

#include <string>

#include "game/model/Price.h"

namespace Vequor::Offers {

/// Another title of the family, with a reward for installing it.
struct GameOffer {
    std::string id;
    bool enabled = false;
    std::string name;
    std::string bundleId;  // its package on the device
    std::string url;       // its page in the store
    VQ::Price award;
};

}  // namespace Vequor::Offers
