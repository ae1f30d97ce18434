/*
 * Plans paths by searching numbered nodes, which are whole polygons or the pieces that obstacles
 * leave of them, and pulls the corridor it finds tight into corners. SetObstacles only stores
 * shapes and raises a version; NodesOf does the carving when a search or a point lookup next
 * touches a polygon. Carving adds to `pieces` and resizes `visits`, so references and spans into
 * them must not outlive a call that may carve, while node numbers hold until the obstacles change.
 * The working lists are members, so one planner cannot serve two threads at once.
 */
#include "engine/navigation/Planner.h"

#include <algorithm>

namespace engine {
namespace {

constexpr float kSnapDistance = 10;        // max distance of a start or goal from the mesh
constexpr float kGoalTolerance = 1.5f;     // beyond the agent radius: such a goal still counts as reached
constexpr float kMaxHeightDifference = 3;  // obstacles farther above or below a polygon don't overlap it
constexpr float kCollinear = 0.02f;        // metres: edges closer than this lie on one line
constexpr float kMinPortalWidth = 0.05f, kMinPieceArea = 0.02f;  // smaller remainders are dropped

float Cross2d(Vector3 a, Vector3 b) {  // positive when b points to the right of a, seen from above
    return a.z * b.x - a.x * b.z;
}
float Distance2d(Vector3 a, Vector3 b) {
    return Length(Vector2{a.x - b.x, a.z - b.z});
}

/// The point of a portal that is nearest to the straight line between two points, seen from above.
Vector3 Crossing(Vector3 from, Vector3 to, Vector3 left, Vector3 right) {
    // Solves from + s * ray = left + t * portal for t. From x 0, z 0 to x 0, z 10 through a portal
    // from x -2 to x 4 at z 5, t is 20 / 60, which gives x 0. A parallel or zero ray has no
    // solution and takes the middle.
    const Vector3 ray = to - from, portal = right - left;
    const float determinant = Cross2d(ray, portal);
    const float t = std::abs(determinant) > 1e-6f ? Cross2d(ray, from - left) / determinant : 0.5f;
    return left + portal * std::clamp(t, 0.0f, 1.0f);
}

bool IsIn(std::uint32_t areas, const NavigationMeshData::Polygon& polygon) {
    return areas >> (polygon.area & 31) & 1;
}

/// Where two convex polygons share part of an edge: its left and right end, seen from the first one.
std::optional<std::pair<Vector3, Vector3>> FindPortal(std::span<const Vector3> a,
                                                      std::span<const Vector3> b) {
    // Both outlines run clockwise, so the start of an edge of `a` is its left end for someone
    // looking out of `a`. If the edge is 10 long and the other's runs from 14 back to 4 along it,
    // the portal reaches from 4 to 10. An edge that runs the same way gives end < begin and is
    // passed over.
    for (std::size_t i = 0, before = a.size() - 1; i < a.size(); before = i++) {
        const Vector3 from = a[before];
        const float length = Distance2d(from, a[i]);
        if (length < kMinPortalWidth) continue;
        const Vector3 direction = (a[i] - from) / length;
        const auto isOnLine = [&](Vector3 point) {
            return std::abs(Cross2d(direction, point - from)) <= kCollinear;
        };
        const auto along = [&](Vector3 point) {
            return (point.x - from.x) * direction.x + (point.z - from.z) * direction.z;
        };
        for (std::size_t k = 0, previous = b.size() - 1; k < b.size(); previous = k++) {
            if (!isOnLine(b[k]) || !isOnLine(b[previous])) continue;
            // The other's edge runs the opposite way.
            const float begin = std::max(along(b[k]), 0.0f), end = std::min(along(b[previous]), length);
            if (end - begin >= kMinPortalWidth)
                return std::pair(from + direction * begin, from + direction * end);
        }
    }
    return std::nullopt;
}

}  // namespace

// The entries of `nodes` start at version 0 and obstacleVersion at 1, so NodesOf works out each
// polygon on its first use, even without obstacles.
Planner::Planner(const NavigationMeshData& mesh)
    : mesh(mesh),
      polygonCount(static_cast<int>(mesh.polygons.size())),
      nodes(mesh.polygons.size()),
      visits(mesh.polygons.size()) {}

// A span into `pieces` dangles as soon as NodesOf adds to that list, so fetch it again after such
// a call.
std::span<const Vector3> Planner::VerticesOf(int node) const {
    if (node >= polygonCount)
        return {pieces[node - polygonCount].vertices,
                static_cast<std::size_t>(pieces[node - polygonCount].count)};
    const NavigationMeshData::Polygon& polygon = mesh.polygons[node];
    return std::span(mesh.vertices).subspan(polygon.firstVertex, polygon.vertexCount);
}

float Planner::HeightAt(int polygon, float x, float z) const {
    const NavigationMeshData::Polygon& info = mesh.polygons[polygon];
    float height = 0, minDistance = INFINITY;
    for (std::uint32_t i = info.firstTriangle; i < info.firstTriangle + info.triangleCount; ++i) {
        const Vector3(&c)[3] = mesh.detailTriangles[i].vertices;
        const Vector3 p = {x, 0, z};
        const float doubleArea = Cross2d(c[1] - c[0], c[2] - c[0]);
        if (std::abs(doubleArea) < 1e-6f) continue;
        // Barycentric coordinates; the triangle that the point is least outside of wins.
        const float a = Cross2d(c[2] - c[1], p - c[1]) / doubleArea,
                    b = Cross2d(c[0] - c[2], p - c[2]) / doubleArea, d = 1 - a - b;
        // Measured in barycentric weights, not metres: weights of 0.7, 0.5 and -0.2 give 0.2. A
        // point slightly off all triangles therefore gets a height extrapolated from the best one.
        const float outside = -std::min({a, b, d, 0.0f});
        if (outside >= minDistance) continue;
        minDistance = outside;
        height = c[0].y * a + c[1].y * b + c[2].y * d;
        if (outside == 0) break;
    }
    return height;
}

// The nearest point is sought in plan only, and its height is filled in at the end. Clockwise
// outlines have their inside to the right of each edge, so a point that is left of none lies
// inside and keeps its x and z.
Vector3 Planner::ClosestPointOn(int node, Vector3 point) const {
    const auto vertices = VerticesOf(node);
    Vector3 nearest = point;
    float minDistance = INFINITY;
    bool isInside = true;
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        const Vector3 a = vertices[i], b = vertices[i + 1 < vertices.size() ? i + 1 : 0], edge = b - a;
        if (Cross2d(edge, point - a) >= 0) continue;
        isInside = false;
        const float length = edge.x * edge.x + edge.z * edge.z;
        const float t = ((point.x - a.x) * edge.x + (point.z - a.z) * edge.z) / std::max(length, 1e-9f);
        const Vector3 on = a + edge * std::clamp(t, 0.0f, 1.0f);
        if (const float distance = Distance2d(on, point); distance < minDistance) {
            minDistance = distance;
            nearest = on;
        }
    }
    if (isInside) nearest = point;
    nearest.y = HeightAt(PolygonOf(node), nearest.x, nearest.z);
    return nearest;
}

