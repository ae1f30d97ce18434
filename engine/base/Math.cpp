/*
 * Implements the vector, rotation, interpolation, matrix, colour and box arithmetic declared in
 * the header. The functions keep no state between calls; a spring's speed is held by the caller.
 * Degenerate input mostly gets a defined result instead of a division by zero: a direction too
 * short to normalize becomes zero, and the rotation builders test for that and return the
 * identity. Angle functions build on Repeat and DeltaAngle, and the scalar spring runs through the
 * vector one.
 */
#include "engine/base/Math.h"

#include <algorithm>
#include <limits>

namespace engine {
namespace {

constexpr float kEpsilon = 1e-5f;

// Gives `size` the direction of `sign`; a sign of 0 counts as positive.
float Signed(float size, float sign) {
    return sign < 0 ? -size : size;
}

// One addition is enough because the angles come from asin and atan2, so -90 becomes 270. A tiny
// negative angle would round to 360 after the addition and is returned as 0, as is noise around
// zero.
float WrapDegrees(float degrees) {
    if (degrees < 0) degrees += 360;
    return degrees >= 360 || std::abs(degrees) < 1e-5f ? 0 : degrees;
}

float Dot(Quaternion a, Quaternion b) {
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}

template <class V>
V NormalizedVector(V v) {
    const float length = Length(v);
    // Callers compare the result with a zero vector to detect a missing direction, so this must be
    // exactly zero.
    return length > kEpsilon ? v / length : V();
}

template <class V>
V StepTowards(V from, V to, float step) {
    const V delta = to - from;
    const float distance = Length(delta);
    // The zero test avoids dividing by the distance below. A negative step doesn't arrive but
    // moves away from the target: from 0 towards 10 with -2 gives -2.
    if (distance == 0 || (step >= 0 && distance <= step)) return to;
    return from + delta * (step / distance);
}

// The rotation with this orthonormal basis.
Quaternion FromAxes(Vector3 x, Vector3 y, Vector3 z) {
    // For a rotation the trace is 4w² - 1, so `s` becomes 1 / (4w) and the differences across the
    // diagonal yield x, y and z.
    const float trace = x.x + y.y + z.z;
    if (trace > 0) {
        const float s = 0.5f / std::sqrt(trace + 1);
        return {(y.z - z.y) * s, (z.x - x.z) * s, (x.y - y.x) * s, 0.25f / s};
    }
    // Here w is small and dividing by it would lose precision, so the largest of x, y and z is
    // found first. A half turn around y has the diagonal -1, 1, -1: the y branch gets s = 0.25 and
    // y = 1.
    if (x.x >= y.y && x.x >= z.z) {
        const float s = 0.5f / std::sqrt(1 + x.x - y.y - z.z);
        return {0.25f / s, (x.y + y.x) * s, (x.z + z.x) * s, (y.z - z.y) * s};
    }
    if (y.y > z.z) {
        const float s = 0.5f / std::sqrt(1 + y.y - x.x - z.z);
        return {(x.y + y.x) * s, 0.25f / s, (y.z + z.y) * s, (z.x - x.z) * s};
    }
    const float s = 0.5f / std::sqrt(1 + z.z - x.x - y.y);
    return {(x.z + z.x) * s, (y.z + z.y) * s, 0.25f / s, (x.y - y.x) * s};
}

}  // namespace

Vector2 Normalized(Vector2 v) {
    return NormalizedVector(v);
}
Vector3 Normalized(Vector3 v) {
    return NormalizedVector(v);
}

Vector3 ProjectOnPlane(Vector3 v, Vector3 normal) {
    const float square = Dot(normal, normal);
    // Dividing by the squared length spares normalizing the normal. If that square is practically
    // zero there is no plane, and `v` is returned unchanged.
    return square > std::numeric_limits<float>::min() ? v - normal * (Dot(v, normal) / square) : v;
}

float Angle(Vector3 a, Vector3 b) {
    const float lengths = std::sqrt(Dot(a, a) * Dot(b, b));
    if (lengths < 1e-15f) return 0;
    // Rounding can push the quotient slightly beyond 1, for which acos would give NaN.
    return std::acos(Clamp(Dot(a, b) / lengths, -1, 1)) * kDegrees;
}

Quaternion Quaternion::Euler(Vector3 degrees) {
    // Quaternions hold the sine and cosine of half the angle; the factor halves and converts to
    // radians at once.
    const Vector3 half = degrees * (kRadians / 2);
    const Quaternion pitch = {std::sin(half.x), 0, 0, std::cos(half.x)};
    const Quaternion yaw = {0, std::sin(half.y), 0, std::cos(half.y)};
    const Quaternion roll = {0, 0, std::sin(half.z), std::cos(half.z)};
    return yaw * pitch * roll;
}

Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
    axis = engine::Normalized(axis);
    if (axis == Vector3()) return {};
    const float half = degrees * (kRadians / 2);
    const Vector3 v = axis * std::sin(half);
    return {v.x, v.y, v.z, std::cos(half)};
}

Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
    const Vector3 z = engine::Normalized(forward);
    if (z == Vector3()) return {};
    const Vector3 x = engine::Normalized(Cross(up, z));
    // `up` is parallel to the direction or zero, so it defines no right axis. The shortest turn
    // from z is used instead.
    if (x == Vector3()) return FromTo(Vector3::Forward(), z);
    return FromAxes(x, Cross(z, x), z);
}

