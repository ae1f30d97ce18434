// The constraint solver. Internal to engine/physics.
#pragma once

#include <BulletDynamics/ConstraintSolver/btSequentialImpulseConstraintSolver.h>

namespace engine {

/// The library's sequential impulse solver with a SIMD inner loop, which the packaged library is built without.
class Solver : public btSequentialImpulseConstraintSolver {
public:
    Solver();
};

}  // namespace engine
