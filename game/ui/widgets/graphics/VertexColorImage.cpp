/*
 * Lets UIImage build its mesh and then overwrites the vertex colours, one by one or by the nearest
 * of four corners.
 */
#include "game/ui/widgets/graphics/VertexColorImage.h"

ENGINE_MEMBERS(VertexColorImage, engine::UIImage) {
    members.Field("vertexColors", &VertexColorImage::vertexColors);
    members.Field("useSimpleSlicedGradient", &VertexColorImage::useSimpleSlicedGradient);
    members.Property("VertexColors", &VertexColorImage::VertexColors, &VertexColorImage::SetVertexColors);
}

void VertexColorImage::SetVertexColors(std::vector<engine::Color> colors) {
    vertexColors = std::move(colors);
    MarkChanged();
}

void VertexColorImage::Draw(engine::ShapeMesh& mesh) {
    // For each point of the 4 x 4 slice grid, the corner that it is nearest to.
    constexpr std::size_t kNearestCorner[] = {0, 0, 1, 1, 0, 0, 1, 1, 3, 3, 2, 2, 3, 3, 2, 2};
    UIImage::Draw(mesh);
    // The table fits only a mesh of exactly 16 vertices; with another count the colours go by
    // vertex.
    const bool byCorners = useSimpleSlicedGradient && Kind() == engine::ImageKind::Sliced &&
                           mesh.vertices.size() == std::size(kNearestCorner);
    // Guards the indexing below. Surplus colours are ignored.
    if (vertexColors.size() < (byCorners ? 4 : mesh.vertices.size())) return;
    // Point 10 is in the third row and third column, so it takes colour 2, the lower right.
    for (std::size_t i = 0; i < mesh.vertices.size(); ++i)
        mesh.vertices[i].color = ToColor32(vertexColors[byCorners ? kNearestCorner[i] : i]);
}
