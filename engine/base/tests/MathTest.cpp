/*
 * Checks rounding, rotations, interpolation, matrices, noise, random numbers and curves. Results
 * are compared exactly where they have to be exact and within a tolerance where float rounding
 * enters. Some tests draw their input from Random with a fixed seed and check a property, such as
 * that an inverse undoes its transform, instead of listed results. Angles are in degrees.
 */
#include <climits>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/Curve.h"
#include "engine/base/Math.h"
#include "engine/base/Random.h"

using namespace engine;
using testing::FloatNear;

namespace {

constexpr float kNear = 1e-4f;

// Compares the distance between the two points and not each component. A NaN fails as well,
// because no comparison with it is true.
testing::AssertionResult Near(Vector3 a, Vector3 b, float tolerance = kNear) {
    if (Length(a - b) <= tolerance) return testing::AssertionSuccess();
    return testing::AssertionFailure()
           << a.x << ", " << a.y << ", " << a.z << " is not " << b.x << ", " << b.y << ", " << b.z;
}

}  // namespace

TEST(Math, RoundsHalfToEvenAndTruncatesWithSaturation) {
    EXPECT_EQ(RoundToInt(0.5f), 0);
    EXPECT_EQ(RoundToInt(1.5), 2);
    EXPECT_EQ(RoundToInt(-2.5f), -2);
    EXPECT_EQ(RoundToInt(2.51), 3);
    EXPECT_EQ(TruncateToInt(-1.9), -1);
    // Casting such values to int is undefined in C++, so the function has to catch them: it stops
    // at the nearest limit and turns NaN into 0.
    EXPECT_EQ(TruncateToInt(1e20), INT_MAX);
    EXPECT_EQ(TruncateToInt(-INFINITY), INT_MIN);
    EXPECT_EQ(TruncateToInt(NAN), 0);
}

// The third check depends on the order of the turns: the roll takes right to up, where the yaw
// leaves it. Yaw first would take right to backward, which the roll would not move.
TEST(Math, TurnsPositiveYawToTheRightAndPositivePitchDown) {
    EXPECT_TRUE(Near(Quaternion::Euler(0, 90, 0) * Vector3::Forward(), Vector3::Right()));
    EXPECT_TRUE(Near(Quaternion::Euler(90, 0, 0) * Vector3::Forward(), -Vector3::Up()));
    // Roll first, yaw last.
    EXPECT_TRUE(Near(Quaternion::Euler(0, 90, 90) * Vector3::Right(), Vector3::Up()));
    // The axis has length 5, so only its direction may count.
    EXPECT_TRUE(Near(Quaternion::AngleAxis(90, {0, 5, 0}) * Vector3::Forward(), Vector3::Right()));
}

TEST(Math, RotationsRoundTripThroughEulerAnglesAndDirections) {
    Random random(3);
    for (int i = 0; i < 500; ++i) {
        const Quaternion q = random.Rotation();
        const Vector3 angles = EulerAngles(q);
        // Compares the rotations and not their angles, since different angles can describe the
        // same rotation.
        EXPECT_LT(Angle(Quaternion::Euler(angles), q), 0.1f);
        for (const float angle : {angles.x, angles.y, angles.z})
            EXPECT_TRUE(angle >= 0 && angle < 360);
        EXPECT_LT(Angle(Quaternion::LookRotation(q * Vector3::Forward(), q * Vector3::Up()), q), 0.1f);
        const Vector3 to = random.OnSphere();
        EXPECT_TRUE(Near(Quaternion::FromTo(q * Vector3::Up(), to) * (q * Vector3::Up()), to, 2e-3f));
        EXPECT_TRUE(Near(Inverse(q) * (q * to), to));
    }
    // At a pitch of 90 yaw and roll turn about the same axis, so only their combination is known;
    // all of it is expected in the yaw.
    EXPECT_TRUE(Near(EulerAngles(Quaternion::Euler(90, 30, 0)), {90, 30, 0}, 0.1f));
    // Angles come back from 0 up to 360, so -10 becomes 350.
    EXPECT_TRUE(Near(EulerAngles(Quaternion::Euler(-10, 350, 5)), {350, 350, 5}, 0.01f));
    // Opposite directions fix no single axis, so any half turn that reaches the target will do.
    EXPECT_TRUE(Near(Quaternion::FromTo(Vector3::Up(), -Vector3::Up()) * Vector3::Up(), -Vector3::Up()));
    EXPECT_EQ(Quaternion::LookRotation({}), Quaternion::Identity());
    EXPECT_TRUE(Near(Quaternion::LookRotation(Vector3::Up()) * Vector3::Forward(), Vector3::Up()));
}

