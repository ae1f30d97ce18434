#include "engine/navigation/Planner.h"

#include <algorithm>

namespace engine {
namespace {

constexpr float kNear = 10;       // max distance of a start or goal from the mesh
constexpr float kReached = 1.5f;  // beyond the agent radius: such a goal still counts as reached
constexpr float kHighest = 3;     // obstacles farther above or below a polygon don't cut it
constexpr float kNarrowest = 0.05f, kSmallest = 0.02f;  // smaller remainders are dropped

float Cross2d(Vector3 a, Vector3 b) {  // positive when b points to the right of a, seen from above
    return a.z * b.x - a.x * b.z;
}
float FlatDistance(Vector3 a, Vector3 b) {
    return Length(Vector2{a.x - b.x, a.z - b.z});
}

/// The point of a portal that is nearest to the straight line between two points, seen from above.
Vector3 Crossing(Vector3 from, Vector3 to, Vector3 left, Vector3 right) {
    const Vector3 way = to - from, line = right - left;
    const float across = Cross2d(way, line);
    const float part = std::abs(across) > 1e-6f ? Cross2d(way, from - left) / across : 0.5f;
    return left + line * std::clamp(part, 0.0f, 1.0f);
}

}  // namespace

Planner::Planner(const NavigationMeshData& land)
    : land(land),
      fieldCount(static_cast<int>(land.fields.size())),
      cut(land.fields.size()),
      firstLinks(land.fields.size(), -1),
      visits(land.fields.size()) {}

std::span<const Vector3> Planner::CornersOf(int node) const {
    if (node >= fieldCount)
        return {pieces[node - fieldCount].corners, static_cast<std::size_t>(pieces[node - fieldCount].count)};
    const NavigationMeshData::Field& field = land.fields[node];
    return std::span(land.corners).subspan(field.firstCorner, field.cornerCount);
}

float Planner::HeightAt(int field, float x, float z) const {
    const NavigationMeshData::Field& of = land.fields[field];
    float height = 0, least = INFINITY;
    for (std::uint32_t i = of.firstTriangle; i < of.firstTriangle + of.triangleCount; ++i) {
        const Vector3(&c)[3] = land.ground[i].corners;
        const Vector3 p = {x, 0, z};
        const float whole = Cross2d(c[1] - c[0], c[2] - c[0]);
        if (std::abs(whole) < 1e-6f) continue;
        const float a = Cross2d(c[2] - c[1], p - c[1]) / whole, b = Cross2d(c[0] - c[2], p - c[2]) / whole,
                    d = 1 - a - b;
        const float outside = -std::min({a, b, d, 0.0f});
        if (outside >= least) continue;
        least = outside;
        height = c[0].y * a + c[1].y * b + c[2].y * d;
        if (outside == 0) break;
    }
    return height;
}

Vector3 Planner::NearestIn(int node, Vector3 point) const {
    const auto corners = CornersOf(node);
    Vector3 nearest = point;
    float least = INFINITY;
    bool isInside = true;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector3 a = corners[i], b = corners[i + 1 < corners.size() ? i + 1 : 0], edge = b - a;
        if (Cross2d(edge, point - a) >= 0) continue;
        isInside = false;
        const float length = edge.x * edge.x + edge.z * edge.z;
        const float part = ((point.x - a.x) * edge.x + (point.z - a.z) * edge.z) / std::max(length, 1e-9f);
        const Vector3 on = a + edge * std::clamp(part, 0.0f, 1.0f);
        if (const float distance = FlatDistance(on, point); distance < least) {
            least = distance;
            nearest = on;
        }
    }
    if (isInside) nearest = point;
    nearest.y = HeightAt(FieldOf(node), nearest.x, nearest.z);
    return nearest;
}