Quaternion Quaternion::FromTo(Vector3 from, Vector3 to) {
    from = engine::Normalized(from);
    to = engine::Normalized(to);
    const float cosine = Dot(from, to);
    if (cosine < -0.999999f) {  // opposite: any perpendicular axis will do
        // Picks an axis that isn't nearly parallel to `from`, since the cross product would
        // otherwise vanish.
        const Vector3 side = std::abs(from.x) < 0.9f ? Vector3::Right() : Vector3::Up();
        return AngleAxis(180, Cross(from, side));
    }
    const Vector3 axis = Cross(from, to);
    // The parts are the sine and 1 + cosine of the full angle, which normalizing turns into those
    // of the half angle. For 90 degrees w is 1 / √2 = 0.707. Opposite directions would give length
    // zero here, hence the branch above.
    return engine::Normalized(Quaternion{axis.x, axis.y, axis.z, 1 + cosine});
}

Quaternion Inverse(Quaternion q) {
    // The conjugate equals the inverse only for a quaternion of length 1.
    return {-q.x, -q.y, -q.z, q.w};
}

Quaternion Normalized(Quaternion q) {
    const float length = std::sqrt(Dot(q, q));
    if (length < kEpsilon) return {};
    return {q.x / length, q.y / length, q.z / length, q.w / length};
}

// Undoes Euler by looking at where the axes end up. The rotated z axis gives pitch and yaw, and
// the heights of the rotated x and y axes give the roll. Pitch comes out as 0 to 90 or 270 to 360.
Vector3 EulerAngles(Quaternion q) {
    const Vector3 z = q * Vector3::Forward();
    const Vector3 x = q * Vector3::Right();
    const float pitch = std::asin(Clamp(-z.y, -1, 1));
    float yaw, roll = 0;
    // Within about 0.3 degrees of straight up or down, z has almost no horizontal part to read a
    // yaw from. The x axis then supplies the whole turn as yaw, and roll stays 0.
    if (std::abs(z.y) > 0.99999f) {  // gimbal lock: yaw and roll coincide
        yaw = std::atan2(-x.z, x.x);
    } else {
        yaw = std::atan2(z.x, z.z);
        roll = std::atan2(x.y, (q * Vector3::Up()).y);
    }
    return {WrapDegrees(pitch * kDegrees), WrapDegrees(yaw * kDegrees), WrapDegrees(roll * kDegrees)};
}

float Angle(Quaternion a, Quaternion b) {
    // A quaternion and its negative are the same rotation, hence the absolute value.
    const float dot = std::min(std::abs(Dot(a, b)), 1.0f);
    // Close to 1 acos mostly amplifies rounding errors, so turns below about 0.16 degrees count as
    // 0. RotateTowards then returns its target directly.
    return dot > 1 - 1e-6f ? 0 : std::acos(dot) * 2 * kDegrees;
}

float Lerp(float a, float b, float t) {
    return LerpUnclamped(a, b, Clamp01(t));
}
Vector2 Lerp(Vector2 a, Vector2 b, float t) {
    return a + (b - a) * Clamp01(t);
}
Vector3 Lerp(Vector3 a, Vector3 b, float t) {
    return LerpUnclamped(a, b, Clamp01(t));
}
Color Lerp(Color a, Color b, float t) {
    t = Clamp01(t);
    return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
}

float InverseLerp(float a, float b, float value) {
    // Also works for descending ranges: from 10 to 0, the value 2.5 gives 0.75.
    return a == b ? 0 : Clamp01((value - a) / (b - a));
}

