#include "engine/services/BuildContext.h"

namespace engine {

void BuildContext::FillAll() {
    if (constructors > 0) return;
    for (Fresh& next : std::exchange(unfilled, {})) {
        if (next.service.unfilled) next.scope->Fill(*next.service.base);
        for (Component* component : next.tree.Components())
            next.scope->Fill(*component);
        if (Binding* binding = next.binding) {
            if (!binding->transient) next.scope->made.push_back(binding);
            if (binding->then) binding->then(next.service.object);
        }
        if (!next.tree.Roots().empty()) unplaced.push_back(std::move(next));
    }
}

void BuildContext::PlaceAll() {
    // Hooks may make and place more, which then comes first.
    while (!unplaced.empty()) {
        Fresh next = std::move(unplaced.front());
        unplaced.erase(unplaced.begin());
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
    return Resolve(scope, request, {requester.Name(), requester});
}

ConstructorRun::ConstructorRun(Container& scope) : scope(scope) {
    ++scope.scope->work->constructors;
}
ConstructorRun::~ConstructorRun() {
    --scope.scope->work->constructors;
}

BuildTransaction::BuildTransaction(Container& scope)
    : work(scope.scope->work),
      madeBefore(work->made.size()),
      unfilledBefore(work->unfilled.size()),
      unplacedBefore(work->unplaced.size()) {
    ++work->requests;
}

BuildTransaction::~BuildTransaction() {
    if (finished) return;
    --work->requests;
    const auto cut = [](auto& list, std::size_t size) {
        if (list.size() > size) list.erase(list.begin() + static_cast<std::ptrdiff_t>(size), list.end());
    };
    while (work->made.size() > madeBefore) {
        const auto [scope, binding] = work->made.back();
        work->made.pop_back();
        scope->Discard(*binding);
    }
    cut(work->unfilled, unfilledBefore);
    cut(work->unplaced, unplacedBefore);
}

void BuildTransaction::Add(Container& scope, Object& object) {
    ServiceInstance made = ServiceInstance::Borrow(&object);
    made.unfilled = true;
    work->unfilled.push_back({scope.scope.get(), nullptr, made});
}

void BuildTransaction::Finish() {
    work->FillAll();
    finished = true;
    if (--work->requests > 0) return;
    const auto made = std::exchange(work->made, {});
    work->PlaceAll();
    for (const auto& [scope, binding] : made) {
        if (scope->started) scope->CallInitialize();
    }
}

}  // namespace engine
