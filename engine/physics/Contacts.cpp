// Round shapes are sampled as spheres; polyhedra use the separating-axis test (SAT) to find
// the axis of least penetration, and Sutherland-Hodgman clipping to build the contact manifold.
#include "engine/physics/Contacts.h"

namespace engine {
namespace {

/// A face being clipped.
struct Polygon {
    static constexpr int kMax = 2 * Hull::kMaxPoints;
    union {
        Vector3 points[kMax];  // uninitialized: most polygons have few vertices
    };
    int count = 0;

    Polygon() {}
    void Add(Vector3 point) {
        if (count < kMax) points[count++] = point;
    }
    void AddFace(const Hull& hull, const Hull::Face& face) {
        for (int i = 0; i < face.count; ++i)
            Add(hull.points[hull.loops[face.first + i]]);
    }
    /// Adds what of `whole` lies below the plane.
    void AddBelow(const Polygon& whole, Vector3 normal, float offset) {
        float above = Dot(normal, whole.points[0]) - offset;
        for (int i = 0; i < whole.count; ++i) {
            const Vector3 a = whole.points[i], b = whole.points[i + 1 < whole.count ? i + 1 : 0];
            const float next = Dot(normal, b) - offset;
            if (above <= 0) Add(a);
            if ((above < 0 && next > 0) || (above > 0 && next < 0))
                Add(a + (b - a) * (above / (above - next)));
            above = next;
        }
    }
    /// Clips to the side planes of a face whose loop winds around `normal` like those of a hull.
    void ClipToFace(const Vector3* vertices, int cornerCount, Vector3 normal) {
        Polygon other;
        Polygon *whole = this, *part = &other;
        for (int i = 0; i < cornerCount && whole->count > 0; ++i) {
            const Vector3 a = vertices[i],
                          outward = Cross(vertices[i + 1 < cornerCount ? i + 1 : 0] - a, normal);
            part->count = 0;
            part->AddBelow(
                *whole, outward,
                Dot(outward, a) + 1e-4f * (std::abs(outward.x) + std::abs(outward.y) + std::abs(outward.z)));
            std::swap(whole, part);
        }
        if (whole == this) return;
        std::copy_n(whole->points, whole->count, points);
        count = whole->count;
    }
};

struct Interval {
    float min = INFINITY, max = -INFINITY;
    void Include(float value) {
        min = std::min(min, value);
        max = std::max(max, value);
    }
};

template <class Points>
Interval Along(Vector3 axis, const Points& points) {
    Interval span;
    for (const Vector3& point : points)
        span.Include(Dot(axis, point));
    return span;
}

/// The best axis of the separating-axis test: least penetration, or greatest separation.
struct Axis {
    enum class Kind { FaceOfSecond, FaceOfFirst, Edges };
    Kind kind = Kind::FaceOfSecond;
    int face = 0;
    Vector3 normal;  // from the second solid to the first
    float gap = -1e30f;