float LerpAngle(float a, float b, float t) {
    // The result isn't wrapped: halfway from 350 to 10 is 360.
    return a + DeltaAngle(a, b) * Clamp01(t);
}

Quaternion Slerp(Quaternion a, Quaternion b, float t) {
    t = Clamp01(t);
    float cosine = Dot(a, b);
    if (cosine < 0) {  // the other sign is the same rotation, the shorter way round
        b = {-b.x, -b.y, -b.z, -b.w};
        cosine = -cosine;
    }
    float from = 1 - t, to = t;
    // For nearly equal rotations the sine of the angle approaches zero, so the linear weights are
    // kept; normalizing at the end corrects the length.
    if (cosine < 0.9995f) {
        const float angle = std::acos(cosine);
        from = std::sin(from * angle) / std::sin(angle);
        to = std::sin(to * angle) / std::sin(angle);
    }
    return Normalized(Quaternion{a.x * from + b.x * to, a.y * from + b.y * to, a.z * from + b.z * to,
                                 a.w * from + b.w * to});
}

float MoveTowards(float from, float to, float step) {
    return std::abs(to - from) <= step ? to : from + Signed(step, to - from);
}
Vector2 MoveTowards(Vector2 from, Vector2 to, float step) {
    return StepTowards(from, to, step);
}
Vector3 MoveTowards(Vector3 from, Vector3 to, float step) {
    return StepTowards(from, to, step);
}

float MoveTowardsAngle(float from, float to, float step) {
    const float turn = DeltaAngle(from, to);
    // Returns `to` exactly as given once it is in reach. Before that the result can leave 0..360:
    // from 350 to 10 with a step of 15 gives 365.
    return -step < turn && turn < step ? to : MoveTowards(from, from + turn, step);
}

Quaternion RotateTowards(Quaternion from, Quaternion to, float degrees) {
    const float angle = Angle(from, to);
    // The comparison also covers an angle of 0 before the division. Unlike in MoveTowards,
    // negative degrees don't turn away, because Slerp clamps its fraction to 0.
    return angle <= degrees ? to : Slerp(from, to, degrees / angle);
}

float DeltaAngle(float from, float to) {
    // From 10 to 350 the wrapped difference is 340, which becomes -20. Exactly opposite angles
    // give +180.
    const float turn = Repeat(to - from, 360);
    return turn > 180 ? turn - 360 : turn;
}

float Repeat(float value, float length) {
    // Rounding down rather than towards zero makes negative values wrap upwards: -30 in 360 gives
    // 330. The clamp catches rounding errors, but the result can equal `length` for a tiny
    // negative value.
    return Clamp(value - std::floor(value / length) * length, 0, length);
}

float SmoothDamp(float from, float to, float& speed, float seconds, float dt, float maxSpeed) {
    Vector3 speeds = {speed, 0, 0};
    const Vector3 result = SmoothDamp({from, 0, 0}, {to, 0, 0}, speeds, seconds, dt, maxSpeed);
    speed = speeds.x;
    return result.x;
}

// A critically damped spring; the exponential is approximated, which is exact enough below a second or so.
Vector3 SmoothDamp(Vector3 from, Vector3 to, Vector3& speed, float seconds, float dt, float maxSpeed) {
    // Without elapsed time `speed` stays as it is.
    if (dt <= 0) return from;
    seconds = std::max(seconds, 0.0001f);
    const float omega = 2 / seconds;
    const float x = omega * dt;
    // Approximates exp(-x): for x = 1 it gives 1 / 2.715 = 0.3683 instead of 0.3679.
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);

    Vector3 delta = from - to;
    // Limits the speed by shortening the gap the spring sees. The temporary target moves closer
    // accordingly, while the check for overshooting still uses the real `to`. An infinite maximum
    // leaves the gap alone.
    const float maxDelta = maxSpeed * seconds;
    if (const float length = Length(delta); length > maxDelta) delta *= maxDelta / length;
    const Vector3 target = from - delta;

    const Vector3 push = (speed + delta * omega) * dt;
    speed = (speed - push * omega) * decay;
    const Vector3 result = target + (delta + push) * decay;
    // Positive when the result lies beyond `to` in the direction of travel. From 0 to 10, a result
    // of 10.2 gives 10 * 0.2, so it stops at 10 with no speed left.
    if (Dot(to - from, result - to) > 0) {  // past the target
        speed = {};
        return to;
    }
    return result;
}

