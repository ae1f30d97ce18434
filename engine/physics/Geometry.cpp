/*
 * Finds nearest points by projecting onto a segment, line or plane and limiting the result to the
 * primitive; the query for two segments is built from the one for a point and a segment.
 */
#include "engine/physics/Geometry.h"

namespace engine {

Vector3 NearestOnSegment(Vector3 point, Vector3 a, Vector3 b) {
    const Vector3 along = b - a;
    const float length = LengthSquared(along);
    return length > 0 ? a + along * std::clamp(Dot(point - a, along) / length, 0.0f, 1.0f) : a;
}

Vector3 NearestOnTriangle(Vector3 point, const Vector3 (&vertices)[3], int* edges) {
    const Vector3 &a = vertices[0], &b = vertices[1], &c = vertices[2];
    int dummy;
    int& on = edges ? *edges : dummy;
    const Vector3 ab = b - a, ac = c - a, ap = point - a;
    const float d1 = Dot(ab, ap), d2 = Dot(ac, ap);
    // A corner reports both edges that meet there: a belongs to edge 0 (bit 1) and edge 2 (bit 4).
    if (d1 <= 0 && d2 <= 0) return on = 1 | 4, a;
    const Vector3 bp = point - b;
    const float d3 = Dot(ab, bp), d4 = Dot(ac, bp);
    if (d3 >= 0 && d4 <= d3) return on = 1 | 2, b;
    // vc, vb and va are the unscaled barycentric weights of c, b and a; a negative one puts the
    // point beyond the opposite edge.
    const float vc = d1 * d4 - d3 * d2;
    if (vc <= 0 && d1 >= 0 && d3 <= 0) return on = 1, a + ab * (d1 / (d1 - d3));
    const Vector3 cp = point - c;
    const float d5 = Dot(ab, cp), d6 = Dot(ac, cp);
    if (d6 >= 0 && d5 <= d6) return on = 2 | 4, c;
    const float vb = d5 * d2 - d1 * d6;
    if (vb <= 0 && d2 >= 0 && d6 <= 0) return on = 4, a + ac * (d2 / (d2 - d6));
    const float va = d3 * d6 - d5 * d4;
    if (va <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0)
        return on = 2, b + (c - b) * ((d4 - d3) / (d4 - d3 + d5 - d6));
    const float scale = 1 / (va + vb + vc);
    return on = 0, a + ab * (vb * scale) + ac * (vc * scale);
}

void NearestOfSegments(Vector3 a0, Vector3 a1, Vector3 b0, Vector3 b1, Vector3& onA, Vector3& onB) {
    const Vector3 a = a1 - a0, b = b1 - b0, r = a0 - b0;
    const float aa = LengthSquared(a), bb = LengthSquared(b), ab = Dot(a, b), ar = Dot(a, r), br = Dot(b, r);
    const float denominator = aa * bb - ab * ab;
    // Parallel or zero-length segments have no unique solution, so the middle of a0-a1 is the
    // start.
    float s =
        denominator > 1e-6f * aa * bb ? std::clamp((ab * br - ar * bb) / denominator, 0.0f, 1.0f) : 0.5f;
    // s ignores the ends of b0-b1, so onA is found again from the clamped onB.
    onB = NearestOnSegment(a0 + a * s, b0, b1);
    onA = NearestOnSegment(onB, a0, a1);
    onB = NearestOnSegment(onA, b0, b1);
}

}  // namespace engine