// `location.distance` is both the limit and the best distance so far, so it shrinks with each hit
// and lets isNear reject more boxes before they are carved. The comparisons are strict: a point
// exactly `within` away isn't found, and neither is one with a NaN coordinate.
Planner::Location Planner::Locate(Vector3 point, float within, std::uint32_t areas) {
    Location location;
    location.distance = within;
    const auto consider = [&](int node) {
        const Vector3 nearest = ClosestPointOn(node, point);
        if (const float distance = Distance(nearest, point); distance < location.distance)
            location = {node, nearest, distance};
    };
    const auto isNear = [&](const NavigationMeshData::Polygon& polygon) {
        const float x = std::max({polygon.min.x - point.x, point.x - polygon.max.x, 0.0f});
        const float y = std::max({polygon.min.y - point.y, point.y - polygon.max.y, 0.0f});
        const float z = std::max({polygon.min.z - point.z, point.z - polygon.max.z, 0.0f});
        return x * x + y * y + z * z < location.distance * location.distance && IsIn(areas, polygon);
    };
    for (int i = 0; i < polygonCount; ++i) {
        if (!isNear(mesh.polygons[i])) continue;
        const Nodes candidates = NodesOf(i);
        for (int node = candidates.first; node < candidates.first + candidates.count; ++node)
            consider(node);
    }
    return location;
}

