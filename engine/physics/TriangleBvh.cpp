/*
 * Builds a tree of boxes over a list of triangles, casts rays through it, and writes and reads it
 * as bytes. The constructor hands the list to Builder, which reorders it in place while splitting
 * it into a binary tree, so that each leaf is a range of the list, and then merges that tree into
 * nodes of four boxes. Convex edges are found last, as they are stored by the final order. CastRay
 * walks the nodes with a stack of fixed size, which relies on the depth limit that Builder keeps
 * and Read checks again.
 */
#include "engine/physics/TriangleBvh.h"

#include <array>
#include <tuple>
#include <unordered_map>

namespace engine {
namespace {

constexpr int kBins = 16;
constexpr float kConvexEdgeSine = 0.09f;  // about 5 degrees

// Half the surface is enough to compare costs: sides of 1, 2 and 3 give 2 + 6 + 3 = 11. A box that
// holds nothing is inside out, and its negative width gives 0.
float HalfArea(const Aabb& box) {
    const Vector3 size = box.max - box.min;
    return size.x >= 0 ? size.x * size.y + size.y * size.z + size.z * size.x : 0;
}

float Axis(Vector3 v, int axis) {
    return axis == 0 ? v.x : axis == 1 ? v.y : v.z;
}

}  // namespace

/// Builds a binary tree top-down, then collapses it into four-wide nodes.
struct TriangleBvh::Builder {
    // Children are made in pairs, so the second is at children + 1. The root at index 0 is
    // nobody's child, which frees 0 to mark a leaf.
    struct Half {
        Aabb box;
        std::uint32_t first, count, children = 0;  // the first of two; 0 for a leaf
    };

    Builder(std::vector<Triangle>& triangles) : triangles(triangles) {
        for (const Triangle& triangle : triangles)
            boxes.push_back(BoxOf(triangle));
        halves.reserve(triangles.size());
        halves.push_back({{}, 0, static_cast<std::uint32_t>(triangles.size())});
        Split(0, 0);
    }

    /// Chooses the split by the surface area heuristic.
    void Split(std::uint32_t index, int depth) {
        // Copied rather than referenced, because the push_back calls below and in the recursion
        // may move the halves.
        const std::uint32_t first = halves[index].first, count = halves[index].count;
        Aabb all, centers;
        for (std::uint32_t i = first; i < first + count; ++i) {
            all.Include(boxes[i]);
            centers.Include(boxes[i].Center());
        }
        halves[index].box = all;
        // No half lies deeper than 62, whatever the input, which keeps the four-wide tree within
        // the stacks sized by kMaxDepth. A leaf forced by this limit can hold many triangles.
        if (count <= 2 || depth >= kMaxDepth - 2) return;

        // With centres from 0 to 8, one at 3 falls in bin 3 / 8 * 16 = 6. The one at 8 would get
        // 16, so it is clamped to the last bin.
        const auto binOf = [&](std::uint32_t i, int axis) {
            const float low = Axis(centers.min, axis), size = Axis(centers.max, axis) - low;
            return std::min(kBins - 1,
                            static_cast<int>((Axis(boxes[i].Center(), axis) - low) / size * kBins));
        };
        int bestAxis = -1, bestBin = 0;
        // The cost to beat is that of a leaf: the half area of the box times the triangles to test
        // in it.
        float bestCost = HalfArea(all) * static_cast<float>(count);
        for (int axis = 0; axis < 3; ++axis) {
            // Without an extent along this axis binOf would divide by zero.
            if (Axis(centers.max, axis) <= Axis(centers.min, axis)) continue;
            struct Bin {
                Aabb box;
                std::uint32_t count = 0;
                void Include(const Bin& other) {
                    if (other.count > 0) box.Include(other.box);
                    count += other.count;
                }
                float Cost() const { return count > 0 ? HalfArea(box) * static_cast<float>(count) : 0; }
            };
            std::array<Bin, kBins> bins;
            for (std::uint32_t i = first; i < first + count; ++i)
                bins[binOf(i, axis)].Include({boxes[i], 1});
            // above[bin] is the cost of everything from that bin up, gathered in a sweep from the
            // top, so that the second sweep can price all 15 cuts in one pass. above[0] is neither
            // set nor read.
            std::array<float, kBins> above;
            Bin sum;
            for (int bin = kBins - 1; bin > 0; --bin) {
                sum.Include(bins[bin]);
                above[bin] = sum.Cost();
            }
            sum = {};
            for (int bin = 1; bin < kBins; ++bin) {
                sum.Include(bins[bin - 1]);
                // The extra HalfArea(all) charges the split as much as testing one more triangle.
                // A cut with an empty side is refused, since the recursion would not get any
                // smaller.
                const float cost = sum.Cost() + above[bin] + HalfArea(all);
                if (sum.count > 0 && sum.count < count && cost < bestCost) {
                    bestCost = cost;
                    bestAxis = axis;
                    bestBin = bin;
                }
            }
        }
        std::uint32_t middle = first;
        if (bestAxis >= 0) {
            for (std::uint32_t i = first; i < first + count; ++i) {
                // Triangles and boxes are swapped together to keep their indices equal. What moves
                // from `middle` to i was already found to belong above the cut, so one pass is
                // enough.
                if (binOf(i, bestAxis) >= bestBin) continue;
                std::swap(triangles[i], triangles[middle]);
                std::swap(boxes[i], boxes[middle++]);
            }
        } else if (count > 8) {
            // Also taken when no cut is cheaper than a leaf. Halving by index still shrinks the
            // range: 9 triangles become 4 and 5.
            middle = first + count / 2;  // all centroids coincide
        } else {
            return;
        }
        // Both children are appended before either is split, so that they stay neighbours.
        const auto children = static_cast<std::uint32_t>(halves.size());
        halves[index].children = children;
        halves.push_back({{}, first, middle - first});
        halves.push_back({{}, middle, first + count - middle});
        Split(children, depth + 1);
        Split(children + 1, depth + 1);
    }

