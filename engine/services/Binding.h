// A Container's record of one service, and the fluent API with which installers configure it.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/Members.h"
#include "engine/services/Constructor.h"
#include "engine/services/Lifecycle.h"

namespace engine {

class Component;
class SceneObject;
class Template;

/// Casts the object to that class or interface, or returns null. `exact` means that its dynamic type is T.
template <class Target, bool exact = false, class T>
Target* TryCast(T* object) {
    if constexpr (std::is_convertible_v<T*, Target*>)
        return object;
    else if constexpr (std::is_polymorphic_v<T> && !exact)
        return dynamic_cast<Target*>(object);
    else
        return nullptr;
}

/// A type-erased service object, with its lifecycle interfaces.
struct ServiceInstance {
    void* object = nullptr;       // as the binding's concrete class
    std::shared_ptr<void> owner;  // empty when something else owns it
    Object* base = nullptr;       // set when it derives from Object
    bool needsInjection = false;
    Initializable* initializable = nullptr;
    Tickable* tickable = nullptr;
    LateTickable* lateTickable = nullptr;
    Disposable* disposable = nullptr;

    /// An object that the scope creates and destroys.
    template <class T>
    static ServiceInstance Own(std::shared_ptr<T> object) {
        ServiceInstance result = Borrow(object.get(), object);
        result.initializable = TryCast<Initializable>(object.get());
        result.tickable = TryCast<Tickable>(object.get());
        result.lateTickable = TryCast<LateTickable>(object.get());
        result.disposable = TryCast<Disposable>(object.get());
        return result;
    }
    /// Like Own, but not a template, which keeps the code generated for each binding small.
    static ServiceInstance OwnNew(void* object, void (*deleter)(void*), Object* base,
                                  Initializable* initializable, Tickable* tickable,
                                  LateTickable* lateTickable, Disposable* disposable);
    /// An object that is owned elsewhere.
    template <class T>
    static ServiceInstance Borrow(T* object, std::shared_ptr<void> owner = nullptr) {
        ServiceInstance result;
        result.object = const_cast<std::remove_const_t<T>*>(object);
        result.owner = std::move(owner);
        result.base = TryCast<Object>(object);
        return result;
    }
};

/// Creates a T by constructor injection.
template <class T>
ServiceInstance CreatePlainObject(Container& scope) {
    T* const object = New<T>(scope);
    const auto deleter = [](void* owned) { delete static_cast<T*>(owned); };
    return ServiceInstance::OwnNew(object, deleter, TryCast<Object, true>(object),
                                   TryCast<Initializable, true>(object), TryCast<Tickable, true>(object),
                                   TryCast<LateTickable, true>(object), TryCast<Disposable, true>(object));
}

struct Binding;
using BindingIndex = std::unordered_map<TypeKey, std::vector<Binding*>>;

/// One binding. Installers write it through a Binder.
struct Binding {
    enum class Source { NewObject, OwnObject, Template, Scene };
    struct Contract {
        TypeKey type;
        void* (*cast)(void* object);
    };

    Binding(TypeKey type, BindingIndex& index) : type(type), index(index) {}

    TypeKey type;  // the concrete class
    BindingIndex& index;
    std::vector<Contract> contracts;
    std::string id;
    std::vector<bool (*)(const Requester&)> requesters;  // if any, the binding is restricted to these
    bool atStart = false, transient = false;

    // How it is created: a factory function, or for components a source.
    std::function<ServiceInstance(Container&)> factory;
    const ClassInfo* component = nullptr;
    Source source = Source::NewObject;
    ServiceInstance (*fromComponent)(Component&) = nullptr;
    std::string name;  // of the template or of the new scene object
    std::shared_ptr<Template> prototype;
    Handle<SceneObject> parent;
    bool atRoot = false;
    std::function<void(void* object)> onCreated;

    // Run-time state
    ServiceInstance instance;
    ObjectId instanceId;          // set when it derives from Object; not resolved once destroyed
    bool isConstructing = false;  // detects constructor cycles

    void AddContract(const TypeKey& contract, void* (*cast)(void* object));
    void SetFactory(ServiceInstance (*function)(Container&));
    bool IsDestroyed() const { return instanceId != ObjectId{} && !Object::Exists(instanceId); }
};

/// Configures how a service is created and who gets it. `T` is the object's class. By default a plain object
/// is created by constructor injection, and a component on a new scene object.
template <class T>
class Binder {
public:
    explicit Binder(Binding& binding) : binding(binding) {}

