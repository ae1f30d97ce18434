#pragma once

#include <memory>

#include "engine/services/Constructor.h"

namespace engine {

/// Makes plain objects from run-time arguments and services: `Factory<Platoon, Value>`. Classes that do more,
/// or make components from templates, derive from it or take a Container& themselves.
template <class T, class... Args>
class Factory {
public:
    explicit Factory(Container& scope) : scope(scope) {}
    std::unique_ptr<T> Create(Args... args) const { return Make<T>(scope, std::forward<Args>(args)...); }

protected:
    Container& scope;
};

}  // namespace engine