TEST(Math, NeverOvershoots) {
    EXPECT_EQ(MoveTowards(1, 3, 5), 3);
    EXPECT_EQ(MoveTowards(1, -3, 1), 0);
    EXPECT_EQ(MoveTowards(Vector3{0, 0, 0}, {0, 3, 4}, 5), (Vector3{0, 3, 4}));
    // Takes the short way, which is +30 across the full turn. A step of 10 gives 360, which is not
    // wrapped to 0.
    EXPECT_THAT(MoveTowardsAngle(350, 20, 10), FloatNear(360, kNear));
    EXPECT_EQ(RotateTowards({}, Quaternion::Euler(0, 30, 0), 60), Quaternion::Euler(0, 30, 0));
    EXPECT_THAT(Angle(RotateTowards({}, Quaternion::Euler(0, 90, 0), 30), Quaternion::Euler(0, 30, 0)),
                FloatNear(0, 0.1f));
    float value = 0, speed = 0, last = 0;
    for (int i = 0; i < 200; ++i, last = value) {
        // speed carries the velocity from one step to the next, so the same variable has to be
        // passed each time.
        value = SmoothDamp(value, 10, speed, 0.3f, 0.02f);
        EXPECT_TRUE(value >= last && value <= 10);
    }
    EXPECT_THAT(value, FloatNear(10, 0.001f));
    // The assignment clears the velocity left by the loop and passes speed itself on. A top speed
    // of 5 allows 5 * 0.02 = 0.1 in one step, however far the target is.
    EXPECT_LE(SmoothDamp(0, 1000, speed = 0, 0.3f, 0.02f, 5), 0.1f);
}

TEST(Math, ClampsInterpolations) {
    EXPECT_EQ(Lerp(2, 4, 2), 4);
    EXPECT_EQ(LerpUnclamped(2, 4, 2), 6);
    // An empty range would mean a division by 0, so the answer is 0.
    EXPECT_EQ(InverseLerp(3, 3, 7), 0);
    EXPECT_EQ(InverseLerp(0, 10, 15), 1);
    EXPECT_THAT(LerpAngle(350, 10, 0.5f), FloatNear(360, kNear));
    EXPECT_EQ(DeltaAngle(350, 10), 20);
    // A half turn could go either way and is given as positive.
    EXPECT_EQ(DeltaAngle(0, 180), 180);
    // Wraps into the range from 0 to 3, where the remainder of fmod would stay -1.
    EXPECT_EQ(Repeat(-1, 3), 2);
    EXPECT_LT(Angle(Slerp(Quaternion::Euler(0, 350, 0), Quaternion::Euler(0, 10, 0), 0.5f), {}), 0.1f);
}

TEST(Math, TreatsZeroVectorsAsHavingNoDirection) {
    EXPECT_EQ(Normalized(Vector3()), Vector3());
    EXPECT_EQ(Angle(Vector3(), Vector3::Up()), 0);
    EXPECT_TRUE(Near(ProjectOnPlane({1, 2, 3}, {0, 4, 0}), {1, 0, 3}));
}

TEST(Math, MatricesTransformAndInvert) {
    Random random(5);
    for (int i = 0; i < 100; ++i) {
        // A rotated child under a parent of uneven scale gives a sheared matrix, which the inverse
        // has to undo as well.
        const Matrix4 parent = Matrix4::Compose(random.InSphere() * 50, random.Rotation(), {2, 1, 0.5f});
        const Matrix4 place = parent * Matrix4::Compose(random.InSphere(), random.Rotation(), {1, 3, 1});
        const Vector3 point = random.InSphere() * 10;
        EXPECT_TRUE(Near(Inverse(place).Point(place.Point(point)), point, 1e-2f));
    }
    const Matrix4 place = Matrix4::Compose({1, 2, 3}, Quaternion::Euler(0, 90, 0), {1, 1, 2});
    // Scale comes first and gives {0, 0, 2}, the turn makes it {2, 0, 0}, and the move by {1, 2,
    // 3} ends at {3, 2, 3}.
    EXPECT_TRUE(Near(place.Point({0, 0, 1}), {3, 2, 3}));
    // A direction is scaled and turned but not moved.
    EXPECT_TRUE(Near(place.Direction({0, 0, 1}), {2, 0, 0}));
    // The center moves like a point. The extents are scaled to {1, 1, 2}, and the quarter turn
    // swaps x and z.
    const Bounds turned = Transformed({{0, 0, 1}, {1, 1, 1}}, place);
    EXPECT_TRUE(Near(turned.center, {3, 2, 3}) && Near(turned.extents, {2, 1, 1}));
}