Planner::Place Planner::Locate(Vector3 point, float within, std::uint32_t areas) const {
    Place place;
    place.distance = within;
    const auto look = [&](int node) {
        const Vector3 nearest = NearestIn(node, point);
        if (const float distance = Distance(nearest, point); distance < place.distance)
            place = {node, nearest, distance};
    };
    const auto isNear = [&](const NavigationMeshData::Field& field) {
        const float x = std::max({field.min.x - point.x, point.x - field.max.x, 0.0f});
        const float y = std::max({field.min.y - point.y, point.y - field.max.y, 0.0f});
        const float z = std::max({field.min.z - point.z, point.z - field.max.z, 0.0f});
        return x * x + y * y + z * z < place.distance * place.distance && areas >> (field.area & 31) & 1;
    };
    for (int i = 0; i < fieldCount; ++i) {
        if (!cut[i] && isNear(land.fields[i])) look(i);
    }
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (isNear(land.fields[pieces[i].field])) look(fieldCount + static_cast<int>(i));
    }
    return place;
}

std::optional<Vector3> Planner::FindNearest(Vector3 point, float within, std::uint32_t areas) const {
    const Place place = Locate(point, within, areas);
    return place.node >= 0 ? std::optional(place.point) : std::nullopt;
}

/// Calls visit(node, left, right) for each neighbour, with the portal that leads to it.
template <class Visit>
void Planner::ForEachNeighbour(int node, Visit&& visit) const {
    if (node < fieldCount) {
        const NavigationMeshData::Field& field = land.fields[node];
        for (std::uint32_t i = 0; i < field.cornerCount; ++i) {
            const int beyond = land.neighbours[field.firstCorner + i];
            if (beyond >= 0 && !cut[beyond])
                visit(beyond, land.corners[field.firstCorner + i],
                      land.corners[field.firstCorner + (i + 1 < field.cornerCount ? i + 1 : 0)]);
        }
    }
    for (int i = firstLinks[node]; i >= 0; i = links[i].next)
        visit(links[i].to, links[i].left, links[i].right);
}

void Planner::Plan(Vector3 from, Vector3 to, std::uint32_t areas, NavigationPath& path) {
    path.corners.clear();
    path.status = PathStatus::Invalid;
    const Place start = Locate(from, kNear, areas), goal = Locate(to, kNear, areas);
    if (start.node < 0) return;
    const Vector3 target = goal.node >= 0 ? goal.point : to;

    ++search;
    open.clear();
    visits[start.node] = {search, 0, -1, false, start.point, {}, {}};
    open.push_back({0, start.node});
    int end = -1;
    while (!open.empty()) {
        std::pop_heap(open.begin(), open.end());
        const int node = open.back().node;
        open.pop_back();
        if (std::exchange(visits[node].done, true)) continue;
        if (node == goal.node) {
            end = node;
            break;
        }
        const Visit here = visits[node];
        ForEachNeighbour(node, [&](int next, Vector3 left, Vector3 right) {
            Visit& visit = visits[next];
            if ((visit.search == search && visit.done) ||
                !(areas >> (land.fields[FieldOf(next)].area & 31) & 1))
                return;
            const Vector3 entry = Crossing(here.entry, target, left, right);
            const float cost = here.cost + Distance(here.entry, entry);
            if (visit.search == search && visit.cost <= cost) return;
            visit = {search, cost, node, false, entry, left, right};
            open.push_back({cost + Distance(entry, target), next});
            std::push_heap(open.begin(), open.end());
        });
    }

    Vector3 last = goal.point;
    if (end < 0) {  // unreachable: end at the nearest reachable node
        float least = INFINITY;
        for (std::size_t i = 0; i < visits.size(); ++i) {
            if (visits[i].search != search) continue;
            const Vector3 nearest = NearestIn(static_cast<int>(i), to);
            if (const float distance = Distance(nearest, to); distance < least) {
                least = distance;
                last = nearest;
                end = static_cast<int>(i);
            }
        }
    }
    const bool isReached =
        FlatDistance(last, to) <= land.radius + kReached && std::abs(last.y - to.y) <= kHighest;
    path.status = isReached ? PathStatus::Complete : PathStatus::Partial;
    Funnel(start, end, last, path.corners);
}

