// Reflection: one registry of class members by name. Scenes, templates, data bindings, remote calls, the
// container and configured buttons all reach classes through it, and the packer checks every name in content
// against it.
//
//     class ServerChooser : public engine::Component {         // ServerChooser.h
//         ENGINE_CLASS(ServerChooser)
//         ...
//     };
//
//     ENGINE_MEMBERS(ServerChooser, engine::Component) {       // ServerChooser.cpp, outside of any namespace
//         members.Required("list", &ServerChooser::list);
//         members.Operation("OnServerClick", &ServerChooser::OnServerClick);
//         members.Service(&ServerChooser::profile);
//     }
#pragma once

#include <cstddef>
#include <cstring>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/base/Fields.h"
#include "engine/base/MemberCall.h"
#include "engine/base/Object.h"
#include "engine/base/Services.h"
#include "engine/base/Value.h"

namespace engine {

class ClassInfo;

/// A stored field: deserialized from content, and copied when a template is instantiated.
struct FieldMember {
    std::string name;
    const FieldType* type;
    std::ptrdiff_t offset;    // from the start of the object
    bool isRequired = false;  // packing fails when content leaves it out

    void* In(void* object) const { return static_cast<char*>(object) + offset; }
    const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};

/// A public operation that configured buttons, bindings and remote calls may run.
struct OperationMember {
    std::string name;
    std::vector<const FieldType*> parameters;
    /// Arguments point to values of exactly the parameters' types; the result is none for void.
    MemberCall<Value(void* object, void* const* arguments)> call;
};

/// A value that is read, and optionally written, by name; change notifications use the same name. A property
/// that returns a reference to an object has the pointer type.
struct PropertyMember {
    std::string name;
    const FieldType* type;
    MemberCall<void(const void* object, void* out)> get;
    MemberCall<void(void* object, const void* value)> set;  // empty when read-only
};

/// An event that content can configure and bindings can subscribe to.
struct EventMember {
    std::string name;
    std::ptrdiff_t offset;
    std::type_index type;
};

/// What makes a step run again: a model's change notification, or a game event.
struct StepTrigger {
    const std::type_info* model = nullptr;  // the class of the notifying source; null for any
    const char* property = nullptr;         // its name; null for any
    bool isEvent = false;
    int event = 0;  // its number
};

/// An operation that is run again when one of its triggers fires. The owner of the steps decides when.
struct StepMember {
    std::string name;
    std::vector<StepTrigger> triggers;
    MemberCall<void(void* object)> run;

    /// In a declaration: members.Step(...).OnChange<IQuestModel>({"State", "Price"}).OnEvent({EventId::TimerTick});
    StepMember& OnChange(std::initializer_list<const char*> properties) {
        return AddChanges(nullptr, properties);
    }
    StepMember& OnAnyChange() { return AddChanges(nullptr, {nullptr}); }
    template <class Model>
    StepMember& OnChange(std::initializer_list<const char*> properties) {
        return AddChanges(&typeid(Model), properties);
    }
    template <class Model>
    StepMember& OnAnyChange() {
        return AddChanges(&typeid(Model), {nullptr});
    }
    template <class E>
    StepMember& OnEvent(std::initializer_list<E> events) {
        for (const E event : events)
            triggers.push_back({nullptr, nullptr, true, static_cast<int>(event)});
        return *this;
    }

private:
    StepMember& AddChanges(const std::type_info* model, std::initializer_list<const char*> properties);
};

/// A field or operation that the container injects services into.
struct ServiceMember {
    std::vector<ServiceRequest> requests;
    /// Takes one list of resolved services per request, in order.
    MemberCall<void(void* object, const std::vector<Service>* resolved)> take;
};

/// What the frame loop has to call on a component: the hooks that its class overrides.
struct HookSet {
    bool physicsStep = false, frame = false, lateFrame = false, triggerStay = false, collisionStay = false;
};

/// A class and its own members; inherited ones are in `base`.
class ClassInfo {
public:
    std::string name;  // "Consumables::Panel"; the engine's own go without their namespace
    const ClassInfo* base = nullptr;
    std::type_index type = typeid(void);
    HookSet hooks;
    /// A new object with its declared defaults; null for abstract classes and records.
    std::unique_ptr<Object> (*make)() = nullptr;
    std::vector<FieldMember> fields;
    std::vector<OperationMember> operations;
    std::vector<PropertyMember> properties;
    std::vector<EventMember> events;
    std::vector<StepMember> steps;
    /// Fields that refer to the models whose changes trigger the steps.
    std::vector<FieldMember> sources;
    std::vector<ServiceMember> services;

