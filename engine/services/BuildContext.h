// The state of the resolution in progress, shared by all scopes. Internal to engine/services.
#pragma once

#include <utility>
#include <vector>

#include "engine/services/Scope.h"

namespace engine {

struct BuildContext {
    /// A new object that still has to be injected or added to the scene.
    struct Fresh {
        Scope* scope;
        Binding* binding = nullptr;  // when it is a service
        ServiceInstance service = {};
        NewTree tree = {};                // not in a scene yet
        Handle<SceneObject> parent = {};  // its future parent; null for the root of the scope's scene
    };

    static constexpr int kMaxRequests = 500;        // recursion limit
    int requests = 0;                               // nesting depth
    int constructors = 0;                           // currently running
    std::vector<Fresh> unfilled;                    // made while a constructor ran
    std::vector<Fresh> unplaced;                    // since the outermost request began
    std::vector<std::pair<Scope*, Binding*>> made;  // since then

    /// Unless a constructor is running, injects all new objects, dependencies first.
    void FillAll();
    /// Adds all new objects to their scenes, where their hooks run.
    void PlaceAll();
};

template <class Call>
void Guard(const char* during, Call call) {
    try {
        call();
    } catch (...) {
        LogCurrentException(during);
    }
}

}  // namespace engine
