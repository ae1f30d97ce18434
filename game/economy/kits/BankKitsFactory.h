// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/model/records/BankKits.h"

namespace BankKits {

class Factory : public IFactory {
public:
    std::shared_ptr<Kit> Get(Type level, std::string_view id, const engine::Value& kitObject) override;
};

}  // namespace BankKits
