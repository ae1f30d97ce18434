// One registry of what classes offer by name. Scenes, templates, bindings, remote calls, the container and
// configured buttons all reach classes through it, and packing the content checks every name against it.
//
//     class ServerChooser : public engine::Component {         // ServerChooser.h
//         ENGINE_CLASS(ServerChooser)
//         ...
//     };
//
//     ENGINE_MEMBERS(ServerChooser, engine::Component) {       // ServerChooser.cpp, outside of any namespace
//         members.Field("list", &ServerChooser::list);
//         members.Operation("OnServerClick", &ServerChooser::OnServerClick);
//         members.Service(&ServerChooser::profile);
//     }
#pragma once

#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/base/Fields.h"
#include "engine/base/Object.h"
#include "engine/base/Services.h"
#include "engine/base/Value.h"

namespace engine {

class ClassInfo;

/// A stored field: content fills it, and a template's copy takes it over.
struct FieldMember {
    std::string name;
    const FieldType* type;
    std::ptrdiff_t offset;  // from the start of the object

    void* In(void* object) const { return static_cast<char*>(object) + offset; }
    const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};

/// A public operation that configured buttons, bindings and remote calls may run.
struct OperationMember {
    std::string name;
    std::vector<const FieldType*> parameters;
    /// Arguments point to values of exactly the parameters' types; the result is none for void.
    std::function<Value(void* object, void* const* arguments)> call;
};

/// A value that is read, and perhaps written, by name; its changes are announced under this name.
struct PropertyMember {
    std::string name;
    const FieldType* type;
    std::function<void(const void* object, void* out)> get;
    std::function<void(void* object, const void* value)> set;  // empty when it can only be read
};

/// A list of calls that content fills and that bindings listen to.
struct EventMember {
    std::string name;
    std::ptrdiff_t offset;
    std::type_index type;
};

/// An operation that is run again when one of its triggers fires: a change of a named property of a model, or
/// an event of the game. What the triggers mean is up to whoever runs the steps.
struct StepMember {
    std::string name;
    std::vector<Value> triggers;
    std::function<void(void* object)> run;
};

/// A field or operation that takes services from the container.
struct ServiceMember {
    std::vector<ServiceRequest> requests;
    /// One list of answers to each request, in their order.
    std::function<void(void* object, const std::vector<Service>* answers)> take;
};

/// What the frame loop has to call on a component: the hooks that its class overrides.
struct HookSet {
    bool physicsStep = false, frame = false, lateFrame = false;
};

/// A class by name, with its own members; those of the base stand in the base's.
class ClassInfo {
public:
    std::string name;  // "Consumables::Panel"; the engine's own go without their namespace
    const ClassInfo* base = nullptr;
    std::type_index type = typeid(void);
    HookSet hooks;
    /// A new object with its declared defaults; empty for abstract classes and records.
    std::function<std::unique_ptr<Object>()> make;
    std::vector<FieldMember> fields;
    std::vector<OperationMember> operations;
    std::vector<PropertyMember> properties;
    std::vector<EventMember> events;
    std::vector<StepMember> steps;
    std::vector<ServiceMember> services;

    /// Looks here first, then in the bases; null when there is none.
    const FieldMember* Field(std::string_view name) const;
    const OperationMember* Operation(std::string_view name) const;
    const PropertyMember* Property(std::string_view name) const;
    const EventMember* Event(std::string_view name) const;
    bool Is(const ClassInfo& other) const;

