// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include <string>

#include "engine/services/Factory.h"

/// The shells of one kind, used again and again.
class ShellPool {
public:
    using Factory = engine::Factory<ShellPool, std::string>;

    explicit ShellPool(std::string shellName) : shellName(std::move(shellName)) {}

    const std::string shellName;
};