float PerlinNoise(float x, float y) {
    const auto gradient = [](int cellX, int cellY, float dx, float dy) {
        // Depends only on the corner's coordinates, so neighbouring cells agree on their shared
        // corners and the noise has no seams. Unsigned arithmetic lets the products wrap.
        std::uint32_t hash =
            static_cast<std::uint32_t>(cellX) * 0x8da6b343u + static_cast<std::uint32_t>(cellY) * 0xd8163841u;
        hash = (hash ^ (hash >> 15)) * 0x2c1b3c6du;
        hash ^= hash >> 13;
        const float a = hash & 1 ? dx : -dx, b = hash & 2 ? dy : -dy;
        // Bits of the hash choose a diagonal or an axis. The factor √2 makes the axis gradients as
        // long as the diagonal ones.
        return hash & 4 ? a + b : hash & 8 ? a * 1.41421356f : b * 1.41421356f;
    };
    // Its first and second derivatives are zero at 0 and 1, which hides the cell borders.
    const auto fade = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    const float left = std::floor(x), low = std::floor(y);
    const int cellX = TruncateToInt(left), cellY = TruncateToInt(low);
    const float dx = x - left, dy = y - low;
    // Adds in unsigned because the cell saturates at the largest int for huge coordinates, where a
    // signed addition would overflow.
    const int nextX = static_cast<int>(static_cast<unsigned>(cellX) + 1u);
    const int nextY = static_cast<int>(static_cast<unsigned>(cellY) + 1u);
    const float below =
        LerpUnclamped(gradient(cellX, cellY, dx, dy), gradient(nextX, cellY, dx - 1, dy), fade(dx));
    const float above =
        LerpUnclamped(gradient(cellX, nextY, dx, dy - 1), gradient(nextX, nextY, dx - 1, dy - 1), fade(dx));
    // At whole coordinates the offset to the corner is zero, so the noise is exactly 0.5 there.
    return Clamp01(0.5f + 0.5f * LerpUnclamped(below, above, fade(dy)));
}

// The rounding mode of the process is "to nearest, halves to even", and nothing of ours changes it.
float Round(float value) {
    return std::nearbyint(value);
}
double Round(double value) {
    return std::nearbyint(value);
}
int RoundToInt(float value) {
    return TruncateToInt(Round(value));
}
int RoundToInt(double value) {
    return TruncateToInt(Round(value));
}

int TruncateToInt(double value) {
    using Limits = std::numeric_limits<int>;
    // The clamp would let NaN through, and converting NaN or a number out of range to int is
    // undefined.
    if (std::isnan(value)) return 0;
    return static_cast<int>(std::clamp<double>(value, Limits::min(), Limits::max()));
}

Rect Intersection(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    // For 0..2 and 5..8 the difference is 2 - 5, so the width becomes 0 while x is still 5.
    return {x, y, std::max(0.0f, std::min(a.Max().x, b.Max().x) - x),
            std::max(0.0f, std::min(a.Max().y, b.Max().y) - y)};
}

