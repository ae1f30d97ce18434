// The dependency injection container: which object implements a service, how it is created and how long it
// lives.
//
//     container.Bind<GameData>().FromTemplate("ProjectContextTemplates/GameData").AtStart();
//     container.Bind<IProfile>().To<Profile>().FromTemplate("ProjectContextTemplates/Profile");
//     container.Bind<SceneLauncher>().AtStart();                              // a component on a new object
//     container.Bind<BankModel>().WithInterfaces<IBankModel>().AtStart();     // a plain object
//     container.Bind<IMatchMaker>().To<MatchMaker>().Transient().WhenInjectedInto<MapSelector>();
//     container.Bind<ILogger>().Instance(matchmakerLog).Id("matchmaker");
//     container.Bind<Factory<Platoon, Value>>();                              // makes Platoons from a Value
//     container.DeclareSignal<UIWindowOpenedSignal>();
//
// Plain objects use constructor injection, reflected classes member injection (see engine/base/Services.h).
// Dependency cycles are allowed: an object is created and registered before its members are injected, so a
// constructor should store its services and call them later. Only cycles between constructors cannot be
// resolved.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/services/Binding.h"
#include "engine/services/Constructor.h"
#include "engine/services/Factory.h"
#include "engine/services/Signals.h"

namespace engine {

class NewTree;
class Scene;
class Scope;
template <class T>
class TemplateOf;

/// Bindings that a caller adds to a new scope, before the scope's own installers run.
using ExtraBindings = std::function<void(Container& scope)>;

/// One scope: the project's, a scene's or a vehicle's. It inherits the bindings of its parent scope and may
/// override them. Request `Container&` to create objects at run time.
///
/// The project's is declared before the World, so that it outlives all scene objects.
class Container {
public:
    /// The outermost scope, or one inside `parent`. Scenes and vehicles get theirs from OpenScene and
    /// PlaceWithScope.
    explicit Container(Container* parent = nullptr);
    /// Destroys everything created here, in reverse order.
    ~Container();
    Container(const Container&) = delete;
    Container& operator=(const Container&) = delete;

    // --- Binding

    /// Adds a binding for T; see Binder for how the object is created, who gets it and when.
    template <class T>
    Binder<T> Bind() {
        Binder<T> binder(AddBinding(TypeKey::Of<T>()));
        binder.template AddInterface<T>();
        binder.UseDefaultSource();
        return binder;
    }
    template <class S>
    void DeclareSignal() {
        GetSignals().Declare<S>();
    }

    /// Runs the installers of a template in the built-in content, whose copy stays with this scope.
    void Install(std::string_view resource);

    /// Creates everything bound AtStart, in binding order and dependencies first; then the calls of
    /// Lifecycle.h begin.
    void Start();

    // --- Resolving manually

    /// Throws when nothing is bound, as with every request that is not optional.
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
        return ServiceForm<std::vector<T*>>::Take(
            Resolve(*this, ServiceForm<std::vector<T*>>::Request(), {}));
    }
    Signals& GetSignals();

    // --- Creating objects with injection

    /// A plain object from these arguments and the services that its constructor takes after them.
    template <class T, class... Args>
    std::unique_ptr<T> Make(Args&&... args) {
        return engine::Make<T>(*this, std::forward<Args>(args)...);
    }
    /// A copy of a template at the end of that parent's children, or at the root of the scene. Its hooks run
    /// before this returns, unless it is called while a request is being resolved.
    SceneObject& Create(const Template& prototype, SceneObject* parent = nullptr);
    template <class T>
    T& Create(const TemplateOf<T>& prototype, SceneObject* parent = nullptr) {
        return *Create(*prototype.Asset(), parent).template Get<T>();
    }
    /// The same for a tree that is changed first: `NewTree tree = model.Copy(); tree.Root().SetPose(...);`
    SceneObject& Place(NewTree tree, SceneObject* parent = nullptr);
    /// The same with a scope of its own, which ends with the object. Its installers are components in the
    /// tree.
    SceneObject& PlaceWithScope(NewTree tree, SceneObject* parent, const ExtraBindings& extra = {});
    /// A new component of that object.
    template <class T>
    T& Add(SceneObject& object) {
        return static_cast<T&>(Add(object, T::Class()));
    }
    Component& Add(SceneObject& object, const ClassInfo& componentClass);

    /// Injects the members of an object that was created elsewhere.
    void Inject(Object& object);
    /// The same once this scope starts, for an object of an outer scope that also wants services from here. When
    /// this scope ends, its members are injected from the outer one again. (Its Construct runs each time.)
    void InjectAtStart(Object& object);

    /// Opens a scene of these objects, with a child scope of the project's. Before the first hook runs, its installers
    /// are called, its eager services created and its components injected.
    Scene& OpenScene(std::string_view name, NewTree objects, const ExtraBindings& extra = {},
                     bool additive = false);
    /// The default parent of the objects that this scope creates.
    SceneObject& GetObject();

private:
    friend class ConstructorGuard;
    friend class BuildTransaction;
    friend class Scope;
    friend std::vector<Service> Resolve(Container& container, const ServiceRequest& request,
                                        const Requester& requester);

    Binding& AddBinding(const TypeKey& type);
    template <class T>
    T* Find(const ServiceRequest& request) {
        return ServiceForm<T*>::Take(Resolve(*this, request, {}));
    }

    std::unique_ptr<Scope> scope;
};

}  // namespace engine
