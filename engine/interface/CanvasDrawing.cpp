/*
 * Turns the subtree of a canvas into batches of triangles and finds what lies under the pointer.
 * Collect flattens the tree into nodes in drawing order, which refer by index to groups for
 * opacity and to clips for masks. On each Draw, Update refreshes these, rebuilds changed meshes
 * and then either builds all batches anew or uploads only the vertices that changed. The flag
 * batchesChanged decides between the two and may be set by any earlier step. FindHits reads the
 * same lists backwards, so that what is drawn last comes first.
 */
#include "engine/interface/CanvasDrawing.h"

#include <algorithm>

#include "engine/graphics/Texture.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/GlyphAtlas.h"
#include "engine/interface/Graphic.h"

namespace engine {
namespace {

/// Spare capacity for a few more glyphs, so that a changed number rarely moves all later vertices.
std::uint32_t CapacityFor(std::uint32_t vertices) {
    // Up to 4 vertices, such as a single quad, get no spare room; 5 to 32 get 32, and 33 get 64.
    // Larger capacities are thus multiples of 4, as the quads in RebuildBatches need.
    return vertices <= 4 ? vertices : (vertices + 31) / 32 * 32;
}

/// Areas that only take clicks are as large as the screen, and blending costs as much there as anywhere. A material of its own
/// may show something all the same.
bool IsTransparent(const Graphic& graphic, const ShapeMesh& mesh) {
    // True for an empty mesh as well, so a graphic that drew nothing gets no indices.
    return !graphic.GetMaterial() &&
           std::ranges::all_of(mesh.vertices, [](const ShapeVertex& vertex) { return vertex.color.a == 0; });
}

/// Whether it samples the glyphs' texture for more than plain colours, which look the same without it.
bool HasLetters(const ShapeMesh& mesh) {
    return std::ranges::any_of(mesh.vertices, [](const ShapeVertex& vertex) {
        return vertex.text != 0 && vertex.uv != GlyphAtlas::kSolid;
    });
}

/// Whether drawing it takes longer than one more draw call.
bool IsLarge(const UIRect& rect) {
    constexpr float kPixels = 20'000;
    const Vector2 size = rect.ScreenRect().Size();
    return size.x * size.y > kPixels;
}

}  // namespace

void CanvasDrawing::Collect() {
    treeChanged = false;
    batchesChanged = true;
    nodes.clear();
    groups.clear();
    clips.clear();
    // Entry 0 stands for no group: its pointer is null and its opacity stays 1. Loops over groups
    // therefore start at 1 or stop at 0.
    groups.push_back({-1, nullptr, 1});
    deferred.clear();
    if (canvas.IsRunning()) CollectSubtree(canvas.GetObject(), 0, -1, 0);
    // By index, since CollectSubtree may append further entries while this runs. These subtrees
    // come last and so lie on top, free of clips and masks, but they keep the group they were
    // found in.
    for (std::size_t i = 0; i < deferred.size(); ++i) {
        const Deferred top = deferred[i];
        CollectSubtree(*top.object, top.group, -1, 0, true);
    }
}

void CanvasDrawing::CollectSubtree(SceneObject& object, int group, int clip, int mask, bool isDeferred) {
    UIRect* rect = UIRect::Of(object);
    if (!rect || !rect->IsRunning()) return;
    if (rect->canvas && !rect->canvas->IsEnabled()) return;
    if (rect->isOnTop && !isDeferred) {
        deferred.push_back({&object, group});
        return;
    }
    if (rect->group) {
        // A parent is always in the list before its children, which lets UpdateGroups work in one
        // pass. Ignoring the groups above means having entry 0 as the parent.
        groups.push_back({rect->group->ignoresParentGroups ? 0 : group, rect->group, 1});
        group = int(groups.size()) - 1;
    }
    Mask* const ownMask = rect->mask;
    const bool byShape = ownMask && ownMask->byShape && rect->graphic;
    const auto add = [&](int depth, int step) {
        nodes.push_back({rect->graphic, rect, &object, group, clip, depth, step});
    };
    // A mask by shape can yield three nodes with one mesh: the image, a step that raises the mask
    // depth, and one after the children that lowers it again. At depth 0 the children get depth 1,
    // and both steps keep 0. The mask's own nodes use the outer clip, not the one it makes.
    if (rect->graphic && (!byShape || ownMask->showsImage)) add(mask, 0);
    if (byShape) add(mask++, 1);
    int inside = clip;
    if (ownMask) {  // a stencil mask also clips to its rectangle
        clips.push_back({clip, rect, {}});
        inside = int(clips.size()) - 1;
    }
    for (SceneObject* child : object.Children()) {
        if (child->IsActive()) CollectSubtree(*child, group, inside, mask);
    }
    if (byShape) add(mask - 1, -1);
}

void CanvasDrawing::UpdateGroups() {
    for (std::size_t i = 1; i < groups.size(); ++i)
        groups[i].opacity = groups[std::size_t(groups[i].parent)].opacity * groups[i].group->Opacity();
}

void CanvasDrawing::UpdateClips() {
    for (Clip& clip : clips) {
        Rect area = clip.rect->ScreenRect();
        // Parents stand before their children here too, so their area is already up to date. An
        // area from 0 to 100 and one from 50 to 150 leave 50 to 100.
        if (clip.parent >= 0) area = Intersection(area, clips[std::size_t(clip.parent)].area);
        if (area == clip.area) continue;
        clip.area = area;
        // Parts store the area itself, so a moved clip needs new batches.
        batchesChanged = true;
    }
}

/// With a margin, since text may overflow its rectangle.
bool CanvasDrawing::IsOutsideClip(const Node& node) const {
    // Masks are never left out: their steps have to stay in pairs, and the children depend on
    // them.
    if (node.clip < 0 || node.rect->mask || !node.graphic->canBeCulled) return false;
    const Rect &area = clips[std::size_t(node.clip)].area, own = node.rect->ScreenRect();
    // Half the area's size on each side: for a clip from 0 to 200, a graphic is drawn until it
    // lies wholly outside -100 to 300.
    const Vector2 margin = area.Size() / 2;
    return own.x > area.Max().x + margin.x || own.Max().x < area.x - margin.x ||
           own.y > area.Max().y + margin.y || own.Max().y < area.y - margin.y;
}

void CanvasDrawing::Update() {
    costs = {};
    if (treeChanged) Collect();
    UpdateGroups();
    UpdateClips();
    dirtyNodes.clear();
    UpdateNodes(batchesChanged);  // so far only by the tree or the clips
    // A new glyph may have overflowed the atlas and evicted the others; then all texts are rebuilt.
    if (glyphVersion != GlyphAtlas::Get().Version()) UpdateNodes(false);

    costs.all = std::exchange(batchesChanged, false);
    if (costs.all)
        RebuildBatches();
    else
        UploadDirtyVertices();
}

void CanvasDrawing::UpdateNodes(bool clipsChanged) {
    const std::uint32_t atlasVersion = GlyphAtlas::Get().Version();
    // Remembers the version from before any mesh is drawn. If drawing a text changes it, Update
    // sees the difference and runs this a second time, with all texts marked as changed.
    const bool glyphsMoved = std::exchange(glyphVersion, atlasVersion) != atlasVersion;
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        Node& node = nodes[i];
        Graphic& graphic = *node.graphic;
        const float opacity = groups[std::size_t(node.group)].opacity;
        const std::uint32_t transformVersion = node.object->TransformVersion();
        if (glyphsMoved && graphic.usesText) graphic.changed = true;
        if (clipsChanged || graphic.changed || node.transformVersion != transformVersion) {
            const bool isCulled = IsOutsideClip(node);
            if (isCulled != std::exchange(node.isCulled, isCulled)) batchesChanged = true;
        }
        // A culled graphic keeps its changed flag, so its mesh is rebuilt only once it comes back
        // into view.
        if (node.isCulled) {
            node.transformVersion = transformVersion;
            node.opacity = -1;  // so that it is written when it comes back
            continue;
        }
        if (!graphic.changed && node.transformVersion == transformVersion && node.opacity == opacity)
            continue;

        if (graphic.changed) RebuildMesh(node);
        const std::size_t vertexCount = graphic.mesh.vertices.size();
        const bool isDrawn = opacity > 0 && !IsTransparent(graphic, graphic.mesh);
        const bool hasLetters = HasLetters(graphic.mesh);
        // Fewer vertices are no reason for new batches, since the rest of the capacity is filled
        // up. Becoming visible is one, because undrawn nodes have no indices.
        if (vertexCount > node.vertexCapacity || isDrawn != node.isDrawn || hasLetters != node.hasLetters)
            batchesChanged = true;
        node.isDrawn = isDrawn;
        node.hasLetters = hasLetters;
        node.transformVersion = transformVersion;
        node.opacity = opacity;
        dirtyNodes.push_back(i);
    }
}

