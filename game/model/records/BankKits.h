// The kits that the bank offers, by player level.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Enum.h"
#include "engine/base/Value.h"

namespace BankKits {

ENGINE_ENUM(Type, Newbie = 0, Pro = 1)

class Kit {
public:
    virtual ~Kit() = default;
    virtual const std::string& ID() const = 0;
};

class IFactory {
public:
    virtual ~IFactory() = default;
    /// The kit described in the profile; null for an unknown one.
    virtual std::shared_ptr<Kit> Get(Type level, std::string_view id, const engine::Value& kitObject) = 0;
};

}  // namespace BankKits