TEST(Math, NoiseIsSmoothAndStaysInItsRange) {
    float low = 1, high = 0;
    for (float x = -20; x < 20; x += 0.05f) {
        const float value = PerlinNoise(x, 0.7f * x + 0.3f);
        EXPECT_THAT(PerlinNoise(x + 0.001f, 0.7f * x + 0.3f), FloatNear(value, 0.01f));
        low = std::min(low, value);
        high = std::max(high, value);
    }
    // The inner limits 0.3 and 0.7 demand real variation; a constant 0.5 would pass all the rest.
    EXPECT_TRUE(low >= 0 && low < 0.3f && high <= 1 && high > 0.7f);
}

TEST(Random, StaysInItsRangesAndRepeatsWithItsSeed) {
    Random random(1), same(1), other(2);
    int sums[5] = {}, differences = 0;
    Vector3 middle;
    for (int i = 0; i < 5000; ++i) {
        const int drawn = random.Int(-2, 3);
        // The upper bound is excluded, so drawn + 2 runs from 0 to 4. ASSERT ends the test before
        // a wrong value could index outside sums.
        ASSERT_TRUE(drawn >= -2 && drawn < 3);
        EXPECT_EQ(same.Int(-2, 3), drawn);
        differences += other.Int(-2, 3) != drawn;
        ++sums[drawn + 2];
    }
    for (const int sum : sums)
        EXPECT_NEAR(sum, 1000, 150);
    // Independent draws from five values differ four times in five, so about 4000 are expected.
    EXPECT_GT(differences, 3000);
    EXPECT_EQ(random.Int(7, 7), 7);
    EXPECT_NE(random.Int(INT_MIN, INT_MAX), random.Int(INT_MIN, INT_MAX))
        << "the full range does not overflow";
    for (int i = 0; i < 5000; ++i) {
        const Vector3 point = random.InSphere();
        middle += point / 5000;
        EXPECT_LE(Length(point), 1 + kNear);
        EXPECT_LE(Length(random.InCircle()), 1 + kNear);
        const float drawn = random.Float(3, 4);
        EXPECT_TRUE(drawn >= 3 && drawn <= 4);
        EXPECT_TRUE(random.Fraction() < 1);
    }
    // Evenly spread points cancel out, so their mean lies near the center.
    EXPECT_TRUE(Near(middle, {}, 0.05f));
}

TEST(Curve, InterpolatesItsKeysAndClampsOutside) {
    const Curve line = Curve::Linear(0, 1, 2, 0);
    EXPECT_EQ(line.At(-5), 1);
    // The line falls from 1 to 0 over a time of 2, so a quarter of it is gone at 0.5.
    EXPECT_THAT(line.At(0.5f), FloatNear(0.75f, kNear));
    EXPECT_EQ(line.At(9), 0);
    const Curve ease = Curve::EaseInOut(0, 1, 180, 0);
    EXPECT_THAT(ease.At(90), FloatNear(0.5f, kNear));
    // A tenth of the way the ease has covered 3 * 0.01 - 2 * 0.001 = 0.028, which leaves 0.972.
    EXPECT_THAT(ease.At(18), FloatNear(0.972f, kNear));
    // Both values are 0, but the key at 0 leaves with a slope of 2. Halfway the cubic weighs that
    // slope by 0.125, which gives 0.25.
    EXPECT_THAT(Curve({{1, 0}, {0, 0, 1, 2}}).At(0.5f), FloatNear(0.25f, kNear));  // keys come in any order
    EXPECT_EQ(Curve().At(3), 0);
}
