// How a Container works. Internal to engine/services.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/content/Template.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"

namespace engine {

class ScopeRunner;

/// The bindings of one container and the services created from them.
class Scope {
public:
    Scope(Container& container, Scope* outer);
    ~Scope();

    std::vector<Service> ResolveRequest(const ServiceRequest& request, const Requester& requester);
    /// Injects the object's members.
    void Inject(Object& object);
    Binding& AddBinding(const TypeKey& type);
    /// Records the object as the binding's instance.
    void Record(Binding& binding, const ServiceInstance& service);

    void CreateEagerServices();
    /// Runs the installers among these components, creates what is bound AtStart, then injects the others.
    void StartWith(std::span<Component* const> components);
    /// Initializes the services that were created since the last call.
    void CallInitialize();
    void Tick();
    void LateTick();
    void Dispose();

    /// Its own object, or else the outer scope's.
    SceneObject& GetObject();
    /// Attaches the scope to the object that drives its per-frame calls and its disposal.
    void AttachTo(SceneObject& object);
    /// Creates a child scope that is attached to that object and freed some time after it.
    Scope& AddInner(SceneObject& object);

    Container& container;
    Scope* const outer;
    Signals signals;
    const std::shared_ptr<BuildContext> build;  // shared by all scopes
    Handle<SceneObject> object;
    Handle<ScopeRunner> runner;  // on that object
    Handle<Scene> scene;         // set for a scene's scope
    bool isStarted = false, isDisposed = false;
    bool isDetached = false;                      // its object was destroyed
    std::vector<Handle<Object>> injectedAtStart;  // objects of outer scopes; see Container::InjectAtStart
    /// During the start: the components of its scene or vehicle that were not injected yet.
    std::unordered_set<Component*> uninjected;

private:
    friend class BuildTransaction;
    friend struct BuildContext;

    /// The cached injection plan of one class.
    struct Plan {
        struct Member {
            const ServiceMember* member;
            std::vector<std::vector<Service>> resolved;
            bool resolveAgain;  // a transient service is among them
        };
        std::vector<Member> members;
        std::vector<ObjectId> used;  // stale when one of these is destroyed,
        unsigned version = 0;        // or something was bound since
    };

    std::vector<std::pair<Scope*, Binding*>> Find(const ServiceRequest& request, const Requester& requester);
    std::vector<Binding*> Match(const ServiceRequest& request, const Requester& requester) const;
    Service Provide(Binding& binding, const ServiceRequest& request, const Requester& requester,
                    Scope& requestingScope);
    ServiceInstance CreateService(Binding& binding, const std::string& context);
    void Discard(Binding& binding);
    std::shared_ptr<const Plan> PlanFor(Object& object);
    void PlanMember(Plan& plan, const ServiceMember& member, const Requester& requester);
    unsigned Version() const { return outer ? version + outer->Version() : version; }

    std::vector<std::unique_ptr<Binding>> bindings;
    BindingIndex index;
    std::vector<Binding*> created;                  // dependencies first
    std::vector<std::shared_ptr<void>> transients;  // transient objects that nobody else owns
    std::vector<std::unique_ptr<Container>> inner;
    std::unordered_map<const ClassInfo*, std::shared_ptr<const Plan>> plans;
    unsigned version = 1;
    std::size_t initialized = 0;  // number of entries of `created` that were initialized
};

}  // namespace engine