Matrix4 Matrix4::Compose(Vector3 position, Quaternion rotation, Vector3 scale) {
    const auto [i, j, k, w] = rotation;
    // The first three columns are the rotated axes, each times its scale: points are scaled, then
    // rotated, then moved. The formulas need a rotation of length 1.
    const Vector3 x = Vector3{1 - 2 * (j * j + k * k), 2 * (i * j + w * k), 2 * (i * k - w * j)} * scale.x;
    const Vector3 y = Vector3{2 * (i * j - w * k), 1 - 2 * (i * i + k * k), 2 * (j * k + w * i)} * scale.y;
    const Vector3 z = Vector3{2 * (i * k + w * j), 2 * (j * k - w * i), 1 - 2 * (i * i + j * j)} * scale.z;
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

Matrix4 operator*(const Matrix4& a, const Matrix4& b) {
    Matrix4 result;
    for (int column = 0; column < 4; ++column) {
        for (int row = 0; row < 4; ++row) {
            float sum = 0;
            // Row of `a` times column of `b`, so the product applies `b` to a vector first.
            for (int i = 0; i < 4; ++i)
                sum += a.m[i * 4 + row] * b.m[column * 4 + i];
            result.m[column * 4 + row] = sum;
        }
    }
    return result;
}

Vector3 Matrix4::Project(Vector3 p) const {
    const float w = m[3] * p.x + m[7] * p.y + m[11] * p.z + m[15];
    // Point supplies the first three rows and `w` is the fourth, which is 1 for matrices from
    // Compose.
    return Point(p) / w;
}

Matrix4 Inverse(const Matrix4& matrix) {
    const float* m = matrix.m;
    // The 2x2 determinants of the upper and the lower half.
    const float a0 = m[0] * m[5] - m[1] * m[4], a1 = m[0] * m[6] - m[2] * m[4],
                a2 = m[0] * m[7] - m[3] * m[4], a3 = m[1] * m[6] - m[2] * m[5],
                a4 = m[1] * m[7] - m[3] * m[5], a5 = m[2] * m[7] - m[3] * m[6];
    const float b0 = m[8] * m[13] - m[9] * m[12], b1 = m[8] * m[14] - m[10] * m[12],
                b2 = m[8] * m[15] - m[11] * m[12], b3 = m[9] * m[14] - m[10] * m[13],
                b4 = m[9] * m[15] - m[11] * m[13], b5 = m[10] * m[15] - m[11] * m[14];
    const float determinant = a0 * b5 - a1 * b4 + a2 * b3 + a3 * b2 - a4 * b1 + a5 * b0;
    // The inner braces fill the matrix with zeros; a default Matrix4 would be the identity. Only a
    // determinant of exactly 0 ends here.
    if (determinant == 0) return Matrix4{{}};  // singular
    const float f = 1 / determinant;
    return {{(m[5] * b5 - m[6] * b4 + m[7] * b3) * f, (-m[1] * b5 + m[2] * b4 - m[3] * b3) * f,
             (m[13] * a5 - m[14] * a4 + m[15] * a3) * f, (-m[9] * a5 + m[10] * a4 - m[11] * a3) * f,
             (-m[4] * b5 + m[6] * b2 - m[7] * b1) * f, (m[0] * b5 - m[2] * b2 + m[3] * b1) * f,
             (-m[12] * a5 + m[14] * a2 - m[15] * a1) * f, (m[8] * a5 - m[10] * a2 + m[11] * a1) * f,
             (m[4] * b4 - m[5] * b2 + m[7] * b0) * f, (-m[0] * b4 + m[1] * b2 - m[3] * b0) * f,
             (m[12] * a4 - m[13] * a2 + m[15] * a0) * f, (-m[8] * a4 + m[9] * a2 - m[11] * a0) * f,
             (-m[4] * b3 + m[5] * b1 - m[6] * b0) * f, (m[0] * b3 - m[1] * b1 + m[2] * b0) * f,
             (-m[12] * a3 + m[13] * a1 - m[14] * a0) * f, (m[8] * a3 - m[9] * a1 + m[10] * a0) * f}};
}

Color32 ToColor32(Color color) {
    // HDR parts above 1 end at 255. A half becomes 127.5 and rounds to the even 128.
    const auto byte = [](float part) { return static_cast<std::uint8_t>(RoundToInt(Clamp01(part) * 255)); };
    return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}
Color ToColor(Color32 color) {
    return {color.r / 255.0f, color.g / 255.0f, color.b / 255.0f, color.a / 255.0f};
}

bool Bounds::Contains(Vector3 p) const {
    const Vector3 d = p - center;
    return std::abs(d.x) <= extents.x && std::abs(d.y) <= extents.y && std::abs(d.z) <= extents.z;
}
bool Bounds::Intersects(const Bounds& other) const {
    // Two boxes meet when the centre of one lies in the other grown by its extents. Touching
    // counts, as Contains includes the border.
    return Bounds{center, extents + other.extents}.Contains(other.center);
}
void Bounds::Include(Vector3 p) {
    Include(Bounds{p, {}});
}
// A default box is a point at the origin and counts as content, so start from the first point or
// box instead of an empty one.
void Bounds::Include(const Bounds& other) {
    *this = FromMinMax(ComponentMin(Min(), other.Min()), ComponentMax(Max(), other.Max()));
}

Bounds Transformed(const Bounds& box, const Matrix4& transform) {
    const Vector3 e = box.extents;
    const float* m = transform.m;
    // Absolute values add up the farthest reach of the corners along one axis without visiting all
    // eight. A box of half size 1 turned by 45 degrees reaches 0.707 + 0.707 = 1.414.
    const auto extent = [&](int row) {
        return std::abs(m[row]) * e.x + std::abs(m[4 + row]) * e.y + std::abs(m[8 + row]) * e.z;
    };
    return {transform.Point(box.center), {extent(0), extent(1), extent(2)}};
}

}  // namespace engine
