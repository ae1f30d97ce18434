#include "engine/navigation/Planner.h"

#include <algorithm>

namespace engine {
namespace {

constexpr float kNear = 10;       // a start or goal farther from all land is on none
constexpr float kReached = 1.5f;  // beyond the vehicle's radius: it touches such a goal from the land's rim
constexpr float kHighest = 3;     // above or below its ground it touches nothing
constexpr float kNarrowest = 0.05f, kSmallest = 0.02f;  // what cutting leaves of less is dropped

float Flat(Vector3 a, Vector3 b) {  // above 0 when b points to the right of a, seen from above
    return a.z * b.x - a.x * b.z;
}
float FlatDistance(Vector3 a, Vector3 b) {
    return std::hypot(a.x - b.x, a.z - b.z);
}

/// The point of a line between two points that is nearest to the flat way from one place to another.
Vector3 Crossing(Vector3 from, Vector3 to, Vector3 left, Vector3 right) {
    const Vector3 way = to - from, line = right - left;
    const float across = Flat(way, line);
    const float part = std::abs(across) > 1e-6f ? Flat(way, from - left) / across : 0.5f;
    return left + line * std::clamp(part, 0.0f, 1.0f);
}

}  // namespace

Planner::Planner(const NavigationMeshData& land)
    : land(land),
      fieldCount(static_cast<int>(land.fields.size())),
      cut(land.fields.size()),
      firstLinks(land.fields.size(), -1),
      visits(land.fields.size()) {}

std::span<const Vector3> Planner::CornersOf(int ground) const {
    if (ground >= fieldCount)
        return {pieces[ground - fieldCount].corners,
                static_cast<std::size_t>(pieces[ground - fieldCount].count)};
    const NavigationMeshData::Field& field = land.fields[ground];
    return std::span(land.corners).subspan(field.firstCorner, field.cornerCount);
}

float Planner::HeightAt(int field, float x, float z) const {
    const NavigationMeshData::Field& of = land.fields[field];
    float height = 0, least = INFINITY;
    for (std::uint32_t i = of.firstTriangle; i < of.firstTriangle + of.triangleCount; ++i) {
        const Vector3(&c)[3] = land.ground[i].corners;
        const Vector3 p = {x, 0, z};
        const float whole = Flat(c[1] - c[0], c[2] - c[0]);
        if (std::abs(whole) < 1e-6f) continue;
        const float a = Flat(c[2] - c[1], p - c[1]) / whole, b = Flat(c[0] - c[2], p - c[2]) / whole,
                    d = 1 - a - b;
        const float outside = -std::min({a, b, d, 0.0f});
        if (outside >= least) continue;
        least = outside;
        height = c[0].y * a + c[1].y * b + c[2].y * d;
        if (outside == 0) break;
    }
    return height;
}

Vector3 Planner::NearestIn(int ground, Vector3 point) const {
    const auto corners = CornersOf(ground);
    Vector3 nearest = point;
    float least = INFINITY;
    bool isInside = true;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector3 a = corners[i], b = corners[i + 1 < corners.size() ? i + 1 : 0], edge = b - a;
        if (Flat(edge, point - a) >= 0) continue;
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
    nearest.y = HeightAt(FieldOf(ground), nearest.x, nearest.z);
    return nearest;
}

Planner::Place Planner::Locate(Vector3 point, float within, std::uint32_t areas) const {
    Place place;
    place.distance = within;
    const auto look = [&](int ground) {
        const Vector3 nearest = NearestIn(ground, point);
        if (const float distance = Distance(nearest, point); distance < place.distance)
            place = {ground, nearest, distance};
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
    return place.ground >= 0 ? std::optional(place.point) : std::nullopt;
}

/// Calls visit(ground, left, right) for all that can be entered from here.
template <class Visit>
void Planner::ForEachWay(int ground, Visit&& visit) const {
    if (ground < fieldCount) {
        const NavigationMeshData::Field& field = land.fields[ground];
        for (std::uint32_t i = 0; i < field.cornerCount; ++i) {
            const int beyond = land.neighbours[field.firstCorner + i];
            if (beyond >= 0 && !cut[beyond])
                visit(beyond, land.corners[field.firstCorner + i],
                      land.corners[field.firstCorner + (i + 1 < field.cornerCount ? i + 1 : 0)]);
        }
    }
    for (int i = firstLinks[ground]; i >= 0; i = links[i].next)
        visit(links[i].to, links[i].left, links[i].right);
}

void Planner::Plan(Vector3 from, Vector3 to, std::uint32_t areas, NavigationPath& path) {
    path.corners.clear();
    path.status = PathStatus::Invalid;
    const Place start = Locate(from, kNear, areas), goal = Locate(to, kNear, areas);
    if (start.ground < 0) return;
    const Vector3 target = goal.ground >= 0 ? goal.point : to;

    ++search;
    open.clear();
    visits[start.ground] = {search, 0, -1, false, start.point, {}, {}};
    open.push_back({0, start.ground});
    int end = -1;
    while (!open.empty()) {
        std::pop_heap(open.begin(), open.end());
        const int ground = open.back().ground;
        open.pop_back();
        if (std::exchange(visits[ground].done, true)) continue;
        if (ground == goal.ground) {
            end = ground;
            break;
        }
        const Visit here = visits[ground];
        ForEachWay(ground, [&](int next, Vector3 left, Vector3 right) {
            Visit& visit = visits[next];
            if ((visit.search == search && visit.done) ||
                !(areas >> (land.fields[FieldOf(next)].area & 31) & 1))
                return;
            const Vector3 entry = Crossing(here.entry, target, left, right);
            const float cost = here.cost + Distance(here.entry, entry);
            if (visit.search == search && visit.cost <= cost) return;
            visit = {search, cost, ground, false, entry, left, right};
            open.push_back({cost + Distance(entry, target), next});
            std::push_heap(open.begin(), open.end());
        });
    }

    Vector3 last = goal.point;
    if (end < 0) {  // as near as what can be reached allows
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
    Pull(start, end, last, path.corners);
}

/// Pulls the way tight like a string through the gates that it passes.
void Planner::Pull(const Place& start, int end, Vector3 goal, std::vector<Vector3>& corners) {
    gates.clear();
    gates.emplace_back(goal, goal);
    for (int ground = end; ground != start.ground; ground = visits[ground].from)
        gates.emplace_back(visits[ground].left, visits[ground].right);
    gates.emplace_back(start.point, start.point);
    std::reverse(gates.begin(), gates.end());

    corners.push_back(start.point);
    // The view from the last corner through the gates since then, by its left and right limit.
    Vector3 vertex = start.point, left = vertex, right = vertex;
    std::size_t leftGate = 0, rightGate = 0;
    const auto turnAt = [&](Vector3 limit, std::size_t gate) {
        if (FlatDistance(corners.back(), limit) > 0.01f) corners.push_back(limit);
        vertex = left = right = limit;
        leftGate = rightGate = gate;
        return gate;
    };
    for (std::size_t i = 1; i < gates.size(); ++i) {
        const auto& [nextLeft, nextRight] = gates[i];
        if (Flat(right - vertex, nextRight - vertex) <= 0) {
            if (vertex != right && Flat(left - vertex, nextRight - vertex) <= 0) {
                i = turnAt(left, leftGate);
                continue;
            }
            right = nextRight;
            rightGate = i;
        }
        if (Flat(left - vertex, nextLeft - vertex) >= 0) {
            if (vertex != left && Flat(right - vertex, nextLeft - vertex) >= 0) {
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

/// The part of this piece on one side of a line, seen from above.
Planner::Piece Planner::Piece::Beside(Vector3 from, Vector3 along, float side) const {
    Piece part;
    part.field = field;
    const auto add = [&](Vector3 vertex) {
        if (part.count < kMaxCorners) part.corners[part.count++] = vertex;
    };
    for (int i = 0; i < count; ++i) {
        const Vector3 a = corners[i], b = corners[i + 1 < count ? i + 1 : 0];
        const float atA = side * Flat(along, a - from), atB = side * Flat(along, b - from);
        if (atA >= 0) add(a);
        if ((atA > 0 && atB < 0) || (atA < 0 && atB > 0)) add(a + (b - a) * (atA / (atA - atB)));
    }
    float area = 0;
    for (int i = 2; i < part.count; ++i)
        area += Flat(part.corners[i - 1] - part.corners[0], part.corners[i] - part.corners[0]) / 2;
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
    // Side by side what lies outside of the obstacle, until only what it covers is left.
    const auto divide = [&](Piece rest) {
        const std::size_t before = pieces.size();
        for (std::size_t i = 0; i < shape.corners.size(); ++i) {
            const Vector2 a = shape.corners[i], b = shape.corners[(i + 1) % shape.corners.size()];
            const Vector3 from = {a.x, 0, a.y}, along = {b.x - a.x, 0, b.y - a.y};
            if (const Piece outside = rest.Beside(from, along, -1); outside.count > 0)
                pieces.push_back(outside);
            rest = rest.Beside(from, along, 1);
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
        const int ground = fieldCount + i;
        const NavigationMeshData::Field& field = land.fields[pieces[i].field];
        forEachEdge(CornersOf(ground), [&](Vector3 a, Vector3 b, std::size_t) {
            forEachEdge(CornersOf(pieces[i].field), [&](Vector3 c, Vector3 d, std::size_t edge) {
                const int beyond = land.neighbours[field.firstCorner + edge];
                if (beyond >= 0 && !cut[beyond]) LinkOver(ground, a, b, beyond, d, c);
            });
            for (int k = 0; k < i; ++k) {
                if (!areNeighbours(pieces[i].field, pieces[k].field)) continue;
                forEachEdge(CornersOf(fieldCount + k), [&](Vector3 c, Vector3 d, std::size_t) {
                    LinkOver(ground, a, b, fieldCount + k, c, d);
                });
            }
        });
    }
}

/// Links two grounds when their edges run along the same line, the other way round, and share a part of it.
void Planner::LinkOver(int a, Vector3 a0, Vector3 a1, int b, Vector3 b0, Vector3 b1) {
    const float length = FlatDistance(a0, a1);
    if (length < kNarrowest) return;
    const Vector3 along = (a1 - a0) / length;
    if (std::abs(Flat(along, b0 - a0)) > 0.02f || std::abs(Flat(along, b1 - a0)) > 0.02f) return;
    const auto at = [&](Vector3 point) { return (point.x - a0.x) * along.x + (point.z - a0.z) * along.z; };
    const float begin = std::max(at(b1), 0.0f), end = std::min(at(b0), length);
    if (end - begin < kNarrowest) return;
    const Vector3 left = a0 + along * begin, right = a0 + along * end;
    links.push_back({b, std::exchange(firstLinks[a], static_cast<int>(links.size())), left, right});
    links.push_back({a, std::exchange(firstLinks[b], static_cast<int>(links.size())), right, left});
}

}  // namespace engine
