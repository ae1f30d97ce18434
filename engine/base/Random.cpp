/*
 * Produces pseudo-random numbers from one 64-bit state. Integers, floats and geometric samples all
 * draw from Next, so each call shifts the results of those that follow.
 */
#include "engine/base/Random.h"

#include <algorithm>
#include <random>

namespace engine {

Random::Random() {
    std::random_device device;
    Seed(std::uint64_t{device()} << 32 | device());
}

Random& Random::Shared() {
    static Random shared;
    return shared;
}

// A permuted congruential generator (PCG). The steps after seeding decorrelate neighbouring seeds.
void Random::Seed(std::uint64_t seed) {
    state = seed + 0x9e3779b97f4a7c15u;
    state = (state ^ (state >> 30)) * 0xbf58476d1ce4e5b9u;
    state = (state ^ (state >> 27)) * 0x94d049bb133111ebu;
    state ^= state >> 31;
    Next();
}

std::uint32_t Random::Next() {
    const std::uint64_t old = state;
    state = old * 6364136223846793005u + 1442695040888963407u;
    const auto bits = static_cast<std::uint32_t>(((old >> 18) ^ old) >> 27);
    // The top five bits of the old state choose the rotation. The mask below turns a left shift of
    // 32, which would be undefined, into 0.
    const auto rotation = static_cast<std::uint32_t>(old >> 59);
    return bits >> rotation | bits << (-rotation & 31);
}

int Random::Int(int from, int to) {
    if (from > to) std::swap(from, to);
    // 64 bits hold even the full int range. For Int(10, 14), a draw of 0x80000000 gives 4 * 2^31
    // >> 32 = 2, hence 12.
    const auto count = static_cast<std::uint64_t>(std::int64_t{to} - from);
    return static_cast<int>(from + static_cast<std::int64_t>(Next() * count >> 32));
}

float Random::Float(float from, float to) {
    return Lerp(from, to, static_cast<float>(Next()) / static_cast<float>(0xffffffffu));
}

Vector2 Random::InCircle() {
    // Area grows with the square of the radius; without the root, points would crowd the centre.
    const float angle = Float(0, 2 * kPi), radius = std::sqrt(Float(0, 1));
    return Vector2{std::cos(angle), std::sin(angle)} * radius;
}
Vector3 Random::InSphere() {
    return OnSphere() * std::cbrt(Float(0, 1));
}
Vector3 Random::OnSphere() {
    // Equal slices of height cover equal areas of a sphere, so y can be drawn uniformly.
    const float angle = Float(0, 2 * kPi), y = Float(-1, 1), radius = std::sqrt(1 - y * y);
    return {std::cos(angle) * radius, y, std::sin(angle) * radius};
}
Quaternion Random::Rotation() {
    const float a = Float(0, 2 * kPi), b = Float(0, 2 * kPi), part = Float(0, 1);
    // Their squares sum to 1, which gives the quaternion unit length.
    const float first = std::sqrt(1 - part), second = std::sqrt(part);
    return {std::sin(a) * first, std::cos(a) * first, std::sin(b) * second, std::cos(b) * second};
}

}  // namespace engine
