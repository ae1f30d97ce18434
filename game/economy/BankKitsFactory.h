/*
 * Declares the factory that makes a kit from its level, id and data.
 */
#pragma once

#include "game/economy/BankKits.h"

namespace BankKits {

class Factory : public IFactory {
public:
    std::shared_ptr<Kit> Get(Type level, std::string_view id, const engine::Value& kitObject) override;
};

}  // namespace BankKits