std::optional<Vector3> Planner::FindNearest(Vector3 point, float within, std::uint32_t areas) {
    const Location location = Locate(point, within, areas);
    return location.node >= 0 ? std::optional(location.point) : std::nullopt;
}

/// Calls visit(node, left, right) for each neighbour in these areas that the search has not closed, with the
/// portal that leads to it.
template <class Visitor>
void Planner::ForEachNeighbour(int node, std::uint32_t areas, Visitor&& visit) {
    const auto visitTouching = [&](Nodes others) {
        for (int other = others.first; other < others.first + others.count; ++other) {
            if (IsClosed(other)) continue;
            if (const auto portal = FindPortal(VerticesOf(node), VerticesOf(other)))
                visit(other, portal->first, portal->second);
        }
    };
    const NavigationMeshData::Polygon& polygon = mesh.polygons[PolygonOf(node)];
    for (std::uint32_t i = 0; i < polygon.vertexCount; ++i) {
        const int neighbour = mesh.neighbours[polygon.firstVertex + i];
        if (neighbour < 0 || !IsIn(areas, mesh.polygons[neighbour])) continue;
        const Nodes others = NodesOf(neighbour);
        // Two whole polygons share their complete edge, so its ends are the portal. Once either is
        // carved, the pieces may touch along just a part of it, or not at all, and FindPortal has
        // to measure.
        if (node >= polygonCount || others.first != neighbour)
            visitTouching(others);
        else if (!IsClosed(neighbour))
            visit(neighbour, mesh.vertices[polygon.firstVertex + i],
                  mesh.vertices[polygon.firstVertex + (i + 1 < polygon.vertexCount ? i + 1 : 0)]);
    }
    // Pieces of one polygon also border on each other along the cuts. The search closes `node`
    // before it comes here, so it isn't offered as its own neighbour.
    if (node >= polygonCount) visitTouching(NodesOf(PolygonOf(node)));
}

void Planner::Plan(Vector3 from, Vector3 to, std::uint32_t areas, NavigationPath& path) {
    path.corners.clear();
    path.status = PathStatus::Invalid;
    const Location start = Locate(from, kSnapDistance, areas), goal = Locate(to, kSnapDistance, areas);
    if (start.node < 0) return;
    const Vector3 target = goal.node >= 0 ? goal.point : to;

    // A new number outdates all earlier visits at once, without clearing them.
    ++search;
    open.clear();
    visits[start.node] = {search, 0, -1, false, start.point, {}, {}};
    open.push_back({0, start.node});
    int end = -1;
    while (!open.empty()) {
        std::pop_heap(open.begin(), open.end());
        const int node = open.back().node;
        open.pop_back();
        // A node is pushed again whenever a cheaper way to it turns up. The cheapest entry is
        // popped first and closes the node; the others are skipped here.
        if (std::exchange(visits[node].isClosed, true)) continue;
        if (node == goal.node) {
            end = node;
            break;
        }
        // This must be a copy: ForEachNeighbour may carve polygons, which resizes `visits` and
        // would leave a reference dangling.
        const Visit here = visits[node];
        ForEachNeighbour(node, areas, [&](int next, Vector3 left, Vector3 right) {
            Visit& visit = visits[next];
            // Costs run from entry point to entry point rather than between polygon centres, so
            // big polygons don't distort them.
            const Vector3 entry = Crossing(here.entry, target, left, right);
            const float cost = here.cost + Distance(here.entry, entry);
            if (visit.search == search && visit.cost <= cost) return;
            visit = {search, cost, node, false, entry, left, right};
            open.push_back({cost + Distance(entry, target), next});
            std::push_heap(open.begin(), open.end());
        });
    }

    Vector3 last = goal.point;
    // This also serves a goal that is off the mesh: its node is -1, which no popped node equals,
    // so the search first runs through everything reachable.
    if (end < 0) {  // unreachable: end at the nearest reachable node
        float minDistance = INFINITY;
        for (std::size_t i = 0; i < visits.size(); ++i) {
            if (visits[i].search != search) continue;
            const Vector3 nearest = ClosestPointOn(static_cast<int>(i), to);
            if (const float distance = Distance(nearest, to); distance < minDistance) {
                minDistance = distance;
                last = nearest;
                end = static_cast<int>(i);
            }
        }
    }
    // With an agent radius of 2 the path may end 3.5 m from the goal in plan. The height is tested
    // separately, so a goal 5 m above the end is only partially reached.
    const bool isReached = Distance2d(last, to) <= mesh.agentRadius + kGoalTolerance &&
                           std::abs(last.y - to.y) <= kMaxHeightDifference;
    path.status = isReached ? PathStatus::Complete : PathStatus::Partial;
    Funnel(start, end, last, path.corners);
}

