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
    ~ScopeRunner() override {
        if (!scope) return;
        scope->End();
        scope->left = true;
    }

    Scope* scope = nullptr;  // null when that went first

protected:
    void OnFrame() override {
        if (scope) scope->Tick();
    }
    void OnLateFrame() override {
        if (scope) scope->LateTick();
    }
    void OnDestroy() override {
        if (scope) scope->End();
    }
};

namespace {

/// As the members of a class are named: the engine's own go without their namespace.
std::string ShortName(std::string_view name) {
    constexpr std::string_view own = "engine::";
    return std::string(name.starts_with(own) ? name.substr(own.size()) : name);
}

/// "BankModel asks for ILogger 'http'"
std::string DescribeRequest(const ServiceRequest& request, const Requester& requester) {
    std::string text = requester.name.empty() ? "the game" : ShortName(requester.name);
    text += " asks for " + ShortName(request.contract.Name());
    if (!request.id.empty()) text += " '" + request.id + "'";
    return text;
}

}  // namespace

ServiceInstance ServiceInstance::OwnNew(void* object, void (*end)(void*), Object* base,
                                        Initializable* initializable, Tickable* tickable,
                                        LateTickable* lateTickable, Disposable* disposable) {
    return {object,        std::shared_ptr<void>(object, end),
            base,          base != nullptr,
            initializable, tickable,
            lateTickable,  disposable};
}

void Binding::AddContract(const TypeKey& contract, void* (*cast)(void* object)) {
    contracts.push_back({contract, cast});
    index[contract].push_back(this);
}

void Binding::MakeWith(ServiceInstance (*function)(Container&)) {
    make = function;
}

Scope::Scope(Container& container, Scope* outer)
    : container(container),
      outer(outer),
      signals(outer ? &outer->signals : nullptr),
      work(outer ? outer->work : std::make_shared<BuildContext>()) {}

Scope::~Scope() {
    End();
    if (runner) runner->scope = nullptr;
    if (!outer && object) object->DestroyNow();
    inner.clear();
    plans.clear();  // they share what the services own
    while (!kept.empty())
        kept.pop_back();
    for (; !made.empty(); made.pop_back())
        made.back()->made = {};
}

Binding& Scope::AddBinding(const TypeKey& type) {
    ++version;
    return *bindings.emplace_back(new Binding(type, index));
}

// --- Answers

std::vector<Service> Scope::ResolveRequest(const ServiceRequest& request, const Requester& requester) {
    std::vector<Service> resolved;
    for (const auto& [scope, binding] : Find(request, requester))
        resolved.push_back(scope->Provide(*binding, request, requester, *this));
    return resolved;
}

std::vector<std::pair<Scope*, Binding*>> Scope::Find(const ServiceRequest& request,
                                                     const Requester& requester) {
    std::vector<std::pair<Scope*, Binding*>> found;
    for (Scope* scope = this; scope; scope = scope->outer) {
        const std::vector<Binding*> matches = scope->Match(request, requester);
        for (std::size_t i = matches.size(); i-- > 0;)
            found.emplace_back(scope, matches[i]);
        if (request.amount == ServiceRequest::Amount::All || found.empty()) continue;
        if (found.size() > 1)
            throw Error(DescribeRequest(request, requester) + ", but both " +
                        ShortName(matches[0]->type.Name()) + " and " + ShortName(matches[1]->type.Name()) +
                        " answer");
        return found;
    }
    if (request.amount == ServiceRequest::Amount::One)
        throw Error(DescribeRequest(request, requester) + ", but nothing is bound to it");
    std::reverse(found.begin(), found.end());  // outermost scope first
    return found;
}

std::vector<Binding*> Scope::Match(const ServiceRequest& request, const Requester& requester) const {
    const auto known = index.find(request.contract);
    if (known == index.end()) return {};
    std::vector<Binding*> forAll, forRequester;
    for (Binding* binding : known->second) {
        if (binding->id != request.id || binding->HasGone()) continue;
        if (binding->requesters.empty()) forAll.push_back(binding);
        for (const auto isRequester : binding->requesters) {
            if (!isRequester(requester)) continue;
            forRequester.push_back(binding);
            break;
        }
    }
    return forRequester.empty() ? forAll : forRequester;
}

Service Scope::Provide(Binding& binding, const ServiceRequest& request, const Requester& requester,
                       Scope& asking) {
    ServiceInstance service = binding.made;
    if (!service.object) {
        if (binding.making)
            throw Error(DescribeRequest(request, requester) +
                        ", whose constructor waits for it: let one of them ask " + "through its members");
        if (ended) throw Error(DescribeRequest(request, requester) + ", but that scope has ended");
        if (work->requests == BuildContext::kMaxRequests)
            throw Error(DescribeRequest(request, requester) +
                        ", and each new one asks for others without end");
        BuildTransaction making(container);
        service = MakeService(binding, DescribeRequest(request, requester));
        making.Finish();
    }
    if (binding.transient && !request.shared && service.owner) asking.kept.push_back(service.owner);
    const auto contract = std::find_if(binding.contracts.begin(), binding.contracts.end(),
                                       [&](const auto& known) { return known.type == request.contract; });
    return {contract->cast(service.object), service.owner, service.base ? service.base->Id() : ObjectId{}};
}

ServiceInstance Scope::MakeService(Binding& binding, const std::string& context) {
    BuildContext::Fresh fresh{this, &binding};
    binding.making = true;
    try {
        fresh.service =
            binding.make ? binding.make(container) : MakeComponent(*this, binding, context, fresh);
    } catch (...) {
        binding.making = false;
        throw;
    }
    binding.making = false;
    const ServiceInstance service = fresh.service;
    if (!service.object) throw Error(context + ", but its binding gives nothing");
    Record(binding, service);
    work->unfilled.push_back(std::move(fresh));
    return service;
}