/// The funnel algorithm (string pulling) over the corridor's portals.
void Planner::Funnel(const Place& start, int end, Vector3 goal, std::vector<Vector3>& corners) {
    portals.clear();
    portals.emplace_back(goal, goal);
    for (int node = end; node != start.node; node = visits[node].from)
        portals.emplace_back(visits[node].left, visits[node].right);
    portals.emplace_back(start.point, start.point);
    std::reverse(portals.begin(), portals.end());

    corners.push_back(start.point);
    // The funnel: its apex and its left and right edges.
    Vector3 vertex = start.point, left = vertex, right = vertex;
    std::size_t leftGate = 0, rightGate = 0;
    const auto turnAt = [&](Vector3 limit, std::size_t gate) {
        if (FlatDistance(corners.back(), limit) > 0.01f) corners.push_back(limit);
        vertex = left = right = limit;
        leftGate = rightGate = gate;
        return gate;
    };
    for (std::size_t i = 1; i < portals.size(); ++i) {
        const auto& [nextLeft, nextRight] = portals[i];
        if (Cross2d(right - vertex, nextRight - vertex) <= 0) {
            if (vertex != right && Cross2d(left - vertex, nextRight - vertex) <= 0) {
                i = turnAt(left, leftGate);
                continue;
            }
            right = nextRight;
            rightGate = i;
        }
        if (Cross2d(left - vertex, nextLeft - vertex) >= 0) {
            if (vertex != left && Cross2d(right - vertex, nextLeft - vertex) >= 0) {
                i = turnAt(right, rightGate);
                continue;
            }
            left = nextLeft;
            leftGate = i;
        }
    }
    if (corners.size() == 1 || FlatDistance(corners.back(), goal) > 0.01f) corners.push_back(goal);
}

// --- Obstacles

void Planner::SetObstacles(const std::vector<ObstacleShape>& shapes) {
    if (shapes == obstacles) return;
    obstacles = shapes;
    for (const Link& link : links) {
        if (link.to < fieldCount) firstLinks[link.to] = -1;
    }
    for (const int field : covered)
        cut[field] = 0;
    covered.clear();
    links.clear();
    pieces.clear();
    for (const ObstacleShape& shape : obstacles)
        Cut(shape);
    firstLinks.resize(fieldCount);
    firstLinks.resize(fieldCount + pieces.size(), -1);
    visits.resize(fieldCount + pieces.size());
    LinkPieces();
}

/// Clips this piece to one side of a line, seen from above.
Planner::Piece Planner::Piece::Clipped(Vector3 from, Vector3 along, float side) const {
    Piece part;
    part.field = field;
    const auto add = [&](Vector3 vertex) {
        if (part.count < kMaxCorners) part.corners[part.count++] = vertex;
    };
    for (int i = 0; i < count; ++i) {
        const Vector3 a = corners[i], b = corners[i + 1 < count ? i + 1 : 0];
        const float atA = side * Cross2d(along, a - from), atB = side * Cross2d(along, b - from);
        if (atA >= 0) add(a);
        if ((atA > 0 && atB < 0) || (atA < 0 && atB > 0)) add(a + (b - a) * (atA / (atA - atB)));
    }
    float area = 0;
    for (int i = 2; i < part.count; ++i)
        area += Cross2d(part.corners[i - 1] - part.corners[0], part.corners[i] - part.corners[0]) / 2;
    if (area < kSmallest) part.count = 0;
    return part;
}

