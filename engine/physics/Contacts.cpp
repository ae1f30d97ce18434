// The narrow phase. Round shapes are sampled as spheres; polyhedra use the separating-axis test (SAT) to find
// the axis of least penetration, and Sutherland-Hodgman clipping to build the contact manifold.
#include "engine/physics/Shape.h"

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

/// For vectors known to be non-zero.
Vector3 Unit(Vector3 v) {
    return v * (1 / Length(v));
}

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

/// Akenine-Möller's triangle-box overlap test, for a box of this half size at `pose`. Much cheaper than the
/// general test below, because it works in the box's space. Without `exact` the nine edge axes are skipped,
/// which allows false positives.
template <bool exact>
bool OverlapsBox(const TriangleBvh::Triangle& triangle, const Pose& pose, Vector3 half) {
    const Vector3 vertices[] = {pose.ToLocal(triangle.vertices[0]), pose.ToLocal(triangle.vertices[1]),
                                pose.ToLocal(triangle.vertices[2])};
    const auto separates = [&](Vector3 axis) {
        const Interval span = Along(axis, vertices);
        const float radius =
            half.x * std::abs(axis.x) + half.y * std::abs(axis.y) + half.z * std::abs(axis.z);
        return span.min > radius || span.max < -radius;
    };
    const Vector3 edges[] = {vertices[1] - vertices[0], vertices[2] - vertices[1], vertices[0] - vertices[2]};
    if (separates(Cross(edges[0], edges[1]))) return false;
    const auto outside = [&](float Vector3::*axis) {
        const auto [min, max] = std::minmax({vertices[0].*axis, vertices[1].*axis, vertices[2].*axis});
        return min > half.*axis || max < -(half.*axis);
    };
    if (outside(&Vector3::x) || outside(&Vector3::y) || outside(&Vector3::z)) return false;
    return !exact || std::ranges::none_of(edges, [&](Vector3 edge) {
        return separates({0, -edge.z, edge.y}) || separates({edge.z, 0, -edge.x}) ||
               separates({-edge.y, edge.x, 0});
    });
}

enum class Sides { Front, Both };
constexpr int kAllEdges = 0b111;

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
    float most = 1e-3f;
    for (int k = 0; k < 3; ++k) {
        const Vector3 outward =
            Normalized(Cross(triangle.vertices[(k + 1) % 3] - triangle.vertices[k], normal));
        if (const float lean = Dot(outward, direction); lean > most) {
            most = lean;
            edge = k;
        }
    }
    return edge >= 0 && !(convexEdges >> edge & 1);
}