void Scope::Record(Binding& binding, const ServiceInstance& service) {
    if (binding.transient || binding.made.object) return;
    binding.made = service;
    if (service.base) binding.madeId = service.base->Id();
    work->made.emplace_back(this, &binding);
}

void Scope::Discard(Binding& binding) {
    std::erase(made, &binding);
    if (binding.made.disposable) Guard("a service's end", [&] { binding.made.disposable->Dispose(); });
    binding.made = {};
    binding.madeId = {};
    ++version;
}

// --- Member injection

void Scope::Fill(Object& object) {
    const std::shared_ptr<const Plan> plan = PlanFor(object);
    for (const Plan::Part& part : plan->parts) {
        if (!part.resolveAgain) {
            part.member->take(&object, part.resolved.data());
            continue;
        }
        std::vector<std::vector<Service>> resolved;
        for (const ServiceRequest& request : part.member->requests)
            resolved.push_back(ResolveRequest(request, {object.GetClass().name, {}, &object}));
        part.member->take(&object, resolved.data());
    }
}

std::shared_ptr<const Scope::Plan> Scope::PlanFor(Object& object) {
    const ClassInfo& info = object.GetClass();
    const std::shared_ptr<const Plan>& known = plans[&info];
    const unsigned now = Version();
    if (known && known->version == now &&
        std::all_of(known->used.begin(), known->used.end(), &Object::Exists))
        return known;

    auto plan = std::make_shared<Plan>();
    plan->version = now;
    std::vector<const ClassInfo*> basesFirst;
    for (const ClassInfo* part = &info; part; part = part->base)
        basesFirst.insert(basesFirst.begin(), part);
    for (const ClassInfo* part : basesFirst) {
        for (const ServiceMember& member : part->services)
            PlanPart(*plan, member, {info.name, {}, &object});
    }
    return plans[&info] = plan;
}

void Scope::PlanPart(Plan& plan, const ServiceMember& member, const Requester& requester) {
    Plan::Part part{&member, {}, false};
    for (const ServiceRequest& request : member.requests) {
        for (const auto& [scope, binding] : Find(request, requester))
            part.resolveAgain = part.resolveAgain || binding->transient;
    }
    for (std::size_t i = 0; i < member.requests.size() && !part.resolveAgain; ++i) {
        part.resolved.push_back(ResolveRequest(member.requests[i], requester));
        for (const Service& service : part.resolved.back()) {
            if (service.id != ObjectId{}) plan.used.push_back(service.id);
        }
    }
    plan.parts.push_back(std::move(part));
}

// --- Life

void Scope::MakeAtStart() {
    for (std::size_t i = 0; i < bindings.size(); ++i) {  // what is made may bind more
        if (bindings[i]->atStart) Provide(*bindings[i], {bindings[i]->contracts[0].type}, {}, *this);
    }
}

void Scope::StartWith(std::span<Component* const> components) {
    waiting.insert(components.begin(), components.end());
    const auto fill = [&](Component& component) {
        if (waiting.erase(&component) > 0) Fill(component);
    };
    for (Component* component : components) {
        if (auto* installer = dynamic_cast<Installer*>(component)) {
            fill(*installer);
            installer->InstallBindings(container);
        }
    }
    MakeAtStart();
    for (Component* component : components)
        fill(*component);
    for (const Handle<Object>& guest : guests) {
        if (guest) Fill(*guest);
    }
}

void Scope::CallInitialize() {
    started = true;
    while (!ended && initialized < made.size()) {  // what they do may end the scope
        Initializable* next = made[initialized++]->made.initializable;
        if (next) Guard("a service's start", [&] { next->Initialize(); });
    }
}

void Scope::Tick() {
    std::erase_if(inner, [](const auto& container) { return container->scope->left; });
    for (std::size_t i = 0; !ended && i < made.size(); ++i) {
        if (Tickable* next = made[i]->made.tickable) Guard("a service's frame", [&] { next->Tick(); });
    }
}
void Scope::LateTick() {
    for (std::size_t i = 0; !ended && i < made.size(); ++i) {
        if (LateTickable* next = made[i]->made.lateTickable)
            Guard("a service's late frame", [&] { next->LateTick(); });
    }
}

void Scope::StandOn(SceneObject& top) {
    object = top;
    top.Add(ScopeRunner::Class(), [&](Component& added) {
        runner = static_cast<ScopeRunner&>(added);
        runner->scope = this;
    });
}

SceneObject& Scope::GetObject() {
    if (object) return *object;
    if (outer && !object.IsUnset())
        throw Error("a scope has ended with its object, and makes nothing any more");
    if (outer) return outer->GetObject();
    SceneObject& top = SceneObject::Create("Services");
    top.KeepAcrossScenes();
    StandOn(top);
    return top;
}

Scope& Scope::AddInner(SceneObject& top) {
    Container& added = *inner.emplace_back(std::make_unique<Container>(&container));
    added.scope->StandOn(top);
    return *added.scope;
}

void Scope::End() {
    if (std::exchange(ended, true)) return;
    for (std::size_t i = made.size(); i-- > 0;) {
        if (Disposable* next = made[i]->made.disposable) Guard("a service's end", [&] { next->Dispose(); });
    }
    for (const Handle<Object>& guest : guests) {
        if (guest && outer) Guard("the return of services", [&] { outer->Fill(*guest); });
    }
}

}  // namespace engine

ENGINE_MEMBERS(engine::ScopeRunner, engine::Component) {}
ENGINE_MEMBERS(engine::Installer, engine::Component) {}