    /// The four-wide node for a binary subtree.
    std::uint32_t Gather(std::uint32_t half, std::vector<Node>& nodes) {
        // Starts with the subtree's root and keeps replacing the part with the largest box by its
        // two children, until there are four parts or only leaves. A root that is itself a leaf
        // becomes a node with one used box.
        std::array<std::uint32_t, 4> parts = {half};
        std::size_t count = 1;
        while (count < parts.size()) {
            std::size_t largest = count;
            for (std::size_t i = 0; i < count; ++i) {
                if (halves[parts[i]].children > 0 &&
                    (largest == count ||
                     HalfArea(halves[parts[i]].box) > HalfArea(halves[parts[largest]].box)))
                    largest = i;
            }
            if (largest == count) break;
            const std::uint32_t children = halves[parts[largest]].children;
            parts[largest] = children;
            parts[count++] = children + 1;
        }
        // The node takes its place before its children are gathered. That makes the root node 0,
        // where the queries start, and puts children after their parent, as Read demands.
        const auto index = static_cast<std::uint32_t>(nodes.size());
        nodes.emplace_back();
        for (std::size_t k = 0; k < parts.size(); ++k) {
            // A place left over gets the inside-out box of an empty Half. No query meets it, so
            // its `first` of 0 is not followed back to the root.
            const Half part = k < count ? halves[parts[k]] : Half{{}, 0, 0};
            // The recursion appends to `nodes` and may move them, so the reference is taken only
            // afterwards.
            const std::uint32_t first = part.children > 0 ? Gather(parts[k], nodes) : part.first;
            Node& node = nodes[index];
            for (int axis = 0; axis < 3; ++axis) {
                node.sides[0][axis][k] = Axis(part.box.min, axis);
                node.sides[1][axis][k] = Axis(part.box.max, axis);
            }
            node.first[k] = first;
            node.count[k] = part.children > 0 ? 0 : part.count;
        }
        return index;
    }

