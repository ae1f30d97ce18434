/*
 * Resolves service requests along a chain of scopes, creates the services and drives their
 * lifecycle. ResolveRequest lets Find and Match pick the bindings, then Provide reuses a binding's
 * instance or has CreateService make one. New instances are recorded first and queued for member
 * injection in the build context that the chain shares, which is what makes cycles between members
 * possible. StartWith must run before CallInitialize; after that, a ScopeRunner on the scope's
 * object passes on the frames and finally the disposal.
 */
#include "engine/services/Scope.h"

#include <algorithm>

#include "engine/services/BuildContext.h"
#include "engine/services/Components.h"
#include "engine/services/Installer.h"

namespace engine {

/// Ties the life of a scope to a scene object.
class ScopeRunner final : public Component {
    ENGINE_CLASS(ScopeRunner)
public:
    // Dispose does nothing if OnDestroy has called it already. The container is not freed here but
    // in the next Tick of the outer scope, which looks for `isDetached`.
    ~ScopeRunner() override {
        if (!scope) return;
        scope->Dispose();
        scope->isDetached = true;
    }

    Scope* scope = nullptr;  // null when the scope was destroyed first

protected:
    void OnFrame() override {
        if (scope) scope->Tick();
    }
    void OnLateFrame() override {
        if (scope) scope->LateTick();
    }
    void OnDestroy() override {
        if (scope) scope->Dispose();
    }
};

namespace {

/// Without the engine's namespace, as in the reflection registry.
std::string ShortName(std::string_view name) {
    constexpr std::string_view own = "engine::";
    return std::string(name.starts_with(own) ? name.substr(own.size()) : name);
}

/// Logs an exception instead of passing it on.
template <class Call>
void Guard(const char* during, Call call) {
    try {
        call();
    } catch (...) {
        LogCurrentException(during);
    }
}

/// "BankModel asks for ILogger 'http'"
std::string DescribeRequest(const ServiceRequest& request, const Requester& requester) {
    // Requests made by hand, such as Container::Get, pass a requester without a name.
    std::string text = requester.name.empty() ? "the game" : ShortName(requester.name);
    text += " asks for " + ShortName(request.contract.Name());
    if (!request.id.empty()) text += " '" + request.id + "'";
    return text;
}

}  // namespace

// The interface pointers are null where the object does not implement the interface, so callers
// test them first. The deleter keeps the real type, which `void*` has lost.
ServiceInstance ServiceInstance::OwnNew(void* object, void (*deleter)(void*), Object* base,
                                        Initializable* initializable, Tickable* tickable,
                                        LateTickable* lateTickable, Disposable* disposable) {
    return {object,        std::shared_ptr<void>(object, deleter),
            base,          base != nullptr,
            initializable, tickable,
            lateTickable,  disposable};
}

// Adds the binding to the index under this contract too, so one binding can be found by several
// types. The cast turns the untyped object pointer into one to the contract. The first contract
// added is the one that CreateEagerServices asks for.
void Binding::AddContract(const TypeKey& contract, void* (*cast)(void* object)) {
    contracts.push_back({contract, cast});
    index[contract].push_back(this);
}

void Binding::SetFactory(ServiceInstance (*function)(Container&)) {
    factory = function;
}

// The outermost scope makes the build context and the inner ones take it over, so nesting depth
// and pending injections are tracked across scopes.
Scope::Scope(Container& container, Scope* outer)
    : container(container),
      outer(outer),
      signals(outer ? &outer->signals : nullptr),
      build(outer ? outer->build : std::make_shared<BuildContext>()) {}

Scope::~Scope() {
    // Comes first, because Dispose methods may still use any service.
    Dispose();
    // The runner can outlive this scope and must not call into it.
    if (runner) runner->scope = nullptr;
    // Only the outermost scope made its object itself, in GetObject; the others were attached to
    // one that belongs to a scene or vehicle.
    if (!outer && object) object->DestroyNow();
    // Inner scopes go before the services below, which their own services may refer to.
    inner.clear();
    plans.clear();  // they hold shared pointers to services
    while (!transients.empty())
        transients.pop_back();
    // `created` has dependencies first, so going backwards destroys a service before those that it
    // depends on.
    for (; !created.empty(); created.pop_back())
        created.back()->instance = {};
}

Binding& Scope::AddBinding(const TypeKey& type) {
    // Makes the cached plans stale, also those of inner scopes, since Version adds up the numbers
    // of all outer scopes.
    ++version;
    return *bindings.emplace_back(new Binding(type, index));
}

// --- Resolution

std::vector<Service> Scope::ResolveRequest(const ServiceRequest& request, const Requester& requester) {
    std::vector<Service> resolved;
    // The scope that holds the binding creates the service, while this one, which was asked, keeps
    // a transient alive.
    for (const auto& [scope, binding] : Find(request, requester))
        resolved.push_back(scope->Provide(*binding, request, requester, *this));
    return resolved;
}

std::vector<std::pair<Scope*, Binding*>> Scope::Find(const ServiceRequest& request,
                                                     const Requester& requester) {
    std::vector<std::pair<Scope*, Binding*>> found;
    // For a single service the search ends at the first scope with a match, so an inner binding
    // overrides an outer one. Two matches within one scope are an error.
    for (Scope* scope = this; scope; scope = scope->outer) {
        const std::vector<Binding*> matches = scope->Match(request, requester);
        // Added backwards because the whole list is reversed at the end: outer A, B and inner C, D
        // are collected as D, C, B, A and returned as A, B, C, D.
        for (std::size_t i = matches.size(); i-- > 0;)
            found.emplace_back(scope, matches[i]);
        if (request.amount == ServiceRequest::Amount::All || found.empty()) continue;
        if (found.size() > 1)
            throw Error(DescribeRequest(request, requester) + ", but both " +
                        ShortName(matches[0]->type.Name()) + " and " + ShortName(matches[1]->type.Name()) +
                        " are bound to it");
        return found;
    }
    if (request.amount == ServiceRequest::Amount::One)
        throw Error(DescribeRequest(request, requester) + ", but nothing is bound to it");
    std::reverse(found.begin(), found.end());  // outermost scope first
    return found;
}

// Bindings limited to certain requesters win over general ones, which are returned only when none
// of the limited ones fits. The id must be equal, so a request without an id does not find a
// binding that has one.
std::vector<Binding*> Scope::Match(const ServiceRequest& request, const Requester& requester) const {
    const auto found = index.find(request.contract);
    if (found == index.end()) return {};
    std::vector<Binding*> forAll, forRequester;
    for (Binding* binding : found->second) {
        if (binding->id != request.id || binding->IsDestroyed()) continue;
        if (binding->requesters.empty()) forAll.push_back(binding);
        for (const auto isRequester : binding->requesters) {
            if (!isRequester(requester)) continue;
            forRequester.push_back(binding);
            // One matching condition is enough; going on could add the binding twice.
            break;
        }
    }
    return forRequester.empty() ? forAll : forRequester;
}

Service Scope::Provide(Binding& binding, const ServiceRequest& request, const Requester& requester,
                       Scope& requestingScope) {
    ServiceInstance service = binding.instance;
    // Transient bindings get here on each request, since Record does not store their instance.
    if (!service.object) {
        if (binding.isConstructing)
            throw Error(DescribeRequest(request, requester) +
                        ", whose constructor depends on it: use member injection in one of them");
        if (isDisposed) throw Error(DescribeRequest(request, requester) + ", but that scope has ended");
        // A cycle of transients through their members is not caught by `isConstructing`, which is
        // false again once the constructor returns. It would create objects without end, so the
        // depth is limited.
        if (build->depth == BuildContext::kMaxDepth)
            throw Error(DescribeRequest(request, requester) +
                        ", and its transient dependencies recurse endlessly");
        BuildTransaction transaction(container);
        service = CreateService(binding, DescribeRequest(request, requester));
        transaction.Finish();
    }
    // A requester that did not ask for shared ownership gets a bare pointer, so the requesting
    // scope holds the object until it ends itself.
    if (binding.transient && !request.shared && service.owner)
        requestingScope.transients.push_back(service.owner);
    // Found in any case: AddContract enters a type in the index and in `contracts` together.
    const auto contract = std::find_if(binding.contracts.begin(), binding.contracts.end(),
                                       [&](const auto& found) { return found.type == request.contract; });
    return {contract->cast(service.object), service.owner, service.base ? service.base->Id() : ObjectId{}};
}

ServiceInstance Scope::CreateService(Binding& binding, const std::string& context) {
    BuildContext::Pending pending{this, &binding};
    binding.isConstructing = true;
    try {
        pending.service =
            binding.factory ? binding.factory(container) : CreateComponent(*this, binding, context, pending);
    } catch (...) {
        // Without this reset, a later attempt would be reported as a constructor cycle.
        binding.isConstructing = false;
        throw;
    }
    binding.isConstructing = false;
    const ServiceInstance service = pending.service;
    if (!service.object) throw Error(context + ", but its factory returned null");
    // Recorded before its members are injected, so that a dependency which asks for this service
    // gets the same object instead of a second one.
    Record(binding, service);
    build->toInject.push_back(std::move(pending));
    return service;
}

// Transient services are left out and so get none of the lifecycle calls, which go through the
// recorded instances. A second call for the same binding changes nothing.
void Scope::Record(Binding& binding, const ServiceInstance& service) {
    if (binding.transient || binding.instance.object) return;
    binding.instance = service;
    if (service.base) binding.instanceId = service.base->Id();
    build->created.emplace_back(this, &binding);
}

// Takes back a recorded service, so that the next request creates a new one. Raising the version
// drops the plans that still point to the old one.
void Scope::Discard(Binding& binding) {
    std::erase(created, &binding);
    if (binding.instance.disposable)
        Guard("disposing of a service", [&] { binding.instance.disposable->Dispose(); });
    binding.instance = {};
    binding.instanceId = {};
    ++version;
}

// --- Member injection

void Scope::Inject(Object& object) {
    // Holds its own reference to the plan: resolving below can inject another object of this class
    // and replace the cached one.
    const std::shared_ptr<const Plan> plan = PlanFor(object);
    for (const Plan::Member& planned : plan->members) {
        if (!planned.resolveAgain) {
            planned.member->take(&object, planned.resolved.data());
            continue;
        }
        std::vector<std::vector<Service>> resolved;
        for (const ServiceRequest& request : planned.member->requests)
            resolved.push_back(ResolveRequest(request, {object.GetClass().name, {}, &object}));
        planned.member->take(&object, resolved.data());
    }
}

// Plans are kept per class, so that further objects of a class skip the search. A plan is reused
// while no binding was added or discarded in this scope or an outer one, and all scene objects and
// components it points to still exist.
std::shared_ptr<const Scope::Plan> Scope::PlanFor(Object& object) {
    const ClassInfo& info = object.GetClass();
    const std::shared_ptr<const Plan>& found = plans[&info];
    // Read before planning: if a service created on the way adds a binding, the plan is already
    // stale and is made again next time.
    const unsigned now = Version();
    if (found && found->version == now &&
        std::all_of(found->used.begin(), found->used.end(), &Object::Exists))
        return found;

    auto plan = std::make_shared<Plan>();
    plan->version = now;
    // Members of base classes are injected before those of derived ones.
    std::vector<const ClassInfo*> basesFirst;
    for (const ClassInfo* type = &info; type; type = type->base)
        basesFirst.insert(basesFirst.begin(), type);
    for (const ClassInfo* type : basesFirst) {
        for (const ServiceMember& member : type->services)
            PlanMember(*plan, member, {info.name, {}, &object});
    }
    return plans[&info] = plan;
}

// The first loop only searches and creates nothing. If one of the requests leads to a transient
// binding, nothing is resolved here and Inject resolves all of the member's requests for each
// object; otherwise objects of the class would share one transient.
void Scope::PlanMember(Plan& plan, const ServiceMember& member, const Requester& requester) {
    Plan::Member planned{&member, {}, false};
    for (const ServiceRequest& request : member.requests) {
        for (const auto& [scope, binding] : Find(request, requester))
            planned.resolveAgain = planned.resolveAgain || binding->transient;
    }
    for (std::size_t i = 0; i < member.requests.size() && !planned.resolveAgain; ++i) {
        planned.resolved.push_back(ResolveRequest(member.requests[i], requester));
        for (const Service& service : planned.resolved.back()) {
            if (service.id != ObjectId{}) plan.used.push_back(service.id);
        }
    }
    plan.members.push_back(std::move(planned));
}

// --- Lifecycle

void Scope::CreateEagerServices() {
    for (std::size_t i = 0; i < bindings.size(); ++i) {  // a new service may add bindings
        // Goes to the binding directly, without Match, so its id and requester conditions play no
        // part.
        if (bindings[i]->atStart) Provide(*bindings[i], {bindings[i]->contracts[0].type}, {}, *this);
    }
}

void Scope::StartWith(std::span<Component* const> components) {
    // An entry is erased before its injection, so each component is injected once, even if it is
    // an installer or was reached earlier during the start.
    uninjected.insert(components.begin(), components.end());
    const auto inject = [&](Component& component) {
        if (uninjected.erase(&component) > 0) Inject(component);
    };
    // An installer can use what those before it have bound. All bindings must be in place before
    // the first eager service is created.
    for (Component* component : components) {
        if (auto* installer = dynamic_cast<Installer*>(component)) {
            inject(*installer);
            installer->InstallBindings(container);
        }
    }
    CreateEagerServices();
    for (Component* component : components)
        inject(*component);
    for (const Handle<Object>& target : injectedAtStart) {
        if (target) Inject(*target);
    }
}

void Scope::CallInitialize() {
    isStarted = true;
    // The position is kept between calls: after 3 services, the next call starts with the fourth.
    // It moves on before Initialize runs, so one that throws is not tried again.
    while (!isDisposed && initialized < created.size()) {  // Initialize may dispose of the scope
        Initializable* next = created[initialized++]->instance.initializable;
        if (next) Guard("initializing a service", [&] { next->Initialize(); });
    }
}

void Scope::Tick() {
    std::erase_if(inner, [](const auto& container) { return container->scope->isDetached; });
    // Goes by index and checks `isDisposed` each time, because a service may create others or end
    // the scope during its Tick.
    for (std::size_t i = 0; !isDisposed && i < created.size(); ++i) {
        if (Tickable* next = created[i]->instance.tickable) Guard("ticking a service", [&] { next->Tick(); });
    }
}
void Scope::LateTick() {
    for (std::size_t i = 0; !isDisposed && i < created.size(); ++i) {
        if (LateTickable* next = created[i]->instance.lateTickable)
            Guard("late-ticking a service", [&] { next->LateTick(); });
    }
}

void Scope::AttachTo(SceneObject& root) {
    object = root;
    root.Add(ScopeRunner::Class(), [&](Component& added) {
        runner = static_cast<ScopeRunner&>(added);
        runner->scope = this;
    });
}

SceneObject& Scope::GetObject() {
    if (object) return *object;
    // A handle that was set but is empty now means that the object was destroyed. One that was
    // never set means that the scope has none of its own and uses the outer one's.
    if (outer && !object.IsUnset()) throw Error("the scope has ended with its object and can create nothing");
    if (outer) return outer->GetObject();
    SceneObject& root = SceneObject::Create("Services");
    root.KeepAcrossScenes();
    AttachTo(root);
    return root;
}

Scope& Scope::AddInner(SceneObject& root) {
    Container& added = *inner.emplace_back(std::make_unique<Container>(&container));
    added.scope->AttachTo(root);
    return *added.scope;
}

void Scope::Dispose() {
    // Set before the calls, so that a service which ends the scope again from its Dispose does not
    // start a second round.
    if (std::exchange(isDisposed, true)) return;
    // The instances stay in place until the destructor, so services can still call each other
    // here.
    for (std::size_t i = created.size(); i-- > 0;) {
        if (Disposable* next = created[i]->instance.disposable)
            Guard("disposing of a service", [&] { next->Dispose(); });
    }
    // These objects outlive the scope and must not keep pointers to its services.
    for (const Handle<Object>& target : injectedAtStart) {
        if (target && outer) Guard("injecting from the outer scope again", [&] { outer->Inject(*target); });
    }
}

}  // namespace engine

ENGINE_MEMBERS(engine::ScopeRunner, engine::Component) {}
ENGINE_MEMBERS(engine::Installer, engine::Component) {}
