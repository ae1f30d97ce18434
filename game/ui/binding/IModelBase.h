#pragma once

#include <string>

#include "engine/base/Observable.h"

/// A feature's data, which announces the names of its changed properties.
class IModelBase {
public:
    virtual ~IModelBase() = default;
    virtual const engine::Stream<std::string>& ModelChangesStream() const = 0;
};
