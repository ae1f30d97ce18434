/*
 * Measures collision shapes and finds where points, rays and swept spheres meet them. FindNearest
 * is the base: it works in the shape's own space and gives a distance that is negative inside
 * solids, and CastSphere advances by such distances. In the casts, `hit.distance` is the limit on
 * entry and the distance of the hit on success, so one variable can be carried over many shapes.
 * Mesh triangles stay unscaled in their tree: searches divide by the scale on the way in, and
 * Triangle() multiplies on the way out.
 */
#include "engine/physics/Shape.h"

namespace engine {
namespace {

constexpr float kTouch = 1e-3f;  // a swept sphere this near has hit

// Takes a vector into the unscaled space of a mesh tree. OfMesh accepts no scale near 0, so the
// division is defined.
Vector3 Divide(Vector3 a, Vector3 b) {
    return {a.x / b.x, a.y / b.y, a.z / b.z};
}

SurfacePoint NearestOnSphere(Vector3 point, Vector3 center, float radius) {
    const Vector3 away = point - center;
    const float distance = Length(away);
    // At the very centre all directions are equally near, so up is chosen rather than dividing by
    // 0.
    const Vector3 normal = distance > 1e-9f ? away / distance : Vector3::Up();
    return {center + normal * radius, normal, distance - radius};
}

SurfacePoint NearestOnHull(const Hull& hull, Vector3 point) {
    // Finds the face plane that the point is highest above, or least deep under. The hull needs at
    // least one face, which OfHull checks.
    const Hull::Face* top = nullptr;
    float height = -INFINITY;
    for (const Hull::Face& face : hull.faces) {
        const float above = Dot(face.normal, point) - face.offset;
        if (above > height) {
            height = above;
            top = &face;
        }
    }
    // Inside, the shortest way out is through that face: at a height of -0.2 the surface point
    // lies 0.2 along its normal.
    if (height <= 0) return {point - top->normal * height, top->normal, height};
    SurfacePoint nearest{{}, {}, INFINITY};
    for (const Hull::Face& face : hull.faces) {
        // Seen from outside, the nearest point lies on a face whose front the point can see, so
        // the others are skipped.
        if (Dot(face.normal, point) <= face.offset) continue;
        // Splits the face into a fan around its first corner: four corners give the triangles 0 1
        // 2 and 0 2 3.
        for (int i = 2; i < face.count; ++i) {
            const Vector3 on = NearestOnTriangle(
                point, {hull.points[hull.loops[face.first]], hull.points[hull.loops[face.first + i - 1]],
                        hull.points[hull.loops[face.first + i]]});
            if (const float distance = Distance(point, on); distance < nearest.distance)
                nearest = {on, distance > 1e-6f ? (point - on) / distance : face.normal, distance};
        }
    }
    return nearest;
}

SurfacePoint NearestOnBox(Vector3 half, Vector3 p) {
    const Vector3 on = {std::clamp(p.x, -half.x, half.x), std::clamp(p.y, -half.y, half.y),
                        std::clamp(p.z, -half.z, half.z)};
    const float distance = Distance(p, on);
    if (distance > 0) return {on, (p - on) / distance, distance};
    // Clamping changed nothing, so the point is inside or on the surface. It leaves by the face
    // with the least depth: in a box of half size 1, (0.9, 0, 0) gives (1, 0, 0) and a distance of
    // -0.1.
    const float x = half.x - std::abs(p.x), y = half.y - std::abs(p.y), z = half.z - std::abs(p.z);
    if (x <= y && x <= z)
        return {{std::copysign(half.x, p.x), p.y, p.z}, {std::copysign(1.0f, p.x), 0, 0}, -x};
    if (y <= z) return {{p.x, std::copysign(half.y, p.y), p.z}, {0, std::copysign(1.0f, p.y), 0}, -y};
    return {{p.x, p.y, std::copysign(half.z, p.z)}, {0, 0, std::copysign(1.0f, p.z)}, -z};
}

/// The surface of a triangle, from both sides.
SurfacePoint NearestOnSheet(const TriangleBvh::Triangle& triangle, Vector3 point) {
    const Vector3 on = NearestOnTriangle(point, triangle.vertices), away = point - on;
    const float distance = Length(away);
    // The normal points to the side the point is on. A point on the sheet has no side and gets the
    // triangle's own normal.
    return {on, distance > 1e-6f ? away / distance : Normalized(triangle.Normal()), distance};
}

bool CastRayAtSphere(Vector3 origin, Vector3 direction, Vector3 center, float radius, SurfacePoint& hit) {
    const Vector3 to = origin - center;
    // Solves t² + 2bt + c = 0 for a direction of length 1. From 5 away, straight at a radius of 1:
    // b = -5, c = 24, root = 1, so the hit is at 4.
    const float b = Dot(to, direction), c = LengthSquared(to) - radius * radius, root = b * b - c;
    // In order: starts inside or on the sphere, moves away from it, passes beside it.
    if (c <= 0 || b >= 0 || root < 0) return false;
    const float distance = -b - std::sqrt(root);
    if (distance >= hit.distance) return false;
    hit = {origin + direction * distance, (to + direction * distance) / radius, distance};
    return true;
}

/// Conservative advancement of a sphere towards a convex shape: `nearest` gives a separating plane, up to
/// which the sphere can safely move.
template <class Nearest>
bool Fly(Vector3 origin, float sphereRadius, Vector3 direction, SurfacePoint& hit, Nearest&& nearest) {
    float distance = 0;
    for (int i = 0; i < 64; ++i) {
        const SurfacePoint near = nearest(origin + direction * distance);
        const float gap = near.distance - sphereRadius, closing = -Dot(direction, near.normal);
        // An overlap at the start is not a hit. A sphere that does not approach the plane can't
        // reach a convex shape behind it, so the search ends there.
        if ((i == 0 && gap <= 0) || closing <= 1e-6f) return false;
        if (gap < kTouch) {
            hit = {near.point, near.normal, distance};
            return true;
        }
        // Moves on until the sphere would touch the plane: a gap of 2 approached at 0.5 per metre
        // allows 4 metres. The shape lies behind the plane, so nothing is skipped.
        distance += gap / closing;
        if (distance >= hit.distance) return false;
    }
    return false;
}

}  // namespace

Shape Shape::OfBox(Vector3 half) {
    Shape shape;
    shape.kind = Kind::Box;
    constexpr float thinnest = 5e-4f;  // also what is meant as a plane has sides
    half = {std::max(half.x, thinnest), std::max(half.y, thinnest), std::max(half.z, thinnest)};
    shape.half = half;
    shape.hull = Hull::OfBox(half);
    return shape;
}
Shape Shape::OfSphere(float radius) {
    Shape shape;
    shape.kind = Kind::Sphere;
    shape.radius = radius;
    return shape;
}
// `reach` runs from the middle to the centre of either cap, along y: a radius of 0.5 and a reach
// of 0.5 make a height of 2.
Shape Shape::OfCapsule(float radius, float reach) {
    Shape shape;
    shape.kind = Kind::Capsule;
    shape.radius = radius;
    shape.reach = reach;
    return shape;
}
Shape Shape::OfHull(Hull hull) {
    Shape shape;
    if (hull.faces.empty()) return shape;
    shape.kind = Kind::Hull;
    shape.hull = std::move(hull);
    return shape;
}
Shape Shape::OfMesh(std::shared_ptr<const TriangleBvh> triangles, Vector3 scale) {
    Shape shape;
    if (std::min({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)}) < 1e-5f) return shape;
    // Dividing a search box by a negative scale would swap its min and max, so a mirrored mesh
    // gets its own tree with the scale applied to the vertices.
    if (std::min({scale.x, scale.y, scale.z}) < 0) {
        std::vector<TriangleBvh::Triangle> mirrored(triangles->Triangles().begin(),
                                                    triangles->Triangles().end());
        for (auto& [vertices] : mirrored) {
            for (Vector3& vertex : vertices)
                vertex = engine::Scale(vertex, scale);
            // An odd number of mirrored axes reverses the winding, and with it the normals;
            // swapping two corners restores it. Two mirrored axes cancel out.
            if (scale.x * scale.y * scale.z < 0) std::swap(vertices[1], vertices[2]);
        }
        triangles = std::make_shared<TriangleBvh>(std::move(mirrored));
        scale = Vector3::One();
    }
    shape.kind = Kind::Mesh;
    shape.triangles = std::move(triangles);
    shape.scale = scale;
    return shape;
}

