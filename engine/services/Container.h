// Says who answers when a class asks for a service, how that object is made and how long it lives.
//
//     container.Bind<GameData>().FromTemplate("ProjectContextTemplates/GameData").AtStart();
//     container.Bind<IProfile>().To<Profile>().FromTemplate("ProjectContextTemplates/Profile");
//     container.Bind<SceneLauncher>().AtStart();                           // a component, on a new scene
//     object container.Bind<BankModel>().WithInterfaces<IBankModel>().AtStart();  // a plain object
//     container.Bind<IMatchMaker>().To<PlatoonMatchMaker>().Transient().WhenInjectedInto<PlatoonMapSelectorItem>();
//     container.Bind<ILogger>().Instance(matchmakerLog).Id("matchmaker");
//     container.BindFactory<Platoon, Value>();                             // Factory<Platoon, Value>
//     container.DeclareSignal<UIWindowOpenedSignal>();
//
// Plain objects ask in the parameters of their constructor, everything that has members through these
// (engine/base/Services.h tells how). Services may need each other in circles: an object is made and known
// before its members are filled, so a constructor stores what it gets and calls it later. Only constructors
// that ask for each other can't be satisfied.
#pragma once

#include <memory>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/services/Binding.h"
#include "engine/services/Constructor.h"
#include "engine/services/Factory.h"
#include "engine/services/Signals.h"

namespace engine {

/// One scope: the project's, a scene's or a vehicle's. It sees the bindings of the scope around it, which
/// never sees its own, and its bindings go first. Ask for `Container&` to make things at run time.
class Container {
public:
    /// A scope inside `parent`, or the outermost one. Scene objects that it makes come under `object`.
    explicit Container(Container* parent = nullptr, SceneObject* object = nullptr);
    /// Ends all that was made here, last made first.
    ~Container();
    Container(const Container&) = delete;
    Container& operator=(const Container&) = delete;

    // --- Who answers

    /// Requests for T; see Binder for how the object is made, who gets it and when.
    template <class T>
    Binder<T> Bind() {
        Binder<T> binder(AddBinding(TypeKey::Of<T>()));
        binder.template Answer<T>();
        binder.MakeAsUsual();
        return binder;
    }
    /// A Factory<T, Args...>, which makes plain objects from these arguments and services.
    template <class T, class... Args>
    void BindFactory() {
        Bind<Factory<T, Args...>>();
    }
    template <class S>
    void DeclareSignal() {
        signals.Declare<S>();
    }

    /// Makes all that is bound AtStart, in the order of the bindings and its needs first; then the start
    /// calls.
    void Start();
    /// The calls of each frame; a scope with an object of its own runs them by itself.
    void Tick();
    void LateTick();
    /// The end calls, last made first. All services still stand until the scope itself ends.
    void End();

    // --- Asking by hand

    /// An Error when nothing is bound, as with every request that is not optional.
    template <class T>
    T& Get(std::string_view id = {}) {
        return *Find<T>(ServiceRequest{TypeKey::Of<T>(), std::string(id)});
    }
    /// Null when nothing is bound.
    template <class T>
    T* Find(std::string_view id = {}) {
        return Find<T>(ServiceRequest{TypeKey::Of<T>(), std::string(id), ServiceRequest::Amount::OneOrNone});
    }
    /// All that are bound, those of outer scopes first, else in the order of their bindings.
    template <class T>
    std::vector<T*> GetAll() {
        return ServiceForm<std::vector<T*>>::Take(AskByHand(ServiceForm<std::vector<T*>>::Request()));
    }
    template <class T>
    std::shared_ptr<T> GetShared() {
        return ServiceForm<std::shared_ptr<T>>::Take(AskByHand(ServiceForm<std::shared_ptr<T>>::Request()));
    }
    Signals& GetSignals() { return signals; }

    // --- Making objects that get their services from here

    /// A plain object from these arguments and the services that its constructor takes after them.
    template <class T, class... Args>
    std::unique_ptr<T> Make(Args&&... args) {
        return engine::Make<T>(*this, std::forward<Args>(args)...);
    }
    /// Fills the members that ask for services, in an object that was made elsewhere.
    void Inject(Object& object);
    /// The same once this scope starts, for an object of an outer scope that also wants services from here.
    /// When this scope ends, its members are filled from the outer one again.
    void InjectAtStart(Object& object);

private:
    friend class ConstructorRun;
    friend class Making;
    friend std::vector<Service> Ask(Container& scope, const ServiceRequest& request, const Asker& asker);
    struct Work;

    /// How the members of one class are filled from here. Found out once, then used for every object.
    struct Plan {
        struct Part {
            const ServiceMember* member;
            std::vector<std::vector<Service>> answers;
            bool fresh = false;  // a transient service is among them: ask each time
        };
        std::vector<Part> parts;
        std::vector<ObjectId> used;  // the plan is old when one of them has gone
        unsigned version = 0;
    };

    template <class T>
    T* Find(const ServiceRequest& request) {
        return ServiceForm<T*>::Take(AskByHand(request));
    }
    std::vector<Service> AskByHand(const ServiceRequest& request);
    Binding& AddBinding(TypeKey type);

    std::vector<Service> Answer(const ServiceRequest& request, const Asker& asker);
    std::vector<std::pair<Container*, Binding*>> Find(const ServiceRequest& request, const Asker& asker);
    std::vector<Binding*> Match(const ServiceRequest& request, const Asker& asker) const;
    Service Provide(Binding& binding, const ServiceRequest& request, const Asker& asker, Container& asking);
    MadeService MakeObject(Binding& binding);
    void Discard(Binding& binding);
    void Fill(Object& object);
    std::shared_ptr<const Plan> PlanFor(Object& object);
    void PlanPart(Plan& plan, const ServiceMember& member, const Asker& asker);
    unsigned Version() const;
    void CallInitialize();

    Container* const parent;
    Signals signals;
    const std::shared_ptr<Work> work;  // of all scopes together
    std::vector<std::unique_ptr<Binding>> bindings;
    BindingIndex index;
    std::vector<Binding*> made;               // in the order in which they were ready
    std::vector<std::shared_ptr<void>> kept;  // transient objects that nobody else owns
    std::vector<Handle<Object>> guests;       // of outer scopes, with services from here
    std::unordered_map<const ClassInfo*, std::shared_ptr<const Plan>> plans;
    unsigned version = 1;         // grows with each binding: older plans don't hold
    std::size_t initialized = 0;  // so many of `made` had their start call
    bool started = false, ended = false;
};

}  // namespace engine
