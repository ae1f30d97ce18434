/*
 * Lists the stored fields of the art tools' settings by name; the strings must match those in
 * existing content, or its values no longer reach the fields.
 */
#include "game/authoring/ToolSettings.h"

ENGINE_MEMBERS(TreeBillboardConverter::ConvertData) {
    members.Field("rotated", &ConvertData::rotated);
    members.Field("sourceBillboard", &ConvertData::sourceBillboard);
    members.Field("impostor", &ConvertData::impostor);
}
ENGINE_MEMBERS(TreeBillboardConverter, engine::Asset) {
    members.Field("atlasName", &TreeBillboardConverter::atlasName);
    members.Field("maxSize", &TreeBillboardConverter::maxSize);
    members.Field("fixDensityAlpha", &TreeBillboardConverter::fixDensityAlpha);
    members.Field("extractAlpha", &TreeBillboardConverter::extractAlpha);
    members.Field("extractNormalmap", &TreeBillboardConverter::extractNormalmap);
    members.Field("data", &TreeBillboardConverter::data);
}
ENGINE_MEMBERS(MeshBoundCorrector, engine::Component) {
    members.Field("sizeMultiplier", &MeshBoundCorrector::sizeMultiplier);
    members.Field("mesh", &MeshBoundCorrector::mesh);
}
// Nothing to store: the component's presence on an object is all it says.
ENGINE_MEMBERS(TexelDensityTools::MaterialReplacementStorage, engine::Component) {}