    std::vector<Triangle>& triangles;
    std::vector<Aabb> boxes;
    std::vector<Half> halves;
};

TriangleBvh::TriangleBvh(std::vector<Triangle> list) : triangles(std::move(list)) {
    if (triangles.empty()) return;
    Builder builder(triangles);
    bounds = builder.halves[0].box;
    builder.Gather(0, nodes);
    // Has to wait until Builder has reordered the triangles, because convexEdges goes by their
    // index.
    FindConvexEdges();
}

void TriangleBvh::FindConvexEdges() {
    // Welds vertices by position, whatever texture seams the model has.
    struct Hash {
        std::size_t operator()(const std::array<float, 3>& p) const {
            // Adding 0 turns -0 into 0. The two compare equal as keys, so they must hash alike.
            std::size_t hash = 0;
            for (const float f : p)
                hash = hash * 0x9E3779B97F4A7C15u + std::bit_cast<std::uint32_t>(f + 0.0f);
            return hash ^ hash >> 29;
        }
    };
    std::unordered_map<std::array<float, 3>, std::uint32_t, Hash> places;
    struct Edge {
        std::uint32_t low, high, triangle;
        int side;
    };
    std::vector<Edge> edges;
    edges.reserve(triangles.size() * 3);
    for (std::uint32_t i = 0; i < triangles.size(); ++i) {
        std::uint32_t ids[3];
        for (int k = 0; k < 3; ++k) {
            const Vector3 c = triangles[i].vertices[k];
            // A new position gets the number of positions so far as its id; a known one keeps its
            // first id.
            ids[k] =
                places.try_emplace({c.x, c.y, c.z}, static_cast<std::uint32_t>(places.size())).first->second;
        }
        for (int k = 0; k < 3; ++k) {
            const std::uint32_t a = ids[k], b = ids[(k + 1) % 3];
            // Neighbours usually run along their edge in opposite directions. With the ids
            // ordered, 7 to 3 and 3 to 7 both become (3, 7), while `side` still leads back to the
            // triangle's own vertices.
            edges.push_back({std::min(a, b), std::max(a, b), i, k});
        }
    }
    // Brings all users of an edge together. Triangle and side settle ties, so that the order is
    // fully determined.
    std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) {
        return std::tie(a.low, a.high, a.triangle, a.side) < std::tie(b.low, b.high, b.triangle, b.side);
    });
    convexEdges.assign(triangles.size(), 0);
    for (std::size_t begin = 0, end; begin < edges.size(); begin = end) {
        for (end = begin + 1; end < edges.size() && edges[end].low == edges[begin].low &&
                              edges[end].high == edges[begin].high;)
            ++end;
        for (std::size_t i = begin; i < end; ++i) {
            bool isConvex = end - begin > 1;  // boundary edges don't count: maps consist of adjacent pieces
            const Triangle& mine = triangles[edges[i].triangle];
            const Vector3 normal = Normalized(mine.Normal());
            for (std::size_t j = begin; j < end; ++j) {
                if (i == j) continue;
                const Triangle& other = triangles[edges[j].triangle];
                const Vector3 a = other.vertices[edges[j].side], b = other.vertices[(edges[j].side + 1) % 3];
                const Vector3 tip = other.vertices[(edges[j].side + 2) % 3];
                const float away = Length(tip - NearestOnSegment(tip, a, b));
                // The other tip's height over this triangle's plane, divided by its distance from
                // the edge, is the sine of the bend. At a cube's edge a tip 1 below and 1 away is
                // under the limit of -0.09, so the edge stays convex. In a flat pair the height is
                // 0, and in a valley it is positive: both make the edge internal, and one such
                // neighbour is enough.
                if (Dot(normal, tip - a) > -kConvexEdgeSine * away) isConvex = false;
            }
            if (isConvex) convexEdges[edges[i].triangle] |= static_cast<std::uint8_t>(1 << edges[i].side);
        }
    }
}