    /// Looks here first, then in the bases; null when there is none.
    const FieldMember* Field(std::string_view name) const;
    const OperationMember* Operation(std::string_view name) const;
    const PropertyMember* Property(std::string_view name) const;
    const EventMember* Event(std::string_view name) const;
    bool Is(const ClassInfo& other) const;

    /// The class of that name; null when there is none.
    static const ClassInfo* Find(std::string_view name);
};

/// Registers a class name during static initialization. The description is built lazily, since no program
/// uses every class.
class ClassEntry {
public:
    using Describe = const ClassInfo& (*)();
    ClassEntry(const char* name, Describe describe) : name(name), describe(describe), next(newest) {
        newest = this;
    }

    const char* name;
    Describe describe;
    const ClassEntry* next;
    static const ClassEntry* newest;
};

/// The non-template part of Members<T>.
class MembersBase {
protected:
    explicit MembersBase(ClassInfo& info) : info(info) {}

    /// `objectAt` is the offset of the Object base in T: objects are reached through pointers to it.
    static ClassInfo& Begin(std::string_view name, const ClassInfo* base, const std::type_info& type,
                            std::unique_ptr<Object> (*make)(), HookSet hooks, std::ptrdiff_t objectAt);
    void AddField(std::string_view name, const FieldType& type, std::ptrdiff_t offset);
    void AddSource(std::string_view name, const FieldType& type, std::ptrdiff_t offset);
    void AddEvent(std::string_view name, const std::type_info& type, std::ptrdiff_t offset);
    void AddOperation(std::string_view name, std::initializer_list<const FieldType*> parameters,
                      MemberCall<Value(void*, void* const*)> call);
    void AddProperty(std::string_view name, const FieldType& type, MemberCall<void(const void*, void*)> get,
                     MemberCall<void(void*, const void*)> set);
    StepMember& AddStep(std::string_view name, MemberCall<void(void*)> run);
    void AddService(std::initializer_list<ServiceRequest> requests,
                    MemberCall<void(void*, const std::vector<Service>*)> take);

    ClassInfo& info;
};

/// Registers the members of T; see the top of this file.
template <class T>
class Members : MembersBase {
    static constexpr bool kIsObject = std::is_base_of_v<Object, T>;
    // Operations are called as if they were members of Object, so that classes share the thunks. C is the
    // declaring class, which may be an interface.
    template <class C>
    using Derived = std::conditional_t<std::is_base_of_v<Object, C>, Object, T>;
    template <class C>
    using Declarer = std::conditional_t<std::is_base_of_v<Object, C>, Object, C>;

public:
    /// Makes the description of T; for ENGINE_MEMBERS.
    static const ClassInfo& Declare(std::string_view name, const ClassInfo* base, void (*declare)(Members&)) {
        std::unique_ptr<Object> (*make)() = nullptr;
        HookSet hooks;
        std::ptrdiff_t objectAt = 0;
        if constexpr (kIsObject) {
            if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
                make = [] { return std::unique_ptr<Object>(new T); };
            T* const somewhere = reinterpret_cast<T*>(4096);
            objectAt =
                reinterpret_cast<char*>(static_cast<Object*>(somewhere)) - reinterpret_cast<char*>(somewhere);
        }
        if constexpr (requires { typename T::Hook; }) {
            // The type of an inherited method names the class that declares it. One that is inaccessible must
            // be a private override in a base class.
            hooks.physicsStep =
                !requires { requires std::is_same_v<decltype(&T::OnPhysicsStep), typename T::Hook>; };
            hooks.frame = !requires { requires std::is_same_v<decltype(&T::OnFrame), typename T::Hook>; };
            hooks.lateFrame =
                !requires { requires std::is_same_v<decltype(&T::OnLateFrame), typename T::Hook>; };
            hooks.triggerStay =
                !requires { requires std::is_same_v<decltype(&T::OnTriggerStay), typename T::TriggerHook>; };
            hooks.collisionStay = !requires {
                requires std::is_same_v<decltype(&T::OnCollisionStay), typename T::CollisionHook>;
            };
        }
        Members members(Begin(name, base, typeid(T), make, hooks, objectAt));
        declare(members);
        return members.info;
    }

    /// A stored field of any type that Fields.h reads.
    template <class C, class F>
    void Field(std::string_view name, F C::*field) {
        static_assert(Stored<F>, "content can't hold this type: it needs a ReadField and a WriteField");
        AddField(name, FieldTypeOf<F>(), OffsetOf(field));
    }

    /// The same for a reference that the class can't work without: packing fails when content leaves it out.
    template <class C, class F>
    void Required(std::string_view name, F C::*field) {
        Field(name, field);
        info.fields.back().isRequired = true;
    }

