#pragma once

#include <string>

#include "engine/base/Observable.h"

/// A feature's data, which raises change notifications by property name.
class IModelBase {
public:
    virtual ~IModelBase() = default;
    virtual const engine::Stream<std::string>& ModelChangesStream() const = 0;
};