void CanvasDrawing::RebuildMesh(const Node& node) {
    Graphic& graphic = *node.graphic;
    // An owning copy, so that a new texture can't turn up at the old one's address and pass for
    // the same.
    const std::shared_ptr<Texture> previousTexture = graphic.mesh.texture;
    previousIndices = graphic.mesh.indices;
    // Cleared before drawing, so that a mark set during Draw isn't lost.
    graphic.changed = false;
    graphic.mesh.Clear();
    graphic.Guard("Draw", [&] { graphic.Draw(graphic.mesh); });
    ++costs.meshes;
    // The first of those nodes clears the changed flag, and the others may then be skipped.
    // Building all batches writes their vertices as well.
    const bool isStencil = node.rect->mask && node.rect->mask->byShape;  // several nodes share its mesh
    if (isStencil || graphic.mesh.texture != previousTexture || graphic.mesh.indices != previousIndices)
        batchesChanged = true;
}

// Writes positions in world space, which is why Draw passes an identity matrix. The node needs a
// capacity above zero that holds its whole mesh; both callers skip empty ones, and UpdateNodes
// asks for new batches when a mesh has outgrown its place.
void CanvasDrawing::WriteVertices(Node& node) {
    const std::vector<ShapeVertex>& from = node.graphic->mesh.vertices;
    const Matrix4& transform = node.object->LocalToWorld();
    const bool isTranslucent = node.opacity < 1;
    ShapeVertex* to = &vertices[node.firstVertex];
    for (const ShapeVertex& vertex : from) {
        *to = vertex;
        const Vector2 at = vertex.position;
        to->position = {transform.m[0] * at.x + transform.m[4] * at.y + transform.m[12],
                        transform.m[1] * at.x + transform.m[5] * at.y + transform.m[13]};
        // Rounded to the nearest: an alpha of 255 at an opacity of 0.5 becomes 128.
        if (isTranslucent) to->color.a = std::uint8_t(float(vertex.color.a) * node.opacity + 0.5f);
        ++to;
    }
    // Unused capacity becomes degenerate triangles.
    std::fill(to, vertices.data() + node.firstVertex + node.vertexCapacity, ShapeVertex());
}

