#include "engine/services/Container.h"

#include <algorithm>

namespace engine {

/// What is being made, in all scopes.
struct Container::Work {
    struct Unfilled {
        Container* scope;
        Handle<Object> object;       // none when it has no members to fill
        Binding* binding = nullptr;  // of a service
    };

    int requests = 0;                                   // one inside the other
    int constructors = 0;                               // that run now
    std::vector<Unfilled> unfilled;                     // made while a constructor ran
    std::vector<std::pair<Container*, Binding*>> made;  // since the outermost request began

    /// Once no constructor runs, all that was made gets its services, the needs of others first.
    void FillAll() {
        if (constructors > 0) return;
        for (const Unfilled& next : std::exchange(unfilled, {})) {
            if (next.object) next.scope->Fill(*next.object);
            if (!next.binding) continue;
            next.scope->made.push_back(next.binding);
            if (next.binding->then) next.binding->then(next.binding->made.object);
        }
    }
};

namespace {

/// "IProfile", "ILogger 'http'"
std::string NameOf(const ServiceRequest& request) {
    const std::string name(request.contract.Name());
    return request.id.empty() ? name : name + " '" + request.id + "'";
}
/// "BankModel asks for IProfile"
std::string Question(const ServiceRequest& request, const Asker& asker) {
    const std::string_view who = asker.name.empty() ? "something" : asker.name;
    return std::string(who) + " asks for " + NameOf(request);
}

template <class Call>
void Guard(const char* during, Call call) {
    try {
        call();
    } catch (...) {
        LogCurrentException(during);
    }
}

}  // namespace

std::vector<Service> Ask(Container& scope, const ServiceRequest& request, const Asker& asker) {
    return scope.Answer(request, asker);
}

ConstructorRun::ConstructorRun(Container& scope) : scope(scope) {
    ++scope.work->constructors;
}
ConstructorRun::~ConstructorRun() {
    --scope.work->constructors;
}

Making::Making(Container& scope)
    : scope(scope), madeBefore(scope.work->made.size()), unfilledBefore(scope.work->unfilled.size()) {
    ++scope.work->requests;
}
Making::~Making() {
    if (finished) return;
    Container::Work& work = *scope.work;
    --work.requests;
    work.unfilled.resize(std::min(unfilledBefore, work.unfilled.size()));
    while (work.made.size() > madeBefore) {
        const auto [owner, binding] = work.made.back();
        work.made.pop_back();
        owner->Discard(*binding);
    }
}
void Making::Fill(Object& object) {
    scope.work->unfilled.push_back({&scope, object, nullptr});
    scope.work->FillAll();
}
void Making::Finish() {
    Container::Work& work = *scope.work;
    work.FillAll();
    finished = true;
    if (--work.requests > 0) return;
    for (const auto& [owner, binding] : std::exchange(work.made, {})) {
        if (owner->started) owner->CallInitialize();
    }
}

Container::Container(Container* parent, SceneObject*)
    : parent(parent),
      signals(parent ? &parent->signals : nullptr),
      work(parent ? parent->work : std::make_shared<Work>()) {
    Bind<Container>().Instance(*this);
    Bind<Signals>().Instance(signals);
}

Container::~Container() {
    End();
    plans.clear();  // they share what the services own
    while (!kept.empty())
        kept.pop_back();
    for (; !made.empty(); made.pop_back())
        made.back()->made = {};
}

void Container::Start() {
    for (std::size_t i = 0; i < bindings.size(); ++i) {  // calls after a making may bind more
        if (bindings[i]->atStart) Provide(*bindings[i], {bindings[i]->contracts[0].type}, {}, *this);
    }
    for (const Handle<Object>& guest : guests) {
        if (guest) Inject(*guest);
    }
    started = true;
    CallInitialize();
}

void Container::CallInitialize() {
    while (initialized < made.size()) {
        Initializable* next = made[initialized++]->made.initializable;
        if (next) Guard("a service's start", [&] { next->Initialize(); });
    }
}

void Container::Tick() {
    for (std::size_t i = 0; i < made.size(); ++i) {
        if (Tickable* next = made[i]->made.tickable) Guard("a service's frame", [&] { next->Tick(); });
    }
}
void Container::LateTick() {
    for (std::size_t i = 0; i < made.size(); ++i) {
        if (LateTickable* next = made[i]->made.lateTickable)
            Guard("a service's late frame", [&] { next->LateTick(); });
    }
}

void Container::End() {
    if (std::exchange(ended, true)) return;
    for (std::size_t i = made.size(); i-- > 0;) {
        if (Disposable* next = made[i]->made.disposable) Guard("a service's end", [&] { next->Dispose(); });
    }
    for (const Handle<Object>& guest : guests) {
        if (guest && parent) Guard("a service's return", [&] { parent->Inject(*guest); });
    }
}

Binding& Container::AddBinding(TypeKey type) {
    ++version;
    return *bindings.emplace_back(new Binding(type, index));
}

std::vector<Service> Container::AskByHand(const ServiceRequest& request) {
    return Answer(request, {});
}

std::vector<Service> Container::Answer(const ServiceRequest& request, const Asker& asker) {
    std::vector<Service> answers;
    for (const auto& [scope, binding] : Find(request, asker))
        answers.push_back(scope->Provide(*binding, request, asker, *this));
    return answers;
}

std::vector<std::pair<Container*, Binding*>> Container::Find(const ServiceRequest& request,
                                                             const Asker& asker) {
    std::vector<std::pair<Container*, Binding*>> found;
    for (Container* scope = this; scope; scope = scope->parent) {
        const std::vector<Binding*> matches = scope->Match(request, asker);
        for (std::size_t i = matches.size(); i-- > 0;)
            found.emplace_back(scope, matches[i]);
        if (request.amount == ServiceRequest::Amount::All || found.empty()) continue;
        if (found.size() > 1)
            throw Error(Question(request, asker) + ", but both " + std::string(matches[0]->type.Name()) +
                        " and " + std::string(matches[1]->type.Name()) + " answer");
        return found;
    }
    if (request.amount == ServiceRequest::Amount::One)
        throw Error(Question(request, asker) + ", but nothing is bound to it");
    std::reverse(found.begin(), found.end());  // outermost scope first
    return found;
}

std::vector<Binding*> Container::Match(const ServiceRequest& request, const Asker& asker) const {
    const auto known = index.find(request.contract);
    if (known == index.end()) return {};
    std::vector<Binding*> forAll, forAsker;
    for (Binding* binding : known->second) {
        if (binding->id != request.id) continue;
        if (binding->madeId != ObjectId{} && !Object::Exists(binding->madeId)) continue;
        if (binding->askers.empty()) forAll.push_back(binding);
        for (const auto isAsker : binding->askers) {
            if (!isAsker(asker)) continue;
            forAsker.push_back(binding);
            break;
        }
    }
    return forAsker.empty() ? forAll : forAsker;
}

Service Container::Provide(Binding& binding, const ServiceRequest& request, const Asker& asker,
                           Container& asking) {
    MadeService object = binding.made;
    if (!object.object) {
        if (binding.making)
            throw Error(Question(request, asker) + ", whose constructor waits for it: let one of them ask " +
                        "through its members");
        Making making(*this);
        object = MakeObject(binding);
        if (!binding.transient) {
            binding.made = object;
            if (object.base) binding.madeId = object.base->Id();
            work->made.emplace_back(this, &binding);
        }
        work->unfilled.push_back(
            {this, object.unfilled ? object.base : nullptr, binding.transient ? nullptr : &binding});
        making.Finish();
    }
    if (binding.transient && !request.shared && object.owner) asking.kept.push_back(object.owner);
    const auto contract = std::find_if(binding.contracts.begin(), binding.contracts.end(),
                                       [&](const auto& known) { return known.type == request.contract; });
    return {contract->cast(object.object), object.owner, object.base ? object.base->Id() : ObjectId{}};
}

MadeService Container::MakeObject(Binding& binding) {
    if (binding.source == Binding::Source::None)
        throw Error("nothing says what makes " + std::string(binding.type.Name()));
    struct Running {
        explicit Running(bool& flag) : flag(flag) { flag = true; }
        ~Running() { flag = false; }
        bool& flag;
    } running(binding.making);
    MadeService object = binding.make(*this);
    if (!object.object)
        throw Error("the function that makes " + std::string(binding.type.Name()) + " gave nothing");
    return object;
}

void Container::Discard(Binding& binding) {
    std::erase(made, &binding);
    if (binding.made.disposable) Guard("a service's end", [&] { binding.made.disposable->Dispose(); });
    binding.made = {};
    binding.madeId = {};
    ++version;
}

void Container::Inject(Object& object) {
    Making making(*this);
    making.Fill(object);
    making.Finish();
}

void Container::InjectAtStart(Object& object) {
    guests.emplace_back(object);
}

void Container::Fill(Object& object) {
    const std::shared_ptr<const Plan> plan = PlanFor(object);
    void* const whole = dynamic_cast<void*>(&object);
    for (const Plan::Part& part : plan->parts) {
        if (!part.fresh) {
            part.member->take(whole, part.answers.data());
            continue;
        }
        std::vector<std::vector<Service>> answers;
        for (const ServiceRequest& request : part.member->requests)
            answers.push_back(Answer(request, {object.GetClass().name, {}, &object}));
        part.member->take(whole, answers.data());
    }
}

std::shared_ptr<const Container::Plan> Container::PlanFor(Object& object) {
    const ClassInfo& info = object.GetClass();
    const std::shared_ptr<const Plan>& known = plans[&info];
    const auto exists = [](ObjectId id) { return Object::Exists(id); };
    const unsigned now = Version();
    if (known && known->version == now && std::all_of(known->used.begin(), known->used.end(), exists))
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

void Container::PlanPart(Plan& plan, const ServiceMember& member, const Asker& asker) {
    Plan::Part part{&member, {}, false};
    for (const ServiceRequest& request : member.requests) {
        for (const auto& [scope, binding] : Find(request, asker))
            part.fresh = part.fresh || binding->transient;
    }
    for (std::size_t i = 0; i < member.requests.size() && !part.fresh; ++i) {
        part.answers.push_back(Answer(member.requests[i], asker));
        for (const Service& service : part.answers.back()) {
            if (service.id != ObjectId{}) plan.used.push_back(service.id);
        }
    }
    plan.parts.push_back(std::move(part));
}

unsigned Container::Version() const {
    return parent ? version + parent->Version() : version;
}

}  // namespace engine
