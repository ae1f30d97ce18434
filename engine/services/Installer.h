#pragma once

#include "engine/scene/Component.h"
#include "engine/services/Container.h"

namespace engine {

/// Adds a scope's bindings. It is a component of its scene, vehicle or project template, keeps its settings
/// in stored fields, and is injected before it is called.
class Installer : public Component {
    ENGINE_CLASS(Installer)
public:
    virtual void InstallBindings(Container& container) = 0;
};

}  // namespace engine