void Planner::Cut(const ObstacleShape& shape) {
    Vector3 min = Vector3::One() * INFINITY, max = -min;
    for (const Vector2 vertex : shape.corners) {
        min = {std::min(min.x, vertex.x), shape.low, std::min(min.z, vertex.y)};
        max = {std::max(max.x, vertex.x), shape.high, std::max(max.z, vertex.y)};
    }
    const auto isNear = [&](const NavigationMeshData::Field& field) {
        return field.min.x < max.x && field.max.x > min.x && field.min.z < max.z && field.max.z > min.z &&
               field.min.y < max.y && field.max.y > min.y;
    };
    // Splits off what lies outside each side of the obstacle in turn; the remainder is covered.
    const auto divide = [&](Piece rest) {
        const std::size_t before = pieces.size();
        for (std::size_t i = 0; i < shape.corners.size(); ++i) {
            const Vector2 a = shape.corners[i], b = shape.corners[(i + 1) % shape.corners.size()];
            const Vector3 from = {a.x, 0, a.y}, along = {b.x - a.x, 0, b.y - a.y};
            if (const Piece outside = rest.Clipped(from, along, -1); outside.count > 0)
                pieces.push_back(outside);
            rest = rest.Clipped(from, along, 1);
            if (rest.count > 0) continue;
            pieces.resize(before);  // it covers nothing here
            return false;
        }
        return true;
    };
    for (std::size_t i = 0, count = pieces.size(); i < count;) {
        if (isNear(land.fields[pieces[i].field]) && divide(pieces[i])) {
            pieces.erase(pieces.begin() + static_cast<std::ptrdiff_t>(i));
            --count;
        } else {
            ++i;
        }
    }
    for (int i = 0; i < fieldCount; ++i) {
        if (!isNear(land.fields[i]) || cut[i]) continue;
        Piece whole;
        whole.field = i;
        for (const Vector3 vertex : CornersOf(i))
            whole.corners[whole.count++] = vertex;
        if (!divide(whole)) continue;
        cut[i] = 1;
        covered.push_back(i);
    }
}

void Planner::LinkPieces() {
    const auto areNeighbours = [&](int a, int b) {
        const NavigationMeshData::Field& field = land.fields[a];
        const auto beyond = std::span(land.neighbours).subspan(field.firstCorner, field.cornerCount);
        return a == b || std::find(beyond.begin(), beyond.end(), b) != beyond.end();
    };
    const auto forEachEdge = [](std::span<const Vector3> corners, auto visit) {
        for (std::size_t i = 0; i < corners.size(); ++i)
            visit(corners[i], corners[i + 1 < corners.size() ? i + 1 : 0], i);
    };
    for (int i = 0; i < static_cast<int>(pieces.size()); ++i) {
        const int node = fieldCount + i;
        const NavigationMeshData::Field& field = land.fields[pieces[i].field];
        touching.clear();
        for (int k = 0; k < i; ++k) {
            if (areNeighbours(pieces[i].field, pieces[k].field)) touching.push_back(fieldCount + k);
        }
        forEachEdge(CornersOf(node), [&](Vector3 a, Vector3 b, std::size_t) {
            const float length = FlatDistance(a, b);
            if (length < kNarrowest) return;
            const Edge own = {node, a, (b - a) / length, length};
            forEachEdge(CornersOf(pieces[i].field), [&](Vector3 c, Vector3 d, std::size_t edge) {
                const int beyond = land.neighbours[field.firstCorner + edge];
                if (beyond >= 0 && !cut[beyond]) LinkOver(own, beyond, d, c);
            });
            for (const int other : touching)
                forEachEdge(CornersOf(other),
                            [&](Vector3 c, Vector3 d, std::size_t) { LinkOver(own, other, c, d); });
        });
    }
}

/// Links two nodes whose edges are collinear, opposite and overlapping.
inline void Planner::LinkOver(const Edge& edge, int b, Vector3 b0, Vector3 b1) {
    const auto& [a, a0, along, length] = edge;
    if (std::abs(Cross2d(along, b0 - a0)) > 0.02f || std::abs(Cross2d(along, b1 - a0)) > 0.02f) return;
    const auto at = [&](Vector3 point) {
        return (point.x - edge.from.x) * edge.along.x + (point.z - edge.from.z) * edge.along.z;
    };
    const float begin = std::max(at(b1), 0.0f), end = std::min(at(b0), length);
    if (end - begin < kNarrowest) return;
    const Vector3 left = a0 + along * begin, right = a0 + along * end;
    links.push_back({b, std::exchange(firstLinks[a], static_cast<int>(links.size())), left, right});
    links.push_back({a, std::exchange(firstLinks[b], static_cast<int>(links.size())), right, left});
}

}  // namespace engine