void CanvasDrawing::RebuildBatches() {
    std::uint32_t total = 0;
    // Gives each node its range first, so that the vertex array has its final size before anything
    // is written.
    for (Node& node : nodes) {
        node.vertexCapacity =
            node.isCulled ? 0 : CapacityFor(std::uint32_t(node.graphic->mesh.vertices.size()));
        node.firstVertex = total;
        total += node.vertexCapacity;
    }
    vertices.resize(total);
    indices.clear();
    parts.clear();
    const std::shared_ptr<Texture>& text = GlyphAtlas::Get().GetTexture();
    bool hasLargeArea = false;  // in the last part
    for (Node& node : nodes) {
        if (node.vertexCapacity == 0) continue;
        WriteVertices(node);
        // Steps of a mask are kept even when transparent, since the mask depth depends on them.
        if (!node.isDrawn && node.maskStep == 0) continue;

        const ShapeMesh& mesh = node.graphic->mesh;
        const std::optional<Rect> clip =
            node.clip < 0 ? std::nullopt : std::optional(clips[std::size_t(node.clip)].area);
        ShapePart* part = parts.empty() ? nullptr : &parts.back();
        // Each pixel of a part costs the textures of all that is in it, so large areas don't share those of others.
        const bool isLarge = IsLarge(*node.rect);
        // For example, text after a full-screen plain area would make that whole area pay for the
        // glyphs' texture, so it starts a new part. A small icon after small text may join it and
        // add its texture.
        const bool needsMore = part && ((mesh.texture && !part->texture) || (node.hasLetters && !part->text));
        const bool needsLess = part && ((!mesh.texture && part->texture) || (!node.hasLetters && part->text));
        // Order is kept, as a node can only join the part directly before it. A step of a mask
        // always stands alone.
        const bool extendsBatch = part && node.maskStep == 0 && part->maskStep == 0 &&
                                  part->mask == node.mask && part->clip == clip &&
                                  part->material == node.graphic->GetMaterial() &&
                                  (!mesh.texture || !part->texture || mesh.texture == part->texture) &&
                                  !(hasLargeArea && needsMore) && !(isLarge && needsLess);
        if (!extendsBatch) {
            part = &parts.emplace_back();
            part->firstIndex = std::uint32_t(indices.size());
            part->material = node.graphic->GetMaterial();
            part->clip = clip;
            part->mask = node.mask;
            part->maskStep = node.maskStep;
            hasLargeArea = false;
        }
        hasLargeArea |= isLarge;
        if (node.hasLetters) part->text = text;
        if (mesh.texture) part->texture = mesh.texture;
        if (mesh.indices.empty()) {
            // Covers the spare capacity too, so a text that grows from 8 to 20 vertices within its
            // 32 needs no new indices. A quad at 32 gives 32, 33, 34, 34, 35, 32.
            for (std::uint32_t at = node.firstVertex; at < node.firstVertex + node.vertexCapacity; at += 4)
                indices.insert(indices.end(), {at, at + 1, at + 2, at + 2, at + 3, at});
        } else {
            for (const std::uint32_t index : mesh.indices)
                indices.push_back(node.firstVertex + index);
        }
        part->indexCount = std::uint32_t(indices.size()) - part->firstIndex;
    }
    shapes.Set(vertices, indices, parts);
}

