// What the scopes are making right now. Only the sources of engine/services include this.
#pragma once

#include <utility>
#include <vector>

#include "engine/services/Scope.h"

namespace engine {

struct BuildContext {
    /// Something made that has no services yet, or waits for its place in the scene.
    struct Fresh {
        Scope* scope;
        Binding* binding = nullptr;  // when it is a service
        ServiceInstance service = {};
        NewTree tree = {};                // what stands in no scene yet,
        Handle<SceneObject> parent = {};  // and where it will stand; none is the root of the scope's scene
    };

    static constexpr int kMaxRequests = 500;       // far from the end of the stack
    int requests = 0;                               // one inside the other
    int constructors = 0;                           // that run now
    std::vector<Fresh> unfilled;                    // made while a constructor ran
    std::vector<Fresh> unplaced;                    // since the outermost request began
    std::vector<std::pair<Scope*, Binding*>> made;  // since then

    /// Unless a constructor runs, gives services to all that was made, and first to what these need.
    void FillAll();
    /// Puts all that was made into its scene, where its hooks run.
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