void FindContacts(const Hull& hull, const TriangleBvh::Triangle& triangle, int convexEdges, float margin,
                  std::vector<Contact>& contacts) {
    const Vector3 normal = Unit(triangle.Normal());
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

void AddSphere(const TriangleBvh::Triangle& triangle, int convexEdges, Vector3 center, float radius,
               float margin, std::vector<Contact>& contacts) {
    const Vector3 normal = Unit(triangle.Normal());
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

/// Calls visit(triangle, convexEdges) for the triangles near the shape, in the mesh's space.
template <class Visit>
void ForTrianglesNear(const Shape& mesh, const Pose& relative, const Shape& other, float margin,
                      Visit&& visit) {
    const Aabb box = other.Bounds(relative).Expanded(margin);
    const Vector3 s = mesh.scale;
    mesh.triangles->ForEachIn(
        {{box.min.x / s.x, box.min.y / s.y, box.min.z / s.z},
         {box.max.x / s.x, box.max.y / s.y, box.max.z / s.z}},
        [&](std::uint32_t i) { return visit(mesh.Triangle(i), mesh.triangles->ConvexEdges(i)); });
}

/// Transformed hulls, reused from pair to pair.
Hull& Placed(const Shape& shape, const Pose& at, int which) {
    thread_local Hull placed[2];
    shape.hull.Place(at, placed[which]);
    return placed[which];
}

}  // namespace

void FindContacts(const Shape& a, const Pose& atA, const Shape& b, const Pose& atB, float margin,
                  std::vector<Contact>& contacts) {
    if (a.kind == Shape::Kind::None || b.kind == Shape::Kind::None) return;
    const std::size_t before = contacts.size();
    if (a.kind == Shape::Kind::Mesh || (b.IsRound() && !a.IsRound())) {
        if (b.kind == Shape::Kind::Mesh) return;
        FindContacts(b, atB, a, atA, margin, contacts);
        for (std::size_t i = before; i < contacts.size(); ++i) {
            Contact& contact = contacts[i];
            contact = {contact.point + contact.normal * contact.distance, -contact.normal, contact.distance};
        }
        return;
    }
    Vector3 centers[3];
    if (b.kind != Shape::Kind::Mesh) {
        if (!a.IsRound()) return FindContacts(Placed(a, atA, 0), Placed(b, atB, 1), margin, contacts);
        const int count = SpheresOf(a, atA, centers, [&](Vector3 center) {
            SurfacePoint on;
            b.FindNearest(atB, center, INFINITY, on);
            return on.point;
        });
        for (int i = 0; i < count; ++i)
            AddSphere(b, atB, centers[i], a.radius, margin, contacts);
        return;
    }
    const Pose relative = atB.Relative(atA);
    if (a.IsRound()) {
        ForTrianglesNear(b, relative, a, margin, [&](const TriangleBvh::Triangle& triangle, int convexEdges) {
            const int count = SpheresOf(a, relative, centers, [&](Vector3 center) {
                return NearestOnTriangle(center, triangle.vertices);
            });
            for (int i = 0; i < count; ++i)
                AddSphere(triangle, convexEdges, centers[i], a.radius, margin, contacts);
        });
    } else {
        const Aabb local = a.hull.bounds;
        Pose center = relative;
        center.origin = relative.ToWorld(local.Center());
        const Vector3 half = (local.max - local.min) / 2 + Vector3::One() * margin;
        const Hull* hull = nullptr;  // transformed only if a triangle is close enough
        ForTrianglesNear(b, relative, a, margin, [&](const TriangleBvh::Triangle& triangle, int convexEdges) {
            if (!OverlapsBox<false>(triangle, center, half)) return;
            if (!hull) hull = &Placed(a, relative, 0);
            FindContacts(*hull, triangle, convexEdges, margin, contacts);
        });
    }
    for (std::size_t i = before; i < contacts.size(); ++i) {
        contacts[i].point = atB.ToWorld(contacts[i].point);
        contacts[i].normal = atB.DirectionToWorld(contacts[i].normal);
    }
}

bool Overlap(const Shape& a, const Pose& atA, const Shape& b, const Pose& atB) {
    if (a.kind == Shape::Kind::None || b.kind == Shape::Kind::None) return false;
    if (a.kind == Shape::Kind::Mesh || (b.IsRound() && !a.IsRound()))
        return b.kind != Shape::Kind::Mesh && Overlap(b, atB, a, atA);
    Vector3 centers[3];
    if (b.kind != Shape::Kind::Mesh) {
        if (!a.IsRound()) {
            Axis axis;
            return FindAxis(Placed(a, atA, 0), Placed(b, atB, 1), 0, axis);
        }
        SurfacePoint on;
        const int count = SpheresOf(a, atA, centers, [&](Vector3 center) {
            b.FindNearest(atB, center, INFINITY, on);
            return on.point;
        });
        return std::any_of(centers, centers + count,
                           [&](Vector3 center) { return b.FindNearest(atB, center, a.radius, on); });
    }
    const Pose relative = atB.Relative(atA);
    const Hull* hull = a.kind == Shape::Kind::Hull ? &Placed(a, relative, 0) : nullptr;
    bool found = false;
    ForTrianglesNear(b, relative, a, 0, [&](const TriangleBvh::Triangle& triangle, int) {
        if (a.kind == Shape::Kind::Box) {
            found = OverlapsBox<true>(triangle, relative, a.half);
        } else if (hull) {
            Axis axis;
            found = FindAxis(*hull, triangle, Unit(triangle.Normal()), 0, Sides::Both, kAllEdges, axis);
        } else {
            const auto nearest = [&](Vector3 center) { return NearestOnTriangle(center, triangle.vertices); };
            const int count = SpheresOf(a, relative, centers, nearest);
            found = std::any_of(centers, centers + count,
                                [&](Vector3 center) { return Distance(center, nearest(center)) < a.radius; });
        }
        return !found;
    });
    return found;
}

}  // namespace engine
