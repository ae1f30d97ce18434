// What a plain object may implement to take part in the life of the scope that made it. Components have their
// hooks instead. A call that throws is logged, and the others still run.
#pragma once

namespace engine {

/// Runs once everything that is made at start exists and has its services: the place to use them.
class Initializable {
public:
    virtual ~Initializable() = default;
    virtual void Initialize() = 0;
};

/// Runs each frame, in the order in which the objects were made.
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