    /// The class of that name; null when there is none.
    static const ClassInfo* Find(std::string_view name);
    static std::span<const ClassInfo* const> All();

private:
    template <class T>
    friend class Members;
    static std::string NameFrom(std::string_view written);
    static void Register(const ClassInfo& info);
};

/// Takes down the members of T; see the top of this file.
template <class T>
class Members {
public:
    /// Makes the description of T; for ENGINE_MEMBERS.
    static const ClassInfo& Declare(std::string_view name, const ClassInfo* base, void (*declare)(Members&)) {
        static ClassInfo& info = *new ClassInfo;  // never freed: others may end after us
        info.name = ClassInfo::NameFrom(name);
        info.base = base;
        info.type = typeid(T);
        if constexpr (std::is_base_of_v<Object, T> && std::is_default_constructible_v<T> &&
                      !std::is_abstract_v<T>)
            info.make = [] { return std::unique_ptr<Object>(std::make_unique<T>()); };
        if constexpr (requires { typename T::Hook; }) {
            // The type of an inherited operation names the class that declares it. What can't be named is an
            // override that a base class keeps private.
            info.hooks.physicsStep = !requires {
                requires std::is_same_v<decltype(&T::OnPhysicsStep), typename T::Hook>;
            };
            info.hooks.frame = !requires {
                requires std::is_same_v<decltype(&T::OnFrame), typename T::Hook>;
            };
            info.hooks.lateFrame = !requires {
                requires std::is_same_v<decltype(&T::OnLateFrame), typename T::Hook>;
            };
        }
        Members members(info);
        declare(members);
        ClassInfo::Register(info);
        return info;
    }

    /// A stored field of any type that Fields.h reads.
    template <class C, class F>
    void Field(std::string_view name, F C::*field) {
        info.fields.push_back({std::string(name), &FieldTypeOf<F>(), OffsetOf(field)});
    }

    template <class C, class R, class... Args>
    void Operation(std::string_view name, R (C::*method)(Args...)) {
        OperationMember operation{std::string(name), {&FieldTypeOf<std::decay_t<Args>>()...}, {}};
        operation.call = [method](void* object, void* const* arguments) {
            return Call<R, Args...>(static_cast<T*>(object), method, arguments,
                                    std::index_sequence_for<Args...>());
        };
        info.operations.push_back(std::move(operation));
    }

    template <class C, class R>
    void Property(std::string_view name, R (C::*get)() const) {
        using F = std::decay_t<R>;
        info.properties.push_back({std::string(name),
                                   &FieldTypeOf<F>(),
                                   [get](const void* object, void* out) {
                                       *static_cast<F*>(out) = (static_cast<const T*>(object)->*get)();
                                   },
                                   {}});
    }
    template <class C, class R, class D, class A>
    void Property(std::string_view name, R (C::*get)() const, void (D::*set)(A)) {
        Property(name, get);
        info.properties.back().set = [set](void* object, const void* value) {
            (static_cast<T*>(object)->*set)(*static_cast<const std::decay_t<A>*>(value));
        };
    }

    /// An ActionList is a stored field too: content configures its calls.
    template <class C, class E>
    void Event(std::string_view name, E C::*event) {
        info.events.push_back({std::string(name), OffsetOf(event), typeid(E)});
        if constexpr (requires(E & e, const Value& stored, FieldReader& reader) {
                          ReadField(stored, e, reader);
                      })
            Field(name, event);
    }

    template <class C>
    void Step(std::string_view name, void (C::*method)(), std::vector<Value> triggers) {
        info.steps.push_back({std::string(name), std::move(triggers),
                              [method](void* object) { (static_cast<T*>(object)->*method)(); }});
    }

    /// A service that the container fills in before any hook runs; Services.h tells the types of such fields.
    template <class C, class F>
    void Service(F C::*field, std::string_view id = {}) {
        AddService(field, id, ServiceRequest::Amount::One);
    }
    /// The same, left null when nothing is bound.
    template <class C, class F>
    void OptionalService(F C::*field, std::string_view id = {}) {
        AddService(field, id, ServiceRequest::Amount::OneOrNone);
    }
    /// An operation that takes services in its parameters. It runs once the services declared before it are
    /// there, and before any hook: it may store and subscribe, but the others may not have theirs yet.
    template <class C, class... Args>
    void Construct(void (C::*method)(Args...)) {
        info.services.push_back({{ServiceForm<ServiceParameter<Args>>::Request()...},
                                 [method](void* object, const std::vector<engine::Service>* answers) {
                                     TakeAll<Args...>(static_cast<T*>(object), method, answers,
                                                      std::index_sequence_for<Args...>());
                                 }});
    }

private:
    explicit Members(ClassInfo& info) : info(info) {}

