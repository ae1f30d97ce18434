// A* over the polygons of one navigation mesh, smoothed by the funnel algorithm. Obstacles are carved out of
// the polygons when they move, so paths follow their outlines exactly.
#pragma once

#include <array>

#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationMesh.h"

namespace engine {

/// An obstacle's footprint: clockwise corners, already inflated by the agent radius.
struct ObstacleShape {
    std::array<Vector2, 4> corners;
    float low = 0, high = 0;
    friend bool operator==(const ObstacleShape&, const ObstacleShape&) = default;
};

class Planner {
public:
    /// The mesh data must outlive the planner.
    explicit Planner(const NavigationMeshData& mesh);

    /// Replaces all obstacles; nothing happens when they are the same as before.
    void SetObstacles(const std::vector<ObstacleShape>& shapes);
    void Plan(Vector3 from, Vector3 to, std::uint32_t areas, NavigationPath& path);
    std::optional<Vector3> FindNearest(Vector3 point, float within, std::uint32_t areas) const;

private:
    /// A convex remainder of a polygon that an obstacle overlaps. Graph nodes are numbered: all polygons, then
    /// all pieces.
    struct Piece {
        static constexpr int kMaxVertices = 12;
        int polygon = 0, count = 0;
        Vector3 vertices[kMaxVertices];
        Vector2 min = {INFINITY, INFINITY}, max = {-INFINITY, -INFINITY};  // bounding box in x and z
        void Add(Vector3 vertex);
        /// Whether its bounding box comes within `margin` of that box.
        bool IsNear(Vector2 boxMin, Vector2 boxMax, float margin = 0) const;
        Piece Clipped(Vector3 from, Vector3 direction, float side) const;
    };
    /// A graph edge, through the portal from `left` to `right`.
    struct Link {
        int to, next;  // `next` continues the node's adjacency list
        Vector3 left, right;
    };
    struct Location {
        int node = -1;
        Vector3 point;
        float distance = INFINITY;
    };
    /// The A* record of a node; valid when `search` is the current search.
    struct Visit {
        std::uint32_t search = 0;
        float cost = 0;
        int parent = -1;
        bool isClosed = false;
        Vector3 entry, left, right;
    };

    int PolygonOf(int node) const { return node < polygonCount ? node : pieces[node - polygonCount].polygon; }
    std::span<const Vector3> VerticesOf(int node) const;
    float HeightAt(int polygon, float x, float z) const;
    Vector3 ClosestPointOn(int node, Vector3 point) const;
    Location Locate(Vector3 point, float within, std::uint32_t areas) const;
    template <class Visitor>
    void ForEachNeighbour(int node, Visitor&& visit) const;

    void Carve(const ObstacleShape& shape);
    void LinkPieces();
    struct Edge {
        int node;
        Vector3 from, direction;  // `direction` has length 1 seen from above
        float length;
    };
    void LinkEdges(const Edge& edge, int b, Vector3 b0, Vector3 b1);
    void Funnel(const Location& start, int end, Vector3 goal, std::vector<Vector3>& corners);

    const NavigationMeshData& mesh;
    const int polygonCount;
    std::vector<ObstacleShape> obstacles;
    std::vector<char> isCarved;       // per polygon: whether pieces replace it
    std::vector<int> carvedPolygons;  // their indices
    std::vector<Piece> pieces;
    std::vector<Link> links;
    bool arePiecesLinked = true;  // only a path search needs the links
    std::vector<int> touching;    // the nodes that the piece being linked may touch
    std::vector<int> firstLinks;  // per node, -1 for none

    std::vector<Visit> visits;  // by node
    std::uint32_t search = 0;
    struct OpenNode {
        float total;  // cost so far plus heuristic
        int node;
        bool operator<(const OpenNode& other) const {
            return total != other.total ? total > other.total : node > other.node;
        }
    };
    std::vector<OpenNode> open;
    std::vector<std::pair<Vector3, Vector3>> portals;
};

}  // namespace engine