Aabb Shape::Bounds(const Pose& at) const {
    switch (kind) {
        case Kind::Box:
            return Aabb{-half, half}.At(at);
        case Kind::Hull: {
            Aabb box;
            for (const Vector3 point : hull.points)
                box.Include(at.ToWorld(point));
            return box;
        }
        case Kind::Mesh: {
            const Aabb box = triangles->Bounds();
            return Aabb{Scale(box.min, scale), Scale(box.max, scale)}.At(at);
        }
        // A sphere is handled as a capsule whose reach is 0.
        default: {
            Aabb box;
            box.Include(at.origin + at.y * reach);
            box.Include(at.origin - at.y * reach);
            return box.Expanded(radius);
        }
    }
}

float Shape::Volume() const {
    switch (kind) {
        case Kind::Box:
            return 8 * half.x * half.y * half.z;
        case Kind::Hull:
            return hull.Volume();
        case Kind::Sphere:
        case Kind::Capsule:
            // A whole sphere from the two caps plus a cylinder of length 2 * reach.
            return kPi * radius * radius * (4.0f / 3 * radius + 2 * reach);
        default:
            return 0;
    }
}

// Per unit of mass, about the shape's axes. Apart from the sphere, shapes are treated as boxes:
// half sizes of (1, 2, 3) give (4 + 9) / 3 = 4.33 about x. A hull uses the size of its bounds.
Vector3 Shape::Inertia() const {
    Vector3 size = half;
    if (kind == Kind::Sphere) return Vector3::One() * (0.4f * radius * radius);
    if (kind == Kind::Capsule) size = {radius * 0.87f, reach + radius * 0.87f, radius * 0.87f};
    if (kind == Kind::Hull) {
        const Aabb box = hull.bounds;
        size = (box.max - box.min) * 0.5f;
    }
    const Vector3 square = engine::Scale(size, size) / 3;
    return {square.y + square.z, square.x + square.z, square.x + square.y};
}

