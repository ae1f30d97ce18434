// Makes plain objects whose constructors ask for services.
#pragma once

#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Services.h"

namespace engine {

class Container;

/// Who asks for a service.
struct Asker {
    std::string_view name;
    TypeKey type = {};               // while its constructor runs,
    const Object* object = nullptr;  // afterwards the object itself
};

/// The answers of a scope; an Error says who asked for what.
std::vector<Service> Ask(Container& scope, const ServiceRequest& request, const Asker& asker);

/// Stands for one parameter of T's constructor and turns into the service that the parameter names.
template <class T>
class ServiceParameter {
public:
    explicit ServiceParameter(Container& scope) : scope(scope) {}

    template <class S>
    requires(std::is_class_v<S> && !ServiceValue<std::remove_const_t<S>> &&
             !std::is_same_v<std::remove_const_t<S>, T>)  // that would be a copy
    operator S&() const {
        return Get<S&>();
    }
    template <ServiceValue F>
    operator F() const {
        return Get<F>();
    }

private:
    template <class F>
    F Get() const {
        return ServiceForm<F>::Take(
            Ask(scope, ServiceForm<F>::Request(), {TypeKey::Of<T>().Name(), TypeKey::Of<T>()}));
    }

    Container& scope;
};

template <class T, std::size_t>
using ServiceParameterAt = ServiceParameter<T>;
template <class T, class... Args, std::size_t... I>
constexpr bool TakesServices(std::index_sequence<I...>) {
    return std::is_constructible_v<T, Args..., ServiceParameterAt<T, I>...>;
}
/// How many services T's constructor takes after these arguments; -1 when there is no such constructor.
template <class T, std::size_t most, class... Args>
constexpr int CountServices() {
    if constexpr (TakesServices<T, Args...>(std::make_index_sequence<most>()))
        return most;
    else if constexpr (most == 0)
        return -1;
    else
        return CountServices<T, most - 1, Args...>();
}
template <class T, class... Args>
constexpr int kServices = CountServices<T, 16, Args...>();

/// While it stands, a constructor runs: what that gets may not have its own services yet.
class ConstructorRun {
public:
    explicit ConstructorRun(Container& scope);
    ~ConstructorRun();
    ConstructorRun(const ConstructorRun&) = delete;

private:
    Container& scope;
};

/// A new T from these arguments and the services that its constructor takes after them; its members are
/// empty.
template <class T, class... Args>
std::unique_ptr<T> Construct(Container& scope, Args&&... args) {
    constexpr int services = kServices<T, Args...>;
    static_assert(services >= 0, "T needs a constructor that takes these arguments, then only services");
    const ConstructorRun run(scope);
    return [&]<std::size_t... I>(std::index_sequence<I...>) {
        // Braces make the services in the order of the parameters.
        return std::unique_ptr<T>(new T{std::forward<Args>(args)..., ServiceParameterAt<T, I>(scope)...});
    }
    (std::make_index_sequence<services>());
}

/// Stands around everything that is made in one go. Services made on the way are taken back unless it
/// finishes.
class Making {
public:
    explicit Making(Container& scope);
    ~Making();
    Making(const Making&) = delete;

    /// Gives the new object the services that its members ask for.
    void Fill(Object& object);
    /// Runs the hooks of everything that was made, unless this is part of something larger.
    void Finish();

private:
    Container& scope;
    std::size_t madeBefore, unfilledBefore;
    bool finished = false;
};

/// A new T as Construct makes it, with its members filled.
template <class T, class... Args>
std::unique_ptr<T> Make(Container& scope, Args&&... args) {
    Making making(scope);
    std::unique_ptr<T> made = Construct<T>(scope, std::forward<Args>(args)...);
    if constexpr (std::is_base_of_v<Object, T>) making.Fill(*made);
    making.Finish();
    return made;
}

}  // namespace engine
