// A* over the polygons of one navigation mesh, smoothed by the funnel algorithm. Obstacles are carved out of
// the polygons, so paths follow their outlines exactly. They move all the time, so a polygon is carved only when
// a search reaches it.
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
    std::optional<Vector3> FindNearest(Vector3 point, float within, std::uint32_t areas);

private:
    /// A convex remainder of a polygon that an obstacle overlaps. Graph nodes are numbered: all polygons, then
    /// all pieces.
    struct Piece {
        static constexpr int kMaxVertices = 12;
        int polygon = 0, count = 0;
        Vector3 vertices[kMaxVertices];
        void Add(Vector3 vertex);
        Piece Clipped(Vector3 from, Vector3 direction, float side) const;
    };
    /// The graph nodes of a polygon: itself, or the pieces that obstacles leave of it.
    struct Nodes {
        std::uint32_t obstacleVersion = 0;  // for which they were made
        int first = 0, count = 0;
    };
    struct Obstacle {
        ObstacleShape shape;
        Vector3 min, max;  // its bounding box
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
    Location Locate(Vector3 point, float within, std::uint32_t areas);
    template <class Visitor>
    void ForEachNeighbour(int node, std::uint32_t areas, Visitor&& visit);
    bool IsClosed(int node) const { return visits[node].search == search && visits[node].isClosed; }

    /// Carves the polygon if the obstacles have changed since it was last asked for.
    Nodes NodesOf(int polygon);
    /// Replaces the piece by what the obstacle leaves of it, at the end of the list; false if it covers nothing.
    bool Split(std::size_t piece, const ObstacleShape& shape);
    void Funnel(const Location& start, int end, Vector3 goal, std::vector<Vector3>& corners);

    const NavigationMeshData& mesh;
    const int polygonCount;
    std::vector<Obstacle> obstacles;
    std::uint32_t obstacleVersion = 1;
    std::vector<Nodes> nodes;  // by polygon
    std::vector<Piece> pieces;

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