float Shape::Thickness() const {
    switch (kind) {
        case Kind::Box:
            return std::min({half.x, half.y, half.z});
        case Kind::Hull: {
            // The distance from the hull's centre to the closest face plane, which matches the
            // radius of a sphere and the smallest half size of a box.
            float thickness = INFINITY;
            for (const Hull::Face& face : hull.faces)
                thickness = std::min(thickness, face.offset - Dot(face.normal, hull.center));
            return thickness;
        }
        default:
            return radius;
    }
}

TriangleBvh::Triangle Shape::Triangle(std::uint32_t index) const {
    const Vector3(&c)[3] = triangles->Triangles()[index].vertices;
    return {{engine::Scale(c[0], scale), engine::Scale(c[1], scale), engine::Scale(c[2], scale)}};
}

bool Shape::CastRay(const Pose& at, Vector3 origin, Vector3 direction, SurfacePoint& hit) const {
    switch (kind) {
        case Kind::None:
            return false;
        case Kind::Sphere:
            return CastRayAtSphere(origin, direction, at.origin, radius, hit);
        case Kind::Capsule: {
            const Vector3 a = at.origin - at.y * reach, b = at.origin + at.y * reach;
            // Has to come before the caps: a ray that starts in the middle part is outside both
            // cap spheres and would otherwise hit one from within.
            if (Distance(origin, NearestOnSegment(origin, a, b)) <= radius) return false;
            bool met = CastRayAtSphere(origin, direction, a, radius, hit);
            met |= CastRayAtSphere(origin, direction, b, radius, hit);
            // The side: the ray seen along the axis is a line that meets a circle.
            const Vector3 to = origin - at.origin;
            const Vector3 flatTo = to - at.y * Dot(to, at.y), flat = direction - at.y * Dot(direction, at.y);
            const float aa = LengthSquared(flat), bb = Dot(flatTo, flat);
            const float root = bb * bb - aa * (LengthSquared(flatTo) - radius * radius);
            // A ray parallel to the axis can meet only the caps, so their result stands.
            if (aa < 1e-12f || root < 0) return met;
            const float distance = (-bb - std::sqrt(root)) / aa;
            // Beyond `reach` the side has ended and the caps take over. `hit.distance` may already
            // be that of a cap, so the side wins only if it is nearer.
            if (distance < 0 || distance >= hit.distance ||
                std::abs(Dot(to + direction * distance, at.y)) > reach)
                return met;
            hit = {origin + direction * distance, (flatTo + flat * distance) / radius, distance};
            return true;
        }
        case Kind::Box: {
            const Vector3 from = at.ToLocal(origin), along = at.DirectionToLocal(direction);
            const float enter = SlabRay(from, along).Enter(-half, half, hit.distance);
            // An entry at 0 counts as no hit, in line with the rule for rays that start inside a
            // collider.
            if (enter == 0 || enter >= hit.distance) return false;
            const Vector3 on = from + along * enter;
            // The entry point lies on the face whose axis has the greatest excess: at half size 1,
            // (1, 0.3, -0.2) gives 0, -0.7 and -0.8, so the normal is along x.
            const float x = std::abs(on.x) - half.x, y = std::abs(on.y) - half.y, z = std::abs(on.z) - half.z;
            const Vector3 normal = x >= y && x >= z ? at.x * std::copysign(1.0f, on.x)
                                   : y >= z         ? at.y * std::copysign(1.0f, on.y)
                                                    : at.z * std::copysign(1.0f, on.z);
            hit = {origin + direction * enter, normal, enter};
            return true;
        }
        case Kind::Hull: {
            const Vector3 from = at.ToLocal(origin), along = at.DirectionToLocal(direction);
            // Clips the ray by each face plane: it is inside from the last entry to the first
            // exit. From x = -3 along +x through a cube of half size 1, it enters at 2 and leaves
            // at 4.
            float enter = -INFINITY, leave = hit.distance;
            Vector3 normal;
            for (const Hull::Face& face : hull.faces) {
                const float height = Dot(face.normal, from) - face.offset, speed = Dot(face.normal, along);
                if (speed < 0) {
                    if (const float d = -height / speed; d > enter) {
                        enter = d;
                        normal = face.normal;
                    }
                } else if (speed > 0) {
                    leave = std::min(leave, -height / speed);
                } else if (height > 0) {
                    // Parallel to this face and in front of it, the ray can never get inside.
                    return false;
                }
                if (enter > leave) return false;
            }
            // A negative entry means that the ray starts inside or that the hull is behind it.
            if (enter < 0 || enter >= hit.distance) return false;
            hit = {origin + direction * enter, at.DirectionToWorld(normal), enter};
            return true;
        }
        case Kind::Mesh: {
            // The divided direction is not normalized again, which keeps distances in world units:
            // at scale 2, 6 metres along the ray cover 3 in the tree.
            const int index = triangles->CastRay(Divide(at.ToLocal(origin), scale),
                                                 Divide(at.DirectionToLocal(direction), scale), hit.distance);
            if (index < 0) return false;
            hit.point = origin + direction * hit.distance;
            // Taken from the scaled triangle, since an uneven scale tilts the normals.
            hit.normal =
                at.DirectionToWorld(Normalized(Triangle(static_cast<std::uint32_t>(index)).Normal()));
            return true;
        }
    }
    return false;
}

