// The lifecycle interfaces of plain objects that a scope creates. Components have their
// hooks instead. A call that throws is logged, and the others still run.
#pragma once

namespace engine {

/// Runs once all eager services are created and injected: the first place to use them.
class Initializable {
public:
    virtual ~Initializable() = default;
    virtual void Initialize() = 0;
};

/// Runs each frame, in creation order.
class Tickable {
public:
    virtual ~Tickable() = default;
    virtual void Tick() = 0;
};

/// Runs each frame after all frame hooks.
class LateTickable {
public:
    virtual ~LateTickable() = default;
    virtual void LateTick() = 0;
};

/// Runs when the scope ends, in reverse creation order, while all services still exist. Destructors must not
/// use services.
class Disposable {
public:
    virtual ~Disposable() = default;
    virtual void Dispose() = 0;
};

}  // namespace engine
