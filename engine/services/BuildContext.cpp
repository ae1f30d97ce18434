/*
 * Carries new objects through injection, placement and initialization, and undoes what an
 * unfinished transaction leaves behind. InjectAll empties toInject and passes entries with a scene
 * tree on to toPlace, which PlaceAll empties. Nested transactions share these lists and counters,
 * so only the outermost Finish places objects and calls initializers.
 */
#include "engine/services/BuildContext.h"

namespace engine {

void BuildContext::InjectAll() {
    if (constructors > 0) return;
    // The list is swapped out first, so that whatever injection queues cannot invalidate this
    // loop.
    for (Pending& next : std::exchange(toInject, {})) {
        if (next.service.needsInjection) next.scope->Inject(*next.service.base);
        for (Component* component : next.tree.Components())
            next.scope->Inject(*component);
        if (Binding* binding = next.binding) {
            if (!binding->transient) next.scope->created.push_back(binding);
            if (binding->onCreated) binding->onCreated(next.service.object);
        }
        if (!next.tree.Roots().empty()) toPlace.push_back(std::move(next));
    }
}

void BuildContext::PlaceAll() {
    // Hooks may create and place further objects, so the list can change meanwhile.
    while (!toPlace.empty()) {
        Pending next = std::move(toPlace.front());
        toPlace.erase(toPlace.begin());
        if (!next.parent && next.scope->scene)
            next.tree.Place(*next.scope->scene);
        else
            next.tree.Place(next.parent.Get());
    }
}

void* AnyServiceParameter::Get(const TypeKey& contract, ServiceRequest::Amount amount) const {
    const std::vector<Service> resolved = Get(ServiceRequest{contract, {}, amount});
    return resolved.empty() ? nullptr : resolved[0].object;
}
std::vector<Service> AnyServiceParameter::Get(const ServiceRequest& request) const {
    // The requester is passed by type, with a null object, because its constructor is still
    // running; WhenInjectedInto then matches only its exact class.
    return Resolve(scope, request, {requester.Name(), requester});
}

ConstructorGuard::ConstructorGuard(Container& scope) : scope(scope) {
    // While A's constructor receives a new B, the count goes 1, 2, 1, 0; until it is 0 again,
    // InjectAll leaves B queued.
    ++scope.scope->build->constructors;
}
ConstructorGuard::~ConstructorGuard() {
    --scope.scope->build->constructors;
}

BuildTransaction::BuildTransaction(Container& scope)
    : build(scope.scope->build),
      createdBefore(build->created.size()),
      toInjectBefore(build->toInject.size()),
      toPlaceBefore(build->toPlace.size()) {
    ++build->depth;
}

BuildTransaction::~BuildTransaction() {
    if (finished) return;
    --build->depth;
    const auto truncate = [](auto& list, std::size_t size) {
        if (list.size() > size) list.erase(list.begin() + static_cast<std::ptrdiff_t>(size), list.end());
    };
    // Newest first: with createdBefore 2 and five entries, the fifth, fourth and third are
    // discarded.
    while (build->created.size() > createdBefore) {
        const auto [scope, binding] = build->created.back();
        build->created.pop_back();
        scope->Discard(*binding);
    }
    truncate(build->toInject, toInjectBefore);
    truncate(build->toPlace, toPlaceBefore);
}

void BuildTransaction::Add(Container& scope, Object& object) {
    ServiceInstance service = ServiceInstance::Borrow(&object);
    service.needsInjection = true;
    build->toInject.push_back({scope.scope.get(), nullptr, service});
}

void BuildTransaction::Finish() {
    build->InjectAll();
    // Set only after InjectAll, so that an exception there still causes the rollback.
    finished = true;
    if (--build->depth > 0) return;
    // Taken out before PlaceAll, because hooks may open transactions that use this list
    // themselves.
    const auto created = std::exchange(build->created, {});
    build->PlaceAll();
    for (const auto& [scope, binding] : created) {
        if (scope->isStarted) scope->CallInitialize();
    }
}

}  // namespace engine