    /// The class that implements the contract; call it right after Bind.
    template <class U>
    Binder<U> To() const {
        static_assert(std::is_convertible_v<U*, T*>, "the class must implement the contract");
        binding.type = TypeKey::Of<U>();
        binding.contracts[0].cast = &Binder<U>::template Cast<T>;
        binding.factory = {};
        Binder<U> binder(binding);
        binder.UseDefaultSource();
        return binder;
    }
    /// Also binds these interfaces to the same object.
    template <class... Contracts>
    const Binder& WithInterfaces() const {
        (AddInterface<Contracts>(), ...);
        return *this;
    }
    /// Makes it a named binding, resolved only by requests for this id.
    const Binder& Id(std::string_view id) const {
        binding.id = id;
        return *this;
    }
    /// Restricts it to these requesters: components of such a class or interface, or plain objects of exactly
    /// this class. For them it takes precedence over the general binding.
    template <class... Requesters>
    const Binder& WhenInjectedInto() const {
        (binding.requesters.push_back(&IsRequester<Requesters>), ...);
        return *this;
    }
    /// A new object for each request. A requester that takes it as std::shared_ptr owns it; otherwise it ends
    /// with the requester's scope.
    const Binder& Transient() const {
        binding.transient = true;
        return *this;
    }
    /// Created eagerly when the scope starts, in binding order, instead of on the first request.
    const Binder& AtStart() const {
        binding.atStart = true;
        return *this;
    }
    /// Runs after the object was created and injected, before its hooks.
    const Binder& Then(std::function<void(T&)> call) const {
        binding.onCreated = [call = std::move(call)](void* object) { call(*static_cast<T*>(object)); };
        return *this;
    }

    // --- Plain objects

    /// The first arguments of its constructor; services follow them.
    template <class... Args>
    const Binder& Arguments(Args... args) const {
        return UseFactory([args...](Container& scope) {
            ServiceInstance result = ServiceInstance::Own(std::shared_ptr<T>(Construct<T>(scope, args...)));
            result.needsInjection = result.base != nullptr;
            return result;
        });
    }
    /// An existing object: borrowed, shared, or moved into the container.
    const Binder& Instance(T& object) const {
        if (const Object* base = TryCast<Object>(&object)) binding.instanceId = base->Id();
        return UseFactory([object = &object](Container&) { return ServiceInstance::Borrow(object); });
    }
    const Binder& Instance(std::shared_ptr<T> object) const {
        return UseFactory([object = std::move(object)](Container&) {
            return ServiceInstance::Borrow(object.get(), object);
        });
    }
    const Binder& Instance(T&& value) const
        requires std::is_move_constructible_v<T>
    {
        return Instance(std::make_shared<T>(std::move(value)));
    }
    /// Uses what the function returns: a reference or pointer to something owned elsewhere, or a smart
    /// pointer.
    template <class Function>
    const Binder& From(Function function) const {
        return UseFactory([function = std::move(function)](Container& scope) {
            using Result = std::invoke_result_t<Function, Container&>;
            if constexpr (std::is_lvalue_reference_v<Result>)
                return ServiceInstance::Borrow<T>(&function(scope));
            else if constexpr (std::is_pointer_v<Result>)
                return ServiceInstance::Borrow<T>(function(scope));
            else
                return ServiceInstance::Own(std::shared_ptr<T>(function(scope)));
        });
    }

    // --- Components. By default the scope parents what it creates to its own object.

    /// On a new scene object of that name.
    const Binder& OnNewObject(std::string_view name) const {
        return FromComponent(Binding::Source::NewObject, name);
    }
    /// Added to the scope's own object, or found there.
    const Binder& OnOwnObject() const { return FromComponent(Binding::Source::OwnObject); }
    /// Found on the copy of a template: one that the content names, or a given one.
    const Binder& FromTemplate(std::string_view name) const {
        return FromComponent(Binding::Source::Template, name);
    }
    const Binder& FromTemplate(std::shared_ptr<Template> prototype) const {
        binding.prototype = std::move(prototype);
        return FromComponent(Binding::Source::Template);
    }
    /// Found among the scene's objects, inactive ones too.
    const Binder& FromScene() const { return FromComponent(Binding::Source::Scene); }
    const Binder& Under(SceneObject& parent) const {
        binding.parent = parent;
        return *this;
    }
    const Binder& AtRoot() const {
        binding.atRoot = true;
        return *this;
    }

private:
    friend class Container;
    template <class U>
    friend class Binder;

    template <class C>
    static void* Cast(void* object) {
        return static_cast<C*>(static_cast<T*>(object));
    }
    template <class C>
    void AddInterface() const {
        static_assert(std::is_convertible_v<T*, C*>, "the class must implement the contract");
        binding.AddContract(TypeKey::Of<C>(), &Cast<C>);
    }
    void UseDefaultSource() const {
        if constexpr (std::is_base_of_v<Component, T>)
            FromComponent(Binding::Source::NewObject);
        else if constexpr (kServiceCount<T> >= 0)
            binding.SetFactory(&CreatePlainObject<T>);
    }
    template <class Function>
    const Binder& UseFactory(Function factory) const {
        binding.factory = std::move(factory);
        return *this;
    }
    const Binder& FromComponent(Binding::Source source, std::string_view name = {}) const {
        static_assert(std::is_base_of_v<Component, T>, "only components live on scene objects");
        binding.factory = {};
        binding.source = source;
        binding.name = name;
        binding.component = &T::Class();
        binding.fromComponent = [](Component& component) {
            return ServiceInstance::Borrow(static_cast<T*>(&component));
        };
        return *this;
    }
    template <class A>
    static bool IsRequester(const Requester& requester) {
        if constexpr (std::is_polymorphic_v<A>) {
            if (requester.object) return dynamic_cast<const A*>(requester.object) != nullptr;
        }
        return requester.type == TypeKey::Of<A>();
    }

    Binding& binding;
};

}  // namespace engine