bool Shape::CastSphere(const Pose& at, Vector3 origin, float sphereRadius, Vector3 direction,
                       SurfacePoint& hit) const {
    if (kind == Kind::None) return false;
    // Fly needs a convex shape. The others are convex and go through it whole; a mesh is flown at
    // triangle by triangle, in its own space.
    if (kind != Kind::Mesh) {
        return Fly(origin, sphereRadius, direction, hit, [&](Vector3 center) {
            SurfacePoint nearest;
            FindNearest(at, center, INFINITY, nearest);
            return nearest;
        });
    }
    SurfacePoint touched;
    // A sphere that touches the mesh at the start hits nothing, not even triangles farther on.
    if (FindNearest(at, origin, sphereRadius, touched)) return false;
    const Vector3 from = at.ToLocal(origin), along = at.DirectionToLocal(direction);
    // In segments, so that a long sweep ends at the first hit without visiting every triangle along it.
    const float length = std::max(4 * sphereRadius, 4.0f), end = std::min(hit.distance, 1e5f);
    SurfacePoint first{{}, {}, hit.distance};
    // A triangle found in one segment may be hit beyond its end, so the loop stops only once the
    // nearest hit lies before the next segment.
    for (float begin = 0; begin < end && first.distance >= begin; begin += length) {
        Aabb motion;
        motion.Include(from + along * begin);
        motion.Include(from + along * std::min(begin + length, end));
        motion = motion.Expanded(sphereRadius);
        triangles->ForEachIn({Divide(motion.min, scale), Divide(motion.max, scale)}, [&](std::uint32_t i) {
            const TriangleBvh::Triangle triangle = Triangle(i);
            // Triangles facing along the motion are passed through from behind.
            if (Dot(triangle.Normal(), along) >= 0) return;
            Fly(from, sphereRadius, along, first,
                [&](Vector3 center) { return NearestOnSheet(triangle, center); });
        });
    }
    if (first.distance >= hit.distance) return false;
    hit = {at.ToWorld(first.point), at.DirectionToWorld(first.normal), first.distance};
    return true;
}

