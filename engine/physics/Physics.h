// Global physics settings.
#pragma once

#include "engine/base/Math.h"

namespace engine {

/// In metres per second squared; (0, -9.81, 0) by default.
Vector3 Gravity();
void SetGravity(Vector3 gravity);
/// Solver iterations per step; 10 by default. More is stiffer and slower.
void SetSolverIterations(int count);
/// The layer collision matrix; all layers collide by default.
bool DoLayersCollide(int a, int b);
void SetLayersCollide(int a, int b, bool on);

}  // namespace engine
