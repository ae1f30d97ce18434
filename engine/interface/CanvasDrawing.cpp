#include "engine/interface/CanvasDrawing.h"

#include <algorithm>

#include "engine/graphics/Texture.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/GlyphAtlas.h"
#include "engine/interface/Graphic.h"

namespace engine {
namespace {

Rect Intersection(const Rect& a, const Rect& b) {
    const float left = std::max(a.x, b.x), bottom = std::max(a.y, b.y);
    const float right = std::min(a.x + a.width, b.x + b.width),
                top = std::min(a.y + a.height, b.y + b.height);
    return {left, bottom, std::max(0.0f, right - left), std::max(0.0f, top - bottom)};
}

/// Spare capacity for a few more glyphs, so that a changed number rarely moves all later vertices.
std::uint32_t RoomFor(std::uint32_t vertices) {
    return vertices <= 4 ? vertices : (vertices + 31) / 32 * 32;
}

}  // namespace

void CanvasDrawing::Collect() {
    treeChanged = false;
    partsChanged = true;
    nodes.clear();
    groups.clear();
    clips.clear();
    groups.push_back({-1, nullptr, 1});
    later.clear();
    if (canvas.IsRunning()) CollectBranch(canvas.GetObject(), 0, -1, 0);
    for (std::size_t i = 0; i < later.size(); ++i) {
        const Later top = later[i];
        CollectBranch(*top.object, top.group, -1, 0, true);
    }
}

void CanvasDrawing::CollectBranch(SceneObject& object, int group, int clip, int mask, bool isLater) {
    UIRect* rect = UIRect::Of(object);
    if (!rect || !rect->IsRunning()) return;
    if (rect->canvas && !rect->canvas->IsEnabled()) return;
    if (rect->isOnTop && !isLater) {
        later.push_back({&object, group});
        return;
    }
    if (rect->group) {
        groups.push_back({rect->group->ignoresParentGroups ? 0 : group, rect->group, 1});
        group = int(groups.size()) - 1;
    }
    Mask* const cut = rect->mask;
    const bool byShape = cut && cut->byShape && rect->graphic;
    const auto add = [&](int depth, int step) {
        nodes.push_back({rect->graphic, rect, &object, group, clip, depth, step});
    };
    if (rect->graphic && (!byShape || cut->showsImage)) add(mask, 0);
    if (byShape) add(mask++, 1);
    int inside = clip;
    if (cut) {  // a shape lies in its rectangle too
        clips.push_back({clip, rect, {}});
        inside = int(clips.size()) - 1;
    }
    for (SceneObject* child : object.Children()) {
        if (child->IsActive()) CollectBranch(*child, group, inside, mask);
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
        if (clip.parent >= 0) area = Intersection(area, clips[std::size_t(clip.parent)].area);
        if (area == clip.area) continue;
        clip.area = area;
        partsChanged = true;
    }
}

/// With a margin, since text may overflow its rectangle.
bool CanvasDrawing::IsOutsideClip(const Node& node) const {
    if (node.clip < 0 || node.rect->mask) return false;
    const Rect &area = clips[std::size_t(node.clip)].area, own = node.rect->ScreenRect();
    const Vector2 margin = area.Size() / 2;
    return own.x > area.Max().x + margin.x || own.Max().x < area.x - margin.x ||
           own.y > area.Max().y + margin.y || own.Max().y < area.y - margin.y;
}

void CanvasDrawing::Update() {
    costs = {};
    if (treeChanged) Collect();
    UpdateGroups();
    UpdateClips();
    const bool clipsChanged = std::exchange(partsChanged, false);
    bool together = clipsChanged;

    GlyphAtlas& atlas = GlyphAtlas::Get();
    written.clear();
    for (int attempt = 0; attempt < 2; ++attempt) {
        const bool glyphsMoved = glyphVersion != atlas.Version();
        glyphVersion = atlas.Version();
        for (std::size_t i = 0; i < nodes.size(); ++i) {
            Node& node = nodes[i];
            Graphic& graphic = *node.graphic;
            const float opacity = groups[std::size_t(node.group)].opacity;
            const std::uint32_t place = node.object->TransformVersion();
            if (glyphsMoved && graphic.usesText) graphic.changed = true;
            if (clipsChanged || graphic.changed || node.transformVersion != place) {
                const bool isCulled = IsOutsideClip(node);
                if (isCulled != std::exchange(node.isCulled, isCulled)) together = true;
            }
            if (node.isCulled) {
                node.transformVersion = place;
                node.opacity = -1;  // so that it is written when it comes back
                continue;
            }
            const bool wasChanged = graphic.changed;
            if (!wasChanged && node.transformVersion == place && node.opacity == opacity) continue;

            if (wasChanged) {
                const std::shared_ptr<Texture> texture = graphic.mesh.texture;
                const std::size_t indexCount = graphic.mesh.indices.size();
                graphic.changed = false;
                graphic.mesh.Clear();
                graphic.Guard("Draw", [&] { graphic.Draw(graphic.mesh); });
                ++costs.meshes;
                const bool isShape = node.rect->mask && node.rect->mask->byShape;  // several nodes show it
                if (texture != graphic.mesh.texture || indexCount != graphic.mesh.indices.size() ||
                    indexCount > 0 || isShape)
                    together = true;
            }
            const std::uint32_t count = std::uint32_t(graphic.mesh.vertices.size());
            const bool isDrawn = opacity > 0 && count > 0;
            if (count > node.vertexRoom || isDrawn != node.isDrawn) together = true;
            node.vertexCount = count;
            node.isDrawn = isDrawn;
            node.transformVersion = place;
            node.opacity = opacity;
            written.push_back(i);
        }
        if (glyphVersion == atlas.Version()) break;
        // The glyph atlas overflowed and was cleared, so all texts are rebuilt.
    }
    if (together) {
        Rebuild();
        costs.all = true;
    } else if (!written.empty()) {
        Send();
    }
}

void CanvasDrawing::WriteVertices(Node& node) {
    const std::vector<ShapeVertex>& from = node.graphic->mesh.vertices;
    const Matrix4& place = node.object->LocalToWorld();
    const bool isFaint = node.opacity < 1;
    ShapeVertex* to = &vertices[node.firstVertex];
    for (const ShapeVertex& vertex : from) {
        *to = vertex;
        const Vector2 at = vertex.position;
        to->position = {place.m[0] * at.x + place.m[4] * at.y + place.m[12],
                        place.m[1] * at.x + place.m[5] * at.y + place.m[13]};
        if (isFaint) to->color.a = std::uint8_t(float(vertex.color.a) * node.opacity + 0.5f);
        ++to;
    }
    // Unused capacity becomes degenerate triangles.
    std::fill(to, vertices.data() + node.firstVertex + node.vertexRoom, ShapeVertex());
}

void CanvasDrawing::Rebuild() {
    std::uint32_t total = 0;
    for (Node& node : nodes) {
        node.vertexCount = node.isCulled ? 0 : std::uint32_t(node.graphic->mesh.vertices.size());
        node.vertexRoom = RoomFor(node.vertexCount);
        node.firstVertex = total;
        total += node.vertexRoom;
    }
    vertices.resize(total);
    indices.clear();
    parts.clear();
    const std::shared_ptr<Texture>& text = GlyphAtlas::Get().GetTexture();
    for (Node& node : nodes) {
        if (node.vertexRoom == 0) continue;
        WriteVertices(node);
        if (!node.isDrawn && node.maskStep == 0) continue;

        const ShapeMesh& mesh = node.graphic->mesh;
        const std::optional<Rect> clip =
            node.clip < 0 ? std::nullopt : std::optional(clips[std::size_t(node.clip)].area);
        ShapePart* part = parts.empty() ? nullptr : &parts.back();
        const bool joins = part && node.maskStep == 0 && part->maskStep == 0 && part->mask == node.mask &&
                           part->clip == clip && part->material == node.graphic->GetMaterial() &&
                           (!mesh.texture || !part->texture || mesh.texture == part->texture);
        if (!joins) {
            part = &parts.emplace_back();
            part->firstIndex = std::uint32_t(indices.size());
            part->text = text;
            part->material = node.graphic->GetMaterial();
            part->clip = clip;
            part->mask = node.mask;
            part->maskStep = node.maskStep;
        }
        if (mesh.texture) part->texture = mesh.texture;
        if (mesh.indices.empty()) {
            for (std::uint32_t at = node.firstVertex; at < node.firstVertex + node.vertexRoom; at += 4)
                indices.insert(indices.end(), {at, at + 1, at + 2, at + 2, at + 3, at});
        } else {
            for (const std::uint32_t index : mesh.indices)
                indices.push_back(node.firstVertex + index);
        }
        part->indexCount = std::uint32_t(indices.size()) - part->firstIndex;
    }
    shapes.Set(vertices, indices, parts);
}

void CanvasDrawing::Send() {
    // Dirty ranges are merged across small gaps: a few more bytes cost less than another upload.
    constexpr std::uint32_t kGap = 256;
    std::uint32_t first = 0, end = 0;
    for (const std::size_t i : written) {
        Node& node = nodes[i];
        if (node.vertexRoom == 0) continue;
        WriteVertices(node);
        if (end > first && node.firstVertex <= end + kGap && node.firstVertex >= first) {
            end = std::max(end, node.firstVertex + node.vertexRoom);
            continue;
        }
        if (end > first) shapes.SetVertices(first, std::span(vertices).subspan(first, end - first));
        first = node.firstVertex;
        end = first + node.vertexRoom;
    }
    if (end > first) shapes.SetVertices(first, std::span(vertices).subspan(first, end - first));
}

void CanvasDrawing::Clear() {
    nodes.clear();
    parts.clear();
    shapes.Set({}, {}, {});
    treeChanged = true;
}

void CanvasDrawing::Draw() {
    Update();
    if (!parts.empty()) shapes.Draw(Matrix4());
}

void CanvasDrawing::FindHits(Vector2 screen, std::vector<SceneObject*>& hits) {
    if (treeChanged) Collect();
    UpdateClips();
    for (std::size_t i = nodes.size(); i-- > 0;) {
        const Node& node = nodes[i];
        if (node.maskStep > 0 || !node.graphic->AcceptsPointer()) continue;
        if (node.maskStep < 0 && node.rect->mask->showsImage) continue;
        if (node.clip >= 0 && !clips[std::size_t(node.clip)].area.Contains(screen)) continue;
        bool isOpen = true;
        for (int group = node.group; group > 0 && isOpen; group = groups[std::size_t(group)].parent)
            isOpen = groups[std::size_t(group)].group->AcceptsPointer();
        if (isOpen && node.rect->Contains(screen)) hits.push_back(node.object);
    }
}

}  // namespace engine
