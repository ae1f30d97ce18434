// The state of the resolution in progress, shared by all scopes. Internal to engine/services.
#pragma once

#include <utility>
#include <vector>

#include "engine/services/Scope.h"

namespace engine {

struct BuildContext {
    /// A new object that still has to be injected or added to the scene.
    struct Pending {
        Scope* scope;
        Binding* binding = nullptr;  // when it is a service
        ServiceInstance service = {};
        NewTree tree = {};                // not in a scene yet
        Handle<SceneObject> parent = {};  // its future parent; null for the root of the scope's scene
    };

    static constexpr int kMaxDepth = 500;              // recursion limit
    int depth = 0;                                     // of nested requests
    int constructors = 0;                              // currently running
    std::vector<Pending> toInject;                     // created while a constructor ran
    std::vector<Pending> toPlace;                      // since the outermost request began
    std::vector<std::pair<Scope*, Binding*>> created;  // since then, for a rollback

    /// Unless a constructor is running, injects all new objects, dependencies first.
    void InjectAll();
    /// Adds all new objects to their scenes, where their hooks run.
    void PlaceAll();
};

}  // namespace engine