/// The funnel algorithm (string pulling) over the corridor's portals.
void Planner::Funnel(const Location& start, int end, Vector3 goal, std::vector<Vector3>& corners) {
    // The corridor is followed backwards through the parents and then reversed. Start and goal
    // become portals of zero width, so the loop below treats them like the others.
    portals.clear();
    portals.emplace_back(goal, goal);
    for (int node = end; node != start.node; node = visits[node].parent)
        portals.emplace_back(visits[node].left, visits[node].right);
    portals.emplace_back(start.point, start.point);
    std::reverse(portals.begin(), portals.end());

    corners.push_back(start.point);
    // The funnel: its apex and its left and right edges.
    Vector3 apex = start.point, left = apex, right = apex;
    std::size_t leftPortal = 0, rightPortal = 0;
    // Makes a corner the new apex and returns its portal, so that the loop goes on with the one
    // after it and scans the later portals again from there. `corner` is passed by value because
    // callers hand in `left` or `right`, which are overwritten here.
    const auto turnAt = [&](Vector3 corner, std::size_t portal) {
        if (Distance2d(corners.back(), corner) > 0.01f) corners.push_back(corner);
        apex = left = right = corner;
        leftPortal = rightPortal = portal;
        return portal;
    };
    for (std::size_t i = 1; i < portals.size(); ++i) {
        const auto& [nextLeft, nextRight] = portals[i];
        // An end may only narrow the funnel. With the apex at x 0, z 0, left at x -1, z 5 and
        // right at x 1, z 5, a next right end at x -3, z 10 lies beyond the left edge, so the path
        // turns at the left corner.
        if (Cross2d(right - apex, nextRight - apex) <= 0) {
            if (apex != right && Cross2d(left - apex, nextRight - apex) <= 0) {
                i = turnAt(left, leftPortal);
                continue;
            }
            right = nextRight;
            rightPortal = i;
        }
        if (Cross2d(left - apex, nextLeft - apex) >= 0) {
            if (apex != left && Cross2d(right - apex, nextLeft - apex) >= 0) {
                i = turnAt(right, rightPortal);
                continue;
            }
            left = nextLeft;
            leftPortal = i;
        }
    }
    // Even a path that goes nowhere gets two corners, its start and its goal.
    if (corners.size() == 1 || Distance2d(corners.back(), goal) > 0.01f) corners.push_back(goal);
}

// --- Obstacles

void Planner::SetObstacles(const std::vector<ObstacleShape>& shapes) {
    if (std::ranges::equal(shapes, obstacles, {}, {}, &Obstacle::shape)) return;
    obstacles.clear();
    for (const ObstacleShape& shape : shapes) {
        Vector3 min = Vector3::One() * INFINITY, max = -min;
        for (const Vector2 vertex : shape.corners) {
            min = {std::min(min.x, vertex.x), shape.low, std::min(min.z, vertex.y)};
            max = {std::max(max.x, vertex.x), shape.high, std::max(max.z, vertex.y)};
        }
        obstacles.push_back({shape, min, max});
    }
    // These three steps belong together: the entries in `nodes` still number the old pieces, and
    // only the new version keeps NodesOf from returning them.
    pieces.clear();
    visits.resize(polygonCount);
    ++obstacleVersion;
}

void Planner::Piece::Add(Vector3 vertex) {
    // A vertex beyond the twelfth is left out, which cuts a corner off the piece but keeps it
    // convex.
    if (count < kMaxVertices) vertices[count++] = vertex;
}

