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

/// The bindings of one container and what was made of them.
class Scope {
public:
    Scope(Container& container, Scope* outer);
    ~Scope();

    std::vector<Service> ResolveRequest(const ServiceRequest& request, const Requester& requester);
    /// Injects the object's members.
    void Fill(Object& object);
    Binding& AddBinding(const TypeKey& type);
    /// Records the object as the binding's instance.
    void Record(Binding& binding, const ServiceInstance& service);

    void MakeAtStart();
    /// Runs the installers among these components, makes what is bound AtStart, then fills the others.
    void StartWith(std::span<Component* const> components);
    /// For all that were made since the last time.
    void CallInitialize();
    void Tick();
    void LateTick();
    void End();

    /// Its own object, or that of the scope around it.
    SceneObject& GetObject();
    /// Attaches the scope to the object that drives its per-frame calls and its disposal.
    void StandOn(SceneObject& object);
    /// Creates a child scope that is attached to that object and freed some time after it.
    Scope& AddInner(SceneObject& object);

    Container& container;
    Scope* const outer;
    Signals signals;
    const std::shared_ptr<BuildContext> work;  // shared by all scopes
    Handle<SceneObject> object;
    Handle<ScopeRunner> runner;  // on that object
    Handle<Scene> scene;         // when it is the scope of one
    bool started = false, ended = false;
    bool left = false;                   // its object was destroyed
    std::vector<Handle<Object>> guests;  // of outer scopes, with services from here
    /// Objects of its scene or vehicle that have no services yet, while it starts.
    std::unordered_set<Component*> waiting;

private:
    friend class BuildTransaction;
    friend struct BuildContext;

    /// The cached injection plan of one class.
    struct Plan {
        struct Part {
            const ServiceMember* member;
            std::vector<std::vector<Service>> resolved;
            bool resolveAgain;  // a transient service is among them
        };
        std::vector<Part> parts;
        std::vector<ObjectId> used;  // stale when one of these is destroyed,
        unsigned version = 0;        // or something was bound since
    };

    std::vector<std::pair<Scope*, Binding*>> Find(const ServiceRequest& request, const Requester& requester);
    std::vector<Binding*> Match(const ServiceRequest& request, const Requester& requester) const;
    Service Provide(Binding& binding, const ServiceRequest& request, const Requester& requester,
                    Scope& asking);
    ServiceInstance MakeService(Binding& binding, const std::string& context);
    void Discard(Binding& binding);
    std::shared_ptr<const Plan> PlanFor(Object& object);
    void PlanPart(Plan& plan, const ServiceMember& member, const Requester& requester);
    unsigned Version() const { return outer ? version + outer->Version() : version; }

    std::vector<std::unique_ptr<Binding>> bindings;
    BindingIndex index;
    std::vector<Binding*> made;               // in the order in which they were ready
    std::vector<std::shared_ptr<void>> kept;  // transient objects that nobody else owns
    std::vector<std::unique_ptr<Container>> inner;
    std::unordered_map<const ClassInfo*, std::shared_ptr<const Plan>> plans;
    unsigned version = 1;
    std::size_t initialized = 0;  // number of entries of `made` that were initialized
};

}  // namespace engine
