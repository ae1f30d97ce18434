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
    explicit Planner(const NavigationMeshData& land);

    /// Replaces all obstacles; nothing happens when they are the same as before.
    void SetObstacles(const std::vector<ObstacleShape>& shapes);
    void Plan(Vector3 from, Vector3 to, std::uint32_t areas, NavigationPath& path);
    std::optional<Vector3> FindNearest(Vector3 point, float within, std::uint32_t areas) const;

private:
    /// A convex remainder of a polygon that an obstacle cuts. Graph nodes are numbered: all polygons, then
    /// all pieces.
    struct Piece {
        static constexpr int kMaxCorners = 12;
        int field = 0, count = 0;
        Vector3 corners[kMaxCorners];
        Piece Clipped(Vector3 from, Vector3 along, float side) const;
    };
    /// A graph edge, through the portal from `left` to `right`.
    struct Link {
        int to, next;  // `next` continues the node's adjacency list
        Vector3 left, right;
    };
    struct Place {
        int node = -1;
        Vector3 point;
        float distance = INFINITY;
    };
    struct Visit {
        std::uint32_t search = 0;
        float cost = 0;
        int from = -1;
        bool done = false;
        Vector3 entry, left, right;
    };

    int FieldOf(int node) const { return node < fieldCount ? node : pieces[node - fieldCount].field; }
    std::span<const Vector3> CornersOf(int node) const;
    float HeightAt(int field, float x, float z) const;
    Vector3 NearestIn(int node, Vector3 point) const;
    Place Locate(Vector3 point, float within, std::uint32_t areas) const;
    template <class Visit>
    void ForEachNeighbour(int node, Visit&& visit) const;

    void Cut(const ObstacleShape& shape);
    void LinkPieces();
    struct Edge {
        int node;
        Vector3 from, along;  // `along` has length 1 seen from above
        float length;
    };
    void LinkOver(const Edge& edge, int b, Vector3 b0, Vector3 b1);
    void Funnel(const Place& start, int end, Vector3 goal, std::vector<Vector3>& corners);

    const NavigationMeshData& land;
    const int fieldCount;
    std::vector<ObstacleShape> obstacles;
    std::vector<char> cut;     // per polygon: whether pieces replace it
    std::vector<int> covered;  // their numbers
    std::vector<Piece> pieces;
    std::vector<Link> links;
    std::vector<int> touching;    // the nodes that the piece being linked may touch
    std::vector<int> firstLinks;  // per node, -1 for none

    std::vector<Visit> visits;  // by node
    std::uint32_t search = 0;
    struct Open {
        float total;
        int node;
        bool operator<(const Open& other) const {
            return total != other.total ? total > other.total : node > other.node;
        }
    };
    std::vector<Open> open;
    std::vector<std::pair<Vector3, Vector3>> portals;
};

}  // namespace engine