    /// Prefers what came before unless the other is clearly better, so that contacts don't flicker.
    void Offer(Kind otherKind, int otherFace, Vector3 otherNormal, float otherGap) {
        if (otherGap > gap + 0.002f + 0.02f * std::abs(gap))
            *this = {otherKind, otherFace, otherNormal, otherGap};
    }
};

/// An edge-edge contact, at the closest points of the two edges.
template <class Points>
void AddCrossing(const Hull& first, const Points& second, const Axis& axis, std::vector<Contact>& contacts) {
    const auto extreme = [](const auto& points, Vector3 normal, Vector3& a, Vector3& b) {
        float lowest = INFINITY, next = INFINITY;
        for (const Vector3& point : points) {
            const float height = Dot(normal, point);
            if (height < lowest) {
                next = lowest;
                b = a;
                lowest = height;
                a = point;
            } else if (height < next) {
                next = height;
                b = point;
            }
        }
    };
    Vector3 a0, a1, b0, b1, onA, onB;
    extreme(first.points, axis.normal, a0, a1);
    extreme(second, -axis.normal, b0, b1);
    NearestOfSegments(a0, a1, b0, b1, onA, onB);
    contacts.push_back({onB, axis.normal, axis.gap});
}

/// The part of `polygon` (of the second solid) that a face of the first covers.
void AddUnderFirst(const Hull& first, const Hull::Face& face, Polygon& polygon, float margin,
                   std::vector<Contact>& contacts) {
    Polygon around;
    around.AddFace(first, face);
    polygon.ClipToFace(around.points, around.count, face.normal);
    for (int i = 0; i < polygon.count; ++i) {
        const float distance = Dot(face.normal, polygon.points[i]) - face.offset;
        if (distance < margin) contacts.push_back({polygon.points[i], -face.normal, distance});
    }
}

/// The part of the first solid's face that lies over this face of the second.
void AddOverSecond(const Hull& first, const Vector3* vertices, int count, Vector3 normal, float margin,
                   std::vector<Contact>& contacts) {
    const auto opposite = std::min_element(first.faces.begin(), first.faces.end(),
                                           [&](const Hull::Face& a, const Hull::Face& b) {
                                               return Dot(a.normal, normal) < Dot(b.normal, normal);
                                           });
    Polygon polygon;
    polygon.AddFace(first, *opposite);
    polygon.ClipToFace(vertices, count, normal);
    const float offset = Dot(normal, vertices[0]);
    for (int i = 0; i < polygon.count; ++i) {
        const float distance = Dot(normal, polygon.points[i]) - offset;
        if (distance < margin) contacts.push_back({polygon.points[i] - normal * distance, normal, distance});
    }
}

/// The separating-axis test; false when an axis separates them by more than `margin`.
bool FindAxis(const Hull& a, const Hull& b, float margin, Axis& best) {
    for (std::size_t i = 0; i < b.faces.size(); ++i) {
        const float gap = Along(b.faces[i].normal, a.points).min - b.faces[i].offset;
        if (gap > margin) return false;
        best.Offer(Axis::Kind::FaceOfSecond, static_cast<int>(i), b.faces[i].normal, gap);
    }
    for (std::size_t i = 0; i < a.faces.size(); ++i) {
        const float gap = Along(a.faces[i].normal, b.points).min - a.faces[i].offset;
        if (gap > margin) return false;
        best.Offer(Axis::Kind::FaceOfFirst, static_cast<int>(i), -a.faces[i].normal, gap);
    }
    for (const Vector3 edgeA : a.edges) {
        for (const Vector3 edgeB : b.edges) {
            Vector3 axis = Cross(edgeA, edgeB);
            const float length = Length(axis);
            if (length < 1e-3f) continue;
            axis = axis / length;
            if (Dot(axis, a.center - b.center) < 0) axis = -axis;
            const float gap = Along(axis, a.points).min - Along(axis, b.points).max;
            if (gap > margin) return false;
            best.Offer(Axis::Kind::Edges, 0, axis, gap);
        }
    }
    return true;
}

void FindContacts(const Hull& a, const Hull& b, float margin, std::vector<Contact>& contacts) {
    Axis axis;
    if (!FindAxis(a, b, margin, axis)) return;
    if (axis.kind == Axis::Kind::Edges) {
        AddCrossing(a, b.points, axis, contacts);
    } else if (axis.kind == Axis::Kind::FaceOfSecond) {
        Polygon face;
        face.AddFace(b, b.faces[axis.face]);
        AddOverSecond(a, face.points, face.count, axis.normal, margin, contacts);
    } else {
        const auto opposite =
            std::max_element(b.faces.begin(), b.faces.end(), [&](const Hull::Face& f, const Hull::Face& g) {
                return Dot(f.normal, axis.normal) < Dot(g.normal, axis.normal);
            });
        Polygon polygon;
        polygon.AddFace(b, *opposite);
        AddUnderFirst(a, a.faces[axis.face], polygon, margin, contacts);
    }
}

/// Half the extent along `axis` of a box of this half size.
float ProjectedRadius(Vector3 half, Vector3 axis) {
    return half.x * std::abs(axis.x) + half.y * std::abs(axis.y) + half.z * std::abs(axis.z);
}

/// Whether an axis of the box separates it from a triangle that is given in the box's space.
bool IsOutsideBox(const Vector3 (&vertices)[3], const Aabb& box) {
    const Float4 a = ToFloat4(vertices[0]), b = ToFloat4(vertices[1]), c = ToFloat4(vertices[2]);
    return !BoxesOverlap(Min(Min(a, b), c), Max(Max(a, b), c), ToFloat4(box.min), ToFloat4(box.max));
}

/// The nine edge axes of Akenine-Möller's triangle-box overlap test, for a box around the origin.
bool DoEdgeAxesSeparate(const Vector3 (&vertices)[3], Vector3 half) {
    const auto separates = [&](Vector3 axis) {
        const Interval span = Along(axis, vertices);
        const float radius = ProjectedRadius(half, axis);
        return span.min > radius || span.max < -radius;
    };
    const Vector3 edges[] = {vertices[1] - vertices[0], vertices[2] - vertices[1], vertices[0] - vertices[2]};
    return std::ranges::any_of(edges, [&](Vector3 edge) {
        return separates({0, -edge.z, edge.y}) || separates({edge.z, 0, -edge.x}) ||
               separates({-edge.y, edge.x, 0});
    });
}

enum class Sides { Front, Both };
constexpr int kAllEdges = 0b111;
constexpr float kGrazingDepth = 0.05f, kFarBehind = 0.5f;  // metres
constexpr float kNearlyPerpendicular = 0.1f;               // cosine

/// The same against one triangle with this front `normal`. Bit k of `edges` adds the axes of the triangle's
/// edge k; without all of them there may be false positives.
bool FindAxis(const Hull& hull, const TriangleBvh::Triangle& triangle, Vector3 normal, float margin,
              Sides sides, int edges, Axis& best) {
    const Vector3(&vertices)[3] = triangle.vertices;
    const float offset = Dot(normal, vertices[0]);
    const Interval heights = Along(normal, hull.points);
    if (heights.min - offset > margin || offset - heights.max > margin) return false;
    best.Offer(Axis::Kind::FaceOfSecond, 0, normal, heights.min - offset);
    // A hull that rests on the plane, as most do: no other axis can be much better, and clipping will tell
    // whether it is over this triangle.
    if (sides == Sides::Front && best.gap > -margin) return true;
    for (std::size_t i = 0; i < hull.faces.size(); ++i) {
        const Hull::Face& face = hull.faces[i];
        const float gap = Along(face.normal, vertices).min - face.offset;
        if (gap > margin) return false;
        // It only grazes the triangle, as a plank on a block does the block's sides. Their normals would push it
        // off the block, and the top has the contacts.
        if (sides == Sides::Front && gap > -kGrazingDepth && heights.min - offset < -kFarBehind &&
            std::abs(Dot(face.normal, normal)) < kNearlyPerpendicular)
            return false;
        if (sides == Sides::Both || Dot(face.normal, normal) < 0)
            best.Offer(Axis::Kind::FaceOfFirst, static_cast<int>(i), -face.normal, gap);
    }
    if (!edges) return true;
    for (const Vector3 edge : hull.edges) {
        for (int k = 0; k < 3; ++k) {
            if (!(edges >> k & 1)) continue;
            Vector3 axis = Cross(edge, vertices[(k + 1) % 3] - vertices[k]);
            const float length = Length(axis);
            if (length < 1e-3f * Length(vertices[(k + 1) % 3] - vertices[k])) continue;
            axis = axis / length;
            const Interval of = Along(axis, hull.points), on = Along(axis, vertices);
            const bool above = of.min - on.max > on.min - of.max;
            const float gap = above ? of.min - on.max : on.min - of.max;
            if (gap > margin) return false;
            if (!above) axis = -axis;
            if (sides == Sides::Both || Dot(axis, normal) > 0) best.Offer(Axis::Kind::Edges, 0, axis, gap);
        }
    }
    return true;
}

/// Whether a normal along `direction` could only come from an internal (flat or concave) edge. Bodies would
/// catch on such edges.
bool IsInternalEdgeNormal(const TriangleBvh::Triangle& triangle, int convexEdges, Vector3 normal,
                          Vector3 direction) {
    int edge = -1;
    float maxLean = 1e-3f;
    for (int k = 0; k < 3; ++k) {
        const Vector3 outward =
            Normalized(Cross(triangle.vertices[(k + 1) % 3] - triangle.vertices[k], normal));
        if (const float lean = Dot(outward, direction); lean > maxLean) {
            maxLean = lean;
            edge = k;
        }
    }
    return edge >= 0 && !(convexEdges >> edge & 1);
}

void FindContacts(const Hull& hull, const TriangleBvh::Triangle& triangle, Vector3 normal, int convexEdges,
                  float margin, std::vector<Contact>& contacts) {
    if (Dot(normal, hull.center - triangle.vertices[0]) < 0) return;  // it is behind
    // Only convex edges can be touched alone; elsewhere face clipping finds the contact anyway.
    Axis axis;
    if (!FindAxis(hull, triangle, normal, margin, Sides::Front, convexEdges, axis)) return;
    if (axis.kind == Axis::Kind::FaceOfSecond ||
        IsInternalEdgeNormal(triangle, convexEdges, normal, axis.normal)) {
        AddOverSecond(hull, triangle.vertices, 3, normal, margin, contacts);
    } else if (axis.kind == Axis::Kind::Edges) {
        AddCrossing(hull, triangle.vertices, axis, contacts);
    } else {
        Polygon polygon;
        for (const Vector3 vertex : triangle.vertices)
            polygon.Add(vertex);
        AddUnderFirst(hull, hull.faces[axis.face], polygon, margin, contacts);
    }
}

/// The spheres that sample a round shape: its ends, and the point between them nearest to the other shape,
/// which `nearest` finds.
template <class Nearest>
int SpheresOf(const Shape& round, const Pose& at, Vector3 (&centers)[3], Nearest&& nearest) {
    centers[0] = at.origin + at.y * round.reach;
    if (round.reach <= 0) return 1;
    centers[1] = at.origin - at.y * round.reach;
    centers[2] = at.origin;
    for (int i = 0; i < 4; ++i)
        centers[2] = NearestOnSegment(nearest(centers[2]), centers[0], centers[1]);
    const float apart = std::min(Distance(centers[2], centers[0]), Distance(centers[2], centers[1]));
    return apart > 0.1f * round.radius ? 3 : 2;
}

void AddSphere(const Shape& other, const Pose& at, Vector3 center, float radius, float margin,
               std::vector<Contact>& contacts) {
    SurfacePoint on;
    if (other.FindNearest(at, center, radius + margin, on))
        contacts.push_back({on.point, on.normal, on.distance - radius});
}

void AddSphere(const MeshTriangle& near, Vector3 center, float radius, float margin,
               std::vector<Contact>& contacts) {
    const auto& [min, max, triangle, normal, convexEdges] = near;
    const float height = Dot(normal, center - triangle.vertices[0]);
    if (height < 0 || height > radius + margin) return;
    int edges = 0;
    const Vector3 on = NearestOnTriangle(center, triangle.vertices, &edges), away = center - on;
    const float distance = Length(away);
    if (distance > radius + margin) return;
    if (edges == 0 || distance < 1e-5f)
        contacts.push_back({on, normal, height - radius});
    else if ((edges & convexEdges) ||
             height > 0.995f * distance)  // else the neighbour across the internal edge has the contact
        contacts.push_back({on, away / distance, distance - radius});
}

/// Calls visit(triangle) for the triangles whose AABBs overlap the box, until it returns true.
template <class Visit>
bool AnyTriangleIn(std::span<const MeshTriangle> triangles, const Aabb& box, Visit&& visit) {
    const Float4 min = ToFloat4(box.min), max = ToFloat4(box.max);
    return std::ranges::any_of(triangles, [&](const MeshTriangle& near) {
        return BoxesOverlap(near.min, near.max, min, max) && visit(near);
    });
}

/// Calls visit(triangle, normal, convexEdges) for the triangles that may come within `margin` of the hull's
/// oriented bounding box, until it returns true. They are given in the hull's space: three vertices are cheaper to
/// transform than the hull.
template <class Visit>
bool AnyTriangleNearHull(const PlacedShape& convex, const PlacedShape& mesh, float margin, Visit&& visit) {
    const Pose relative = mesh.pose.Relative(convex.pose);
    const Aabb box = convex.shape.hull.bounds.Expanded(margin);
    const Vector3 center = relative.ToWorld(box.Center()), half = (box.max - box.min) / 2;
    return AnyTriangleIn(mesh.triangles, box.At(relative), [&](const MeshTriangle& near) {
        const Vector3(&vertices)[3] = near.triangle.vertices;
        const Vector3 normal = relative.DirectionToLocal(near.normal);
        if (std::abs(Dot(near.normal, center - vertices[0])) > ProjectedRadius(half, normal)) return false;
        const TriangleBvh::Triangle local = {
            {relative.ToLocal(vertices[0]), relative.ToLocal(vertices[1]), relative.ToLocal(vertices[2])}};
        return !IsOutsideBox(local.vertices, box) && visit(local, normal, near.convexEdges);
    });
}

/// Calls visit(triangle, center) for the spheres that sample the round shape near each triangle, until it
/// returns true. Both are in the mesh's space.
template <class Visit>
bool AnySphereNearMesh(const PlacedShape& round, const PlacedShape& mesh, float margin, Visit&& visit) {
    const Pose relative = mesh.pose.Relative(round.pose);
    const Aabb box = round.shape.Bounds(relative).Expanded(margin);
    return AnyTriangleIn(mesh.triangles, box, [&](const MeshTriangle& near) {
        Vector3 centers[3];
        const int count = SpheresOf(round.shape, relative, centers, [&](Vector3 center) {
            return NearestOnTriangle(center, near.triangle.vertices);
        });
        return std::any_of(centers, centers + count, [&](Vector3 center) { return visit(near, center); });
    });
}

int SpheresNear(const PlacedShape& round, const PlacedShape& solid, Vector3 (&centers)[3]) {
    return SpheresOf(round.shape, round.pose, centers, [&](Vector3 center) {
        SurfacePoint on;
        solid.shape.FindNearest(solid.pose, center, INFINITY, on);
        return on.point;
    });
}

/// The second hull in the space of the first, valid until the next call; null when the face axes of their oriented
/// bounding boxes separate them by more than `margin`.
const Hull* NearHull(const PlacedShape& first, const PlacedShape& second, float margin) {
    const Pose relative = first.pose.Relative(second.pose);
    const Aabb a = first.shape.hull.bounds.Expanded(margin), &b = second.shape.hull.bounds;
    if (!a.Overlaps(b.At(relative)) || !b.Overlaps(a.At(relative.Inverse()))) return nullptr;
    thread_local Hull placed;
    second.shape.hull.Place(relative, placed);
    return &placed;
}

/// The tests expect a mesh second, and otherwise a round shape first.
bool NeedSwapping(const Shape& a, const Shape& b) {
    return a.kind == Shape::Kind::Mesh || (b.IsRound() && !a.IsRound());
}

bool CanTouch(const Shape& a, const Shape& b) {
    using enum Shape::Kind;
    return a.kind != None && b.kind != None && (a.kind != Mesh || b.kind != Mesh);
}

}  // namespace

void FindContacts(const PlacedShape& a, const PlacedShape& b, float margin, std::vector<Contact>& contacts) {
    if (!CanTouch(a.shape, b.shape)) return;
    const std::size_t before = contacts.size();
    const auto added = [&] { return std::span(contacts).subspan(before); };
    const auto toWorld = [&](const Pose& space) {
        for (Contact& contact : added())
            contact = {space.ToWorld(contact.point), space.DirectionToWorld(contact.normal),
                       contact.distance};
    };
    const bool isMesh = b.shape.kind == Shape::Kind::Mesh;
    if (NeedSwapping(a.shape, b.shape)) {
        FindContacts(b, a, margin, contacts);
        for (Contact& contact : added())
            contact = {contact.point + contact.normal * contact.distance, -contact.normal, contact.distance};
    } else if (isMesh && a.shape.IsRound()) {
        AnySphereNearMesh(a, b, margin, [&](const MeshTriangle& near, Vector3 center) {
            AddSphere(near, center, a.shape.radius, margin, contacts);
            return false;
        });
        toWorld(b.pose);
    } else if (isMesh) {
        AnyTriangleNearHull(a, b, margin, [&](const auto& triangle, Vector3 normal, int convexEdges) {
            FindContacts(a.shape.hull, triangle, normal, convexEdges, margin, contacts);
            return false;
        });
        toWorld(a.pose);
    } else if (a.shape.IsRound()) {
        Vector3 centers[3];
        for (int i = 0, count = SpheresNear(a, b, centers); i < count; ++i)
            AddSphere(b.shape, b.pose, centers[i], a.shape.radius, margin, contacts);
    } else if (const Hull* other = NearHull(a, b, margin)) {
        FindContacts(a.shape.hull, *other, margin, contacts);
        toWorld(a.pose);
    }
}

bool Overlap(const PlacedShape& a, const PlacedShape& b) {
    if (!CanTouch(a.shape, b.shape)) return false;
    if (NeedSwapping(a.shape, b.shape)) return Overlap(b, a);
    const bool isMesh = b.shape.kind == Shape::Kind::Mesh;
    if (isMesh && a.shape.IsRound()) {
        return AnySphereNearMesh(a, b, 0, [&](const MeshTriangle& near, Vector3 center) {
            return Distance(center, NearestOnTriangle(center, near.triangle.vertices)) < a.shape.radius;
        });
    }
    Axis axis;
    if (isMesh) {
        return AnyTriangleNearHull(a, b, 0, [&](const auto& triangle, Vector3 normal, int) {
            return a.shape.kind == Shape::Kind::Box
                       ? !DoEdgeAxesSeparate(triangle.vertices, a.shape.half)
                       : FindAxis(a.shape.hull, triangle, normal, 0, Sides::Both, kAllEdges, axis);
        });
    }
    if (!a.shape.IsRound()) {
        const Hull* other = NearHull(a, b, 0);
        return other && FindAxis(a.shape.hull, *other, 0, axis);
    }
    Vector3 centers[3];
    SurfacePoint on;
    return std::any_of(centers, centers + SpheresNear(a, b, centers), [&](Vector3 center) {
        return b.shape.FindNearest(b.pose, center, a.shape.radius, on);
    });
}

}  // namespace engine
