// The retained geometry of one canvas. Internal to engine/interface.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/graphics/Shapes.h"
#include "engine/interface/UIRect.h"

namespace engine {

class Canvas;
class Graphic;

class CanvasDrawing {
public:
    /// A graphic in the order of drawing.
    struct Node {
        Graphic* graphic;
        UIRect* rect;
        SceneObject* object;
        int group, clip, mask, maskStep;
        std::uint32_t transformVersion = 0;
        float opacity = -1;
        std::uint32_t firstVertex = 0, vertexRoom = 0, vertexCount = 0;
        bool isDrawn = false;
        bool isCulled = false;  // far outside its clip rectangle: it has no vertices, and its mesh waits
    };

    explicit CanvasDrawing(Canvas& canvas) : canvas(canvas) {}

    void MarkTree() { treeChanged = true; }
    /// Releases all geometry and textures; Update rebuilds them.
    void Clear();
    /// Brings the triangles up to date; what did not change is not touched.
    void Update();
    void Draw();

    /// The objects under a screen position, topmost first.
    void FindHits(Vector2 screen, std::vector<SceneObject*>& hits);

    struct Costs {         // of the last Update
        int meshes = 0;    // graphics whose meshes were rebuilt
        bool all = false;  // whether all batches were rebuilt
    };
    const Costs& LastCosts() const { return costs; }
    std::span<const ShapePart> Parts() const { return parts; }
    std::span<const ShapeVertex> Vertices() const { return vertices; }

private:
    struct Group {
        int parent;
        UIGroup* group;
        float opacity;
    };
    struct Clip {
        int parent;
        UIRect* rect;
        Rect area;
    };

    void Collect();
    void CollectBranch(SceneObject& object, int group, int clip, int mask, bool isLater = false);
    struct Later {  // drawn on top of the others
        SceneObject* object;
        int group;
    };
    void UpdateGroups();
    void UpdateClips();
    bool IsOutsideClip(const Node& node) const;
    void WriteVertices(Node& node);
    void Rebuild();
    void Send();

    Canvas& canvas;
    bool treeChanged = true;
    bool partsChanged = true;  // the batches need rebuilding
    std::vector<Node> nodes;
    std::vector<Group> groups;
    std::vector<Clip> clips;
    std::vector<Later> later;
    std::uint32_t glyphVersion = 0;

    std::vector<ShapeVertex> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<ShapePart> parts;
    std::vector<std::size_t> written;  // nodes whose vertices changed in place
    Shapes shapes;
    Costs costs;
};

}  // namespace engine