bool Shape::FindNearest(const Pose& at, Vector3 point, float within, SurfacePoint& nearest) const {
    const Vector3 local = at.ToLocal(point);
    switch (kind) {
        case Kind::None:
            return false;
        case Kind::Sphere:
            nearest = NearestOnSphere(local, {}, radius);
            break;
        case Kind::Capsule:
            // The nearest point of the axis becomes the centre of a sphere: with a reach of 1, a
            // height of 3 is clamped to 1 and 0.4 stays.
            nearest = NearestOnSphere(local, {0, std::clamp(local.y, -reach, reach), 0}, radius);
            break;
        case Kind::Box:
            nearest = NearestOnBox(half, local);
            break;
        case Kind::Hull:
            nearest = NearestOnHull(hull, local);
            break;
        case Kind::Mesh: {
            // Look near first: the box of triangles to look at grows with the distance.
            const Aabb all{Scale(triangles->Bounds().min, scale), Scale(triangles->Bounds().max, scale)};
            // No triangle is farther than the distance to the bounds plus their diagonal, so the
            // search ends even if `within` is infinite.
            const float farthest =
                std::min(within, NearestOnBox((all.max - all.min) * 0.5f, local - all.Center()).distance +
                                     Length(all.max - all.min));
            nearest.distance = INFINITY;
            for (float radius = std::min(farthest, 1.0f); nearest.distance == INFINITY; radius *= 4) {
                const Aabb around = Aabb{local, local}.Expanded(radius);
                triangles->ForEachIn({Divide(around.min, scale), Divide(around.max, scale)},
                                     [&](std::uint32_t i) {
                                         const SurfacePoint on = NearestOnSheet(Triangle(i), local);
                                         // A triangle beyond the radius is not accepted yet,
                                         // although its box was found: one outside the searched
                                         // box could be nearer. The next round, four times as
                                         // wide, decides.
                                         if (on.distance < std::min(nearest.distance, radius)) nearest = on;
                                     });
                if (radius >= farthest) break;
            }
            break;
        }
    }
    // The limit is exclusive. On failure `nearest` may hold a leftover in the shape's own space,
    // so callers should use it only after true.
    if (nearest.distance >= within) return false;
    nearest.point = at.ToWorld(nearest.point);
    nearest.normal = at.DirectionToWorld(nearest.normal);
    return true;
}

}  // namespace engine