/// Clips this piece to one side of a line, seen from above.
Planner::Piece Planner::Piece::Clipped(Vector3 from, Vector3 direction, float side) const {
    Piece clipped;
    clipped.polygon = polygon;
    for (int i = 0; i < count; ++i) {
        const Vector3 a = vertices[i], b = vertices[i + 1 < count ? i + 1 : 0];
        // Positive values are on the kept side: the right of the line for side 1, the left for -1.
        // Vertices on the line go to both halves. Where the sign changes, the cut is interpolated:
        // 3 and -1 put it at 0.75 of the edge.
        const float atA = side * Cross2d(direction, a - from), atB = side * Cross2d(direction, b - from);
        if (atA >= 0) clipped.Add(a);
        if ((atA > 0 && atB < 0) || (atA < 0 && atB > 0)) clipped.Add(a + (b - a) * (atA / (atA - atB)));
    }
    float area = 0;
    for (int i = 2; i < clipped.count; ++i)
        area += Cross2d(clipped.vertices[i - 1] - clipped.vertices[0],
                        clipped.vertices[i] - clipped.vertices[0]) /
                2;
    // Count 0 stands for "nothing left", which covers slivers as well as outlines of fewer than
    // three vertices.
    if (area < kMinPieceArea) clipped.count = 0;
    return clipped;
}

Planner::Nodes Planner::NodesOf(int polygon) {
    if (nodes[polygon].obstacleVersion == obstacleVersion) return nodes[polygon];
    const NavigationMeshData::Polygon& box = mesh.polygons[polygon];
    const std::size_t first = pieces.size();
    bool isCarved = false;
    for (const auto& [shape, min, max] : obstacles) {
        if (!(box.min.x < max.x && box.max.x > min.x && box.min.z < max.z && box.max.z > min.z &&
              box.min.y < max.y && box.max.y > min.y))
            continue;
        // The first obstacle in reach puts the whole polygon in as one piece. The test of isCarved
        // matters when obstacles have covered it completely: the list is then empty again, but
        // must not be refilled.
        if (!isCarved && pieces.size() == first) {
            pieces.emplace_back().polygon = polygon;
            for (const Vector3 vertex : VerticesOf(polygon))
                pieces.back().Add(vertex);
        }
        // Going backwards keeps the indices valid, since Split erases piece i and appends its
        // remainders at the end, where this obstacle doesn't meet them again.
        for (std::size_t i = pieces.size(); i-- > first;)
            isCarved |= Split(i, shape);
    }
    if (!isCarved) {
        pieces.resize(first);
        return nodes[polygon] = {obstacleVersion, polygon, 1};
    }
    visits.resize(polygonCount + pieces.size());
    // With 100 polygons, three pieces from index 4 on become nodes 104 to 106. A completely
    // covered polygon gets a count of 0 and thus no nodes.
    return nodes[polygon] = {obstacleVersion, polygonCount + static_cast<int>(first),
                             static_cast<int>(pieces.size() - first)};
}

// On a square from 0 to 10 with an obstacle from 4 to 6 both ways, the four sides split off 40,
// 24, 24 and 8 square metres, which leaves out just the 4 covered ones. An empty inside means that
// the obstacle misses the piece; the remainders added so far are then taken back and the piece
// stays as it was.
bool Planner::Split(std::size_t piece, const ObstacleShape& shape) {
    // Splits off what lies outside each side of the obstacle in turn; the remainder is covered.
    const std::size_t before = pieces.size();
    Piece rest = pieces[piece];
    for (std::size_t i = 0; i < shape.corners.size(); ++i) {
        const Vector2 a = shape.corners[i], b = shape.corners[(i + 1) % shape.corners.size()];
        const Vector3 from = {a.x, 0, a.y}, direction = {b.x - a.x, 0, b.y - a.y};
        const Piece inside = rest.Clipped(from, direction, 1);
        if (inside.count == 0) {
            pieces.resize(before);
            return false;
        }
        if (const Piece outside = rest.Clipped(from, direction, -1); outside.count > 0)
            pieces.push_back(outside);
        rest = inside;
    }
    pieces.erase(pieces.begin() + static_cast<std::ptrdiff_t>(piece));
    return true;
}

}  // namespace engine
