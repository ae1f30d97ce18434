// Typed messages between the objects of a scope and of the scopes inside it.
#pragma once

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/base/TypeKey.h"

namespace engine {

/// The signal bus of one scope; request `Signals&`. Fire calls all listeners synchronously, in subscription
/// order. A signal must be declared in this scope or an ancestor.
class Signals {
public:
    explicit Signals(Signals* parent) : parent(parent) {}
    Signals(const Signals&) = delete;
    Signals& operator=(const Signals&) = delete;

    template <class S>
    void Declare() {
        channels.try_emplace(TypeKey::Of<S>(), std::make_unique<Channel<S>>());
    }

    template <class S>
    void Fire(const S& signal) {
        ChannelOf<S>().event(signal);
    }

    /// `signals.Add<CameraControlLockedSignal>({this, &FreeCamera::OnLocked})`. It listens until it is
    /// removed here or this scope ends.
    template <class S>
    void Add(const Delegate<void(const S&)>& handler) {
        listeners.push_back(std::make_unique<Listener<S>>(ChannelOf<S>(), handler));
    }
    template <class S>
    void Remove(const Delegate<void(const S&)>& handler) {
        const Channel<S>& channel = ChannelOf<S>();
        const auto found = std::find_if(listeners.begin(), listeners.end(), [&](const auto& listener) {
            return listener->channel == &channel && static_cast<Listener<S>&>(*listener).handler == handler;
        });
        if (found != listeners.end()) listeners.erase(found);
    }

private:
    struct AnyChannel {
        virtual ~AnyChannel() = default;
    };
    template <class S>
    struct Channel : AnyChannel {
        Event<const S&> event;
    };

    struct AnyListener {
        explicit AnyListener(AnyChannel* channel) : channel(channel) {}
        virtual ~AnyListener() = default;
        AnyChannel* channel;
    };
    template <class S>
    struct Listener : AnyListener {
        Listener(Channel<S>& channel, const Delegate<void(const S&)>& handler)
            : AnyListener(&channel), handler(handler) {
            channel.event.Add(handler);
        }
        ~Listener() override { static_cast<Channel<S>*>(this->channel)->event.Remove(handler); }
        Delegate<void(const S&)> handler;
    };

    template <class S>
    Channel<S>& ChannelOf() {
        return static_cast<Channel<S>&>(Find(TypeKey::Of<S>()));
    }
    AnyChannel& Find(TypeKey type);

    Signals* parent;
    std::unordered_map<TypeKey, std::unique_ptr<AnyChannel>> channels;
    std::vector<std::unique_ptr<AnyListener>> listeners;  // this scope's, on its own signals or an ancestor's
};

}  // namespace engine