    template <class C, class R, class... Args>
    void Operation(std::string_view name, R (C::*method)(Args...)) {
        AddOperation(name, {&FieldTypeOf<std::decay_t<Args>>()...},
                     {&CallOperation<Derived<C>, Declarer<C>, R, Args...>,
                      static_cast<R (Declarer<C>::*)(Args...)>(method)});
    }

    template <class C, class R>
    void Property(std::string_view name, R (C::*get)() const) {
        AddProperty(name, FieldTypeOf<PropertyValue<R>>(), GetCall(get), {});
    }
    template <class C, class R, class D, class A>
    void Property(std::string_view name, R (C::*get)() const, void (D::*set)(A)) {
        AddProperty(name, FieldTypeOf<PropertyValue<R>>(), GetCall(get),
                    {&SetProperty<Derived<D>, Declarer<D>, PropertyValue<R>, A>,
                     static_cast<void (Declarer<D>::*)(A)>(set)});
    }

    /// An ActionList is a stored field too: content configures its calls.
    template <class C, class E>
    void Event(std::string_view name, E C::*event) {
        AddEvent(name, typeid(E), OffsetOf(event));
        if constexpr (Stored<E>) Field(name, event);
    }

    /// Returns the step, so that triggers can be chained.
    template <class C>
    StepMember& Step(std::string_view name, void (C::*method)()) {
        return AddStep(name,
                       {&RunStep<Derived<C>, Declarer<C>>, static_cast<void (Declarer<C>::*)()>(method)});
    }
    /// A field that refers to a model whose change notifications trigger the steps.
    template <class C, class F>
    void Source(std::string_view name, F C::*field) {
        AddSource(name, FieldTypeOf<F>(), OffsetOf(field));
    }

    /// A service that the container injects before any hook runs; Services.h lists the possible field types.
    template <class C, class F>
    void Service(F C::*field, std::string_view id = {}) {
        TakeService(field, id, ServiceRequest::Amount::One);
    }
    /// The same, left null when nothing is bound.
    template <class C, class F>
    void OptionalService(F C::*field, std::string_view id = {}) {
        TakeService(field, id, ServiceRequest::Amount::OneOrNone);
    }
    /// Method injection. Runs after the services declared before it are injected, and before any hook: it may
    /// store and subscribe, but its services may not have been injected themselves yet.
    template <class C, class... Args>
    void Construct(void (C::*method)(Args...)) {
        AddService({ServiceForm<TakenAs<Args>>::Request()...},
                   {&TakeAll<Derived<C>, Declarer<C>, Args...>,
                    static_cast<void (Declarer<C>::*)(Args...)>(method)});
    }

private:
    using MembersBase::MembersBase;

    template <class C, class F>
    static std::ptrdiff_t OffsetOf(F C::*field) {
        F T::*own = field;
        std::ptrdiff_t offset;
        static_assert(sizeof(own) == sizeof(offset));  // our compilers store just the offset
        std::memcpy(&offset, &own, sizeof(offset));
        return offset;
    }

    template <class C, class R>
    static MemberCall<void(const void*, void*)> GetCall(R (C::*get)() const) {
        return {&GetProperty<Derived<C>, Declarer<C>, R>, static_cast<R (Declarer<C>::*)() const>(get)};
    }

    template <class C, class F>
    void TakeService(F C::*field, std::string_view id, ServiceRequest::Amount amount) {
        ServiceRequest request = ServiceForm<F>::Request();
        request.id = id;
        if (request.amount != ServiceRequest::Amount::All) request.amount = amount;
        AddService({request}, {&TakeField<F>, OffsetOf(field)});
    }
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

/// Followed by the body that registers T's members. The second argument is the base class, if it has members.
#define ENGINE_MEMBERS(T, ...) ENGINE_MEMBERS_AT(__COUNTER__, T, __VA_ARGS__)
#define ENGINE_MEMBERS_AT(n, T, ...) ENGINE_MEMBERS_IN(n, T, __VA_ARGS__)
#define ENGINE_MEMBERS_IN(n, T, ...)                                                                   \
    const ::engine::ClassInfo& T::Class() {                                                            \
        static const ::engine::ClassInfo& info =                                                       \
            ::engine::Members<T>::Declare(#T, ::engine::BaseClass<__VA_ARGS__>(), &T::DeclareMembers); \
        return info;                                                                                   \
    }                                                                                                  \
    [[maybe_unused]] static const ::engine::ClassEntry classEntry##n(#T, &T::Class);                   \
    void T::DeclareMembers([[maybe_unused]] ::engine::Members<T>& members)

template <class... Base>
const ClassInfo* BaseClass() {
    if constexpr (sizeof...(Base) == 0)
        return nullptr;
    else
        return (&Base::Class(), ...);
}

}  // namespace engine
