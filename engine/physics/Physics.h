// What holds for the whole of physics.
#pragma once

#include "engine/base/Math.h"

namespace engine {

/// In metres a second squared; (0, -9.81, 0) at first.
Vector3 Gravity();
void SetGravity(Vector3 gravity);
/// How often a step goes over all contacts and joints; 10 at first. More is firmer and costs more.
void SetSolverIterations(int count);
/// Whether colliders on two layers touch each other; all do at first.
bool DoLayersCollide(int a, int b);
void SetLayersCollide(int a, int b, bool on);

}  // namespace engine