void CanvasDrawing::UploadDirtyVertices() {
    // Dirty ranges are merged across small gaps: a few more bytes cost less than another upload.
    constexpr std::uint32_t kGap = 256;
    std::uint32_t first = 0, end = 0;
    for (const std::size_t i : dirtyNodes) {
        Node& node = nodes[i];
        if (node.vertexCapacity == 0) continue;
        WriteVertices(node);
        // With one node at 0 to 32 and another at 200 to 232, a single upload covers 0 to 232; one
        // at 600 starts another. The vertices between them are still valid in the array. A second
        // pass of UpdateNodes begins again at low indices, hence the check against first.
        if (end > first && node.firstVertex <= end + kGap && node.firstVertex >= first) {
            end = std::max(end, node.firstVertex + node.vertexCapacity);
            continue;
        }
        if (end > first) shapes.SetVertices(first, std::span(vertices).subspan(first, end - first));
        first = node.firstVertex;
        end = first + node.vertexCapacity;
    }
    // The last range has no successor to trigger its upload.
    if (end > first) shapes.SetVertices(first, std::span(vertices).subspan(first, end - first));
}

void CanvasDrawing::Clear() {
    nodes.clear();
    parts.clear();
    shapes.Set({}, {}, {});
    // The nodes are gone, so the next Draw or FindHits has to collect them again.
    treeChanged = true;
}

void CanvasDrawing::Draw() {
    Update();
    if (!parts.empty()) shapes.Draw(Matrix4());
}

void CanvasDrawing::FindHits(Vector2 screen, std::vector<SceneObject*>& hits) {
    if (treeChanged) Collect();
    // A change found here sets batchesChanged, which stays set until the next Update.
    UpdateClips();
    for (std::size_t i = nodes.size(); i-- > 0;) {
        const Node& node = nodes[i];
        if (node.maskStep > 0 || !node.graphic->AcceptsPointer()) continue;
        // Reports a mask's object at most once: through its image when that is shown, otherwise
        // through the closing step. Opacity isn't asked anywhere here, so transparent areas can
        // still take clicks.
        if (node.maskStep < 0 && node.rect->mask->showsImage) continue;
        if (node.clip >= 0 && !clips[std::size_t(node.clip)].area.Contains(screen)) continue;
        bool acceptsPointer = true;
        // One refusing group on the way up is enough. A group that ignores its parents has 0 as
        // its parent, which ends the loop.
        for (int group = node.group; group > 0 && acceptsPointer; group = groups[std::size_t(group)].parent)
            acceptsPointer = groups[std::size_t(group)].group->AcceptsPointer();
        if (acceptsPointer && node.rect->Contains(screen)) hits.push_back(node.object);
    }
}

}  // namespace engine
