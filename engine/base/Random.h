// A fast pseudo-random generator that gives the same sequence for the same seed on every machine.
#pragma once

#include <cstdint>

#include "engine/base/Math.h"

namespace engine {

class Random {
public:
    /// Seeded non-deterministically.
    Random();
    explicit Random(std::uint64_t seed) { Seed(seed); }
    /// The one that the engine and the game share; tests seed it.
    static Random& Shared();

    void Seed(std::uint64_t seed);

    /// An integer in [from, to); `from` when they are equal.
    int Int(int from, int to);
    /// In [from, to].
    float Float(float from, float to);
    /// In [0, 1).
    double Fraction() { return Next() * 0x1p-32; }

    /// Uniformly distributed.
    Vector2 InCircle();  // of radius 1
    Vector3 InSphere();
    Vector3 OnSphere();
    Quaternion Rotation();

    std::uint32_t Next();

private:
    std::uint64_t state = 0;
};

}  // namespace engine
