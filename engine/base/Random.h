// Random numbers: fast, and the same for the same seed on every machine.
#pragma once

#include <cstdint>

#include "engine/base/Math.h"

namespace engine {

class Random {
public:
    /// Another sequence each time.
    Random();
    explicit Random(std::uint64_t seed) { Seed(seed); }
    /// The one that the engine and the game share; tests seed it.
    static Random& Shared();

    void Seed(std::uint64_t seed);

    /// A whole number from `from` up to, but without, `to`; `from` when they are equal.
    int Int(int from, int to);
    /// Both ends may come.
    float Float(float from, float to);
    /// From 0 up to, but without, 1.
    double Fraction() { return Next() * 0x1p-32; }

    /// Points spread evenly.
    Vector2 InCircle();  // of radius 1
    Vector3 InSphere();
    Vector3 OnSphere();
    Quaternion Rotation();

    std::uint32_t Next();

private:
    std::uint64_t state = 0;
};

}  // namespace engine
