// What a plain object may implement to take part in the life of the scope that made it. Components have their
// hooks instead. A call that fails is logged, and the others still run.
#pragma once

namespace engine {

/// Runs once everything that is made at start exists and has its services: the place to use them.
class Initializable {
public:
    virtual void Initialize() = 0;

protected:
    ~Initializable() = default;
};

/// Runs each frame, in the order in which the objects were made.
class Tickable {
public:
    virtual void Tick() = 0;

protected:
    ~Tickable() = default;
};

/// Runs each frame after all frame hooks.
class LateTickable {
public:
    virtual void LateTick() = 0;

protected:
    ~LateTickable() = default;
};

/// Runs when the scope ends, last made first; all services still stand. Destructors must not use services.
class Disposable {
public:
    virtual void Dispose() = 0;

protected:
    ~Disposable() = default;
};

}  // namespace engine
