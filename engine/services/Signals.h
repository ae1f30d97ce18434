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
        lines.try_emplace(TypeKey::Of<S>(), std::make_unique<Line<S>>());
    }

    template <class S>
    void Fire(const S& signal) {
        LineOf<S>().heard(signal);
    }

    /// `signals.Add<CameraControlLockedSignal>({this, &FreeCamera::OnLocked})`. It listens until it is
    /// removed here or this scope ends.
    template <class S>
    void Add(const Delegate<void(const S&)>& handler) {
        listeners.push_back(std::make_unique<Listener<S>>(LineOf<S>(), handler));
    }
    template <class S>
    void Remove(const Delegate<void(const S&)>& handler) {
        const Line<S>& line = LineOf<S>();
        const auto found = std::find_if(listeners.begin(), listeners.end(), [&](const auto& listener) {
            return listener->line == &line && static_cast<Listener<S>&>(*listener).handler == handler;
        });
        if (found != listeners.end()) listeners.erase(found);
    }

private:
    struct AnyLine {
        virtual ~AnyLine() = default;
    };
    template <class S>
    struct Line : AnyLine {
        Event<const S&> heard;
    };

    struct AnyListener {
        explicit AnyListener(AnyLine* line) : line(line) {}
        virtual ~AnyListener() = default;
        AnyLine* line;
    };
    template <class S>
    struct Listener : AnyListener {
        Listener(Line<S>& line, const Delegate<void(const S&)>& handler)
            : AnyListener(&line), handler(handler) {
            line.heard.Add(handler);
        }
        ~Listener() override { static_cast<Line<S>*>(this->line)->heard.Remove(handler); }
        Delegate<void(const S&)> handler;
    };

    template <class S>
    Line<S>& LineOf() {
        return static_cast<Line<S>&>(Find(TypeKey::Of<S>()));
    }
    AnyLine& Find(TypeKey type);

    Signals* parent;
    std::unordered_map<TypeKey, std::unique_ptr<AnyLine>> lines;
    std::vector<std::unique_ptr<AnyListener>> listeners;  // this scope's, on its own signals or an ancestor's
};

}  // namespace engine