int TriangleBvh::CastRay(Vector3 origin, Vector3 direction, float& distance) const {
    if (nodes.empty()) return -1;
    const SlabRay ray(origin, direction);
    // For a ray towards negative x, x is 1, and the near plane is the box's maximum.
    const int x = ray.inverse.x < 0, y = ray.inverse.y < 0,
              z = ray.inverse.z < 0;  // the near planes of the slabs
    // A visited node takes one entry off the stack and puts up to four on, so each level adds at
    // most three; the root needs the one more.
    struct Waiting {
        std::uint32_t first, count;
        float enter;
    } stack[3 * kMaxDepth + 1];
    int stackSize = 0, hit = -1;
    stack[stackSize++] = {0, 0, 0};
    while (stackSize > 0) {
        const Waiting next = stack[--stackSize];
        // A hit found since this entry was pushed may be nearer than its box.
        if (next.enter > distance) continue;
        if (next.count == 0) {
            const Node& node = nodes[next.first];
            // The ray is within a box between the last near plane and the first far plane.
            // Limiting that to 0 and `distance` drops boxes behind the origin or beyond the best
            // hit.
            const Float4 enter = Max(Max((node.sides[x][0] - origin.x) * ray.inverse.x,
                                         (node.sides[y][1] - origin.y) * ray.inverse.y),
                                     Max((node.sides[z][2] - origin.z) * ray.inverse.z, Float4{}));
            const Float4 leave =
                Min(Min((node.sides[!x][0] - origin.x) * ray.inverse.x,
                        (node.sides[!y][1] - origin.y) * ray.inverse.y),
                    Min((node.sides[!z][2] - origin.z) * ray.inverse.z, Float4{} + distance));
            const auto meets = enter <= leave;
            const int begin = stackSize;
            for (int k = 0; k < 4; ++k) {
                if (!meets[k]) continue;
                // Boxes entered at 5, 2 and 9 end up as 9, 5, 2. Entries below `begin` belong to
                // other nodes and stay where they are.
                int place = stackSize++;  // the nearest is pushed last, to be visited first
                for (; place > begin && stack[place - 1].enter < enter[k]; --place)
                    stack[place] = stack[place - 1];
                stack[place] = {node.first[k], node.count[k], enter[k]};
            }
            continue;
        }
        for (std::uint32_t i = next.first; i < next.first + next.count; ++i) {
            const Triangle& t = triangles[i];
            const Vector3 ab = t.vertices[1] - t.vertices[0], ac = t.vertices[2] - t.vertices[0];
            const Vector3 p = Cross(direction, ac);
            // This is the direction's dot product with the normal, negated, hence positive when
            // the ray meets the front. u and v carry the same factor, so the division can wait
            // until the triangle is surely hit.
            const float facing = Dot(ab, p);
            if (facing <= 0) continue;  // back-facing or parallel
            const Vector3 s = origin - t.vertices[0];
            // With a tolerance, so that no ray slips through a shared edge.
            const float slack = 1e-5f * facing, u = Dot(s, p);
            if (u < -slack || u > facing + slack) continue;
            const Vector3 q = Cross(s, ab);
            const float v = Dot(direction, q);
            if (v < -slack || u + v > facing + slack) continue;
            const float d = Dot(ac, q) / facing;
            if (d >= 0 && d < distance) {
                distance = d;
                hit = static_cast<int>(i);
            }
        }
    }
    return hit;
}

// Read takes the parts in this same order.
void TriangleBvh::Write(ByteWriter& to) const {
    to.Add(bounds);
    to.AddList(nodes);
    to.AddList(triangles);
    to.AddList(convexEdges);
}

TriangleBvh TriangleBvh::Read(ByteReader& from) {
    TriangleBvh tree;
    tree.bounds = from.Read<Aabb>();
    tree.nodes = from.ReadList<Node>();
    tree.triangles = from.ReadList<Triangle>();
    tree.convexEdges = from.ReadList<std::uint8_t>();
    bool sound = tree.convexEdges.size() == tree.triangles.size();
    for (const Triangle& triangle : tree.triangles) {
        // A NaN fails the first comparison. A zero area would leave a normal without a length to
        // divide by.
        const float area = LengthSquared(triangle.Normal());
        sound = sound && area > 0 && std::isfinite(area);
    }
    // Every node comes after its only parent, so traversals terminate; the depth bounds their stacks.
    std::vector<int> depths(tree.nodes.size(), 0);
    // A node's depth is final when the loop gets to it, since its parent came earlier. A depth of
    // 0 means that no parent has claimed the node yet.
    for (std::size_t i = 0; i < tree.nodes.size() && sound; ++i) {
        const Node& node = tree.nodes[i];
        for (int k = 0; k < 4 && sound; ++k) {
            bool isUsed = false;  // no query reaches an unused box, which is inside out on every axis
            for (int axis = 0; axis < 3; ++axis)
                isUsed |= node.sides[0][axis][k] != INFINITY || node.sides[1][axis][k] != -INFINITY;
            if (node.count[k] > 0) {
                // Added as size_t, because 32 bits would wrap: 4294967295 + 2 would pass as 1.
                sound = std::size_t(node.first[k]) + node.count[k] <= tree.triangles.size();
            } else if (isUsed) {
                sound = node.first[k] > i && node.first[k] < tree.nodes.size() &&
                        depths[node.first[k]] == 0 && depths[i] + 1 < kMaxDepth;
                if (sound) depths[node.first[k]] = depths[i] + 1;
            }
        }
    }
    if (!sound) throw Error("a tree of triangles is damaged");
    return tree;
}

}  // namespace engine