    template <class C, class F>
    static std::ptrdiff_t OffsetOf(F C::*field) {
        F T::*own = field;
        std::ptrdiff_t offset;
        static_assert(sizeof(own) == sizeof(offset));  // our compilers store just the offset
        std::memcpy(&offset, &own, sizeof(offset));
        return offset;
    }

    template <class R, class... Args, class Method, std::size_t... I>
    static Value Call(T* object, Method method, void* const* arguments, std::index_sequence<I...>) {
        (void)arguments;
        if constexpr (std::is_void_v<R>) {
            (object->*method)(*static_cast<std::decay_t<Args>*>(arguments[I])...);
            return Value();
        } else {
            const std::decay_t<R> result =
                (object->*method)(*static_cast<std::decay_t<Args>*>(arguments[I])...);
            return FieldTypeOf<std::decay_t<R>>().write(&result);
        }
    }

    /// Without the reference of `const std::vector<S*>&`.
    template <class A>
    using ServiceParameter =
        std::conditional_t<ServiceValue<std::remove_cvref_t<A>>, std::remove_cvref_t<A>, A>;

    template <class... Args, class Method, std::size_t... I>
    static void TakeAll(T* object, Method method,
                        [[maybe_unused]] const std::vector<engine::Service>* answers,
                        std::index_sequence<I...>) {
        (object->*method)(ServiceForm<ServiceParameter<Args>>::Take(answers[I])...);
    }

    template <class C, class F>
    void AddService(F C::*field, std::string_view id, ServiceRequest::Amount amount) {
        ServiceRequest request = ServiceForm<F>::Request();
        request.id = id;
        if (request.amount != ServiceRequest::Amount::All) request.amount = amount;
        info.services.push_back(
            {{std::move(request)}, [field](void* object, const std::vector<engine::Service>* answers) {
                 static_cast<T*>(object)->*field = ServiceForm<F>::Take(answers[0]);
             }});
    }

    ClassInfo& info;
};

/// In a class that derives from Object. (A plain record uses ENGINE_RECORD.)
#define ENGINE_CLASS(T)                                    \
public:                                                    \
    static const ::engine::ClassInfo& Class();             \
    const ::engine::ClassInfo& GetClass() const override { \
        return Class();                                    \
    }                                                      \
                                                           \
private:                                                   \
    friend class ::engine::Members<T>;                     \
    static void DeclareMembers(::engine::Members<T>& members);

#define ENGINE_RECORD(T)                       \
    static const ::engine::ClassInfo& Class(); \
    static void DeclareMembers(::engine::Members<T>& members);

/// Followed by the body that takes down T's members. The second argument is the base class, if it has
/// members.
#define ENGINE_MEMBERS(T, ...) ENGINE_MEMBERS_AT(__COUNTER__, T, __VA_ARGS__)
#define ENGINE_MEMBERS_AT(n, T, ...) ENGINE_MEMBERS_IN(n, T, __VA_ARGS__)
#define ENGINE_MEMBERS_IN(n, T, ...)                                                                   \
    const ::engine::ClassInfo& T::Class() {                                                            \
        static const ::engine::ClassInfo& info =                                                       \
            ::engine::Members<T>::Declare(#T, ::engine::BaseClass<__VA_ARGS__>(), &T::DeclareMembers); \
        return info;                                                                                   \
    }                                                                                                  \
    [[maybe_unused]] static const ::engine::ClassInfo& registeredClass##n = T::Class();                \
    void T::DeclareMembers([[maybe_unused]] ::engine::Members<T>& members)

template <class... Base>
const ClassInfo* BaseClass() {
    if constexpr (sizeof...(Base) == 0)
        return nullptr;
    else
        return (&Base::Class(), ...);
}

}  // namespace engine
