#pragma once

#include "engine/scene/Component.h"
#include "engine/services/Container.h"

namespace engine {

/// Binds what a scope offers. It stands among the objects of its scene, vehicle or project template, with its
/// settings in stored fields, and has its own services when it is called.
class Installer : public Component {
    ENGINE_CLASS(Installer)
public:
    virtual void InstallBindings(Container& container) = 0;
};

}  // namespace engine
