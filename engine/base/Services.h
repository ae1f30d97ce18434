// Dependency injection: how classes request services from the container, in the constructor parameters of a
// plain object or in the reflected fields and operations of a class.
//
//     IProfile& profile               the one that is bound; nothing bound is an error
//     IHangarCamera* camera           the same, but null when nothing is bound (fields: Members::OptionalService)
//     std::shared_ptr<IMatchMaker>    shared, so it may outlive the scope that made it
//     Handle<UIFrame>                 null once the component is destroyed
//     std::vector<IBehaviour*>        all that are bound, in the order of their bindings
//     Named<"http", ILogger>          the one that is bound with this id
#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Object.h"
#include "engine/base/TypeKey.h"

namespace engine {

/// What an object wants from the container.
struct ServiceRequest {
    enum class Amount { One, OneOrNone, All };

    TypeKey contract;
    std::string id = {};  // of a binding with an id; empty for the plain one
    Amount amount = Amount::One;
    bool shared = false;  // the requester shares ownership
};

/// A resolved service.
struct Service {
    void* object = nullptr;       // points to the contract
    std::shared_ptr<void> owner;  // empty when something else owns it, as a scene object its component
    ObjectId id;                  // set when it derives from Object
};

/// A string literal as a template argument.
template <std::size_t size>
struct FixedString {
    char text[size] = {};
    constexpr FixedString(const char (&literal)[size]) {
        for (std::size_t i = 0; i < size; ++i)
            text[i] = literal[i];
    }
};

/// In a constructor: the service that is bound with this id, `Named<"http", ILogger> log`.
template <FixedString id, class S>
struct Named {
    S& service;
    operator S&() const { return service; }
};

/// How a parameter or field of type F requests its services and receives them.
template <class F>
struct ServiceForm;

template <class S>
struct ServiceForm<S&> {
    static ServiceRequest Request() { return {TypeKey::Of<std::remove_const_t<S>>()}; }
    static S& Take(std::span<const Service> resolved) { return *static_cast<S*>(resolved[0].object); }
};
template <class S>
struct ServiceForm<S*> {
    static ServiceRequest Request() {
        return {TypeKey::Of<std::remove_const_t<S>>(), {}, ServiceRequest::Amount::OneOrNone};
    }
    static S* Take(std::span<const Service> resolved) {
        return resolved.empty() ? nullptr : static_cast<S*>(resolved[0].object);
    }
};
template <class S>
struct ServiceForm<Handle<S>> {
    static ServiceRequest Request() { return {TypeKey::Of<std::remove_const_t<S>>()}; }
    static Handle<S> Take(std::span<const Service> resolved) { return ServiceForm<S*>::Take(resolved); }
};
template <class S>
struct ServiceForm<std::shared_ptr<S>> {
    static ServiceRequest Request() {
        return {TypeKey::Of<std::remove_const_t<S>>(), {}, ServiceRequest::Amount::One, true};
    }
    static std::shared_ptr<S> Take(std::span<const Service> resolved) {
        if (resolved.empty()) return nullptr;
        return std::shared_ptr<S>(resolved[0].owner, static_cast<S*>(resolved[0].object));
    }
};
template <class S>
struct ServiceForm<std::vector<S*>> {
    static ServiceRequest Request() {
        return {TypeKey::Of<std::remove_const_t<S>>(), {}, ServiceRequest::Amount::All};
    }
    static std::vector<S*> Take(std::span<const Service> resolved) {
        std::vector<S*> all;
        for (const Service& service : resolved)
            all.push_back(static_cast<S*>(service.object));
        return all;
    }
};
template <FixedString id, class S>
struct ServiceForm<Named<id, S>> {
    static ServiceRequest Request() { return {TypeKey::Of<std::remove_const_t<S>>(), id.text}; }
    static Named<id, S> Take(std::span<const Service> resolved) { return {ServiceForm<S&>::Take(resolved)}; }
};

/// Whether F is one of the forms that are taken by value.
template <class F>
concept ServiceValue = !std::is_reference_v<F> && requires { sizeof(ServiceForm<F>); };

}  // namespace engine
