#pragma once

#include <memory>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {
class Material;
class Mesh;
}  // namespace engine

namespace WaterSystem {
class WaterPlane;
}

/// The track marks of a scene: a ring buffer of quads in one dynamic mesh. Vertices are in world space, so its object
/// has to stay at the origin.
class Skidmarks : public engine::Component {
    ENGINE_CLASS(Skidmarks)
public:
    static constexpr int kNewStrip = -1;
    /// Continues the strip that ends in slot `lastIndex` and returns the slot in which it ends now: the same one when
    /// `pos` is too close to it. Without `isUsedCustomSkidmarkWidth` the strip is `markWidth` wide.
    int AddSkidMark(engine::Vector3 pos, engine::Vector3 normal, int lastIndex, float skidmarkWidth,
                    bool isUsedCustomSkidmarkWidth);
    /// Nothing leaves marks on what lies under water.
    bool IsUnderWater(engine::Vector3 position) const;
    /// Fades out the end of the strip that ends in this slot.
    void Chop(int index);

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    static constexpr float GROUND_OFFSET = 0.02f;
    static constexpr float MIN_DISTANCE = 0.25f, MIN_SQR_DISTANCE = MIN_DISTANCE * MIN_DISTANCE;

    /// A cross-section of a strip. The quad of its slot reaches back to the previous section.
    struct MarkSection {
        engine::Vector3 Pos, Normal;
        engine::Vector4 Tangent;
        engine::Vector3 Posl, Posr;
        int LastIndex = 0;
    };
    void UpdateSkidmarksMesh(bool isStarted);
    void MarkChanged(int slot);
    void UpdateMesh();

    engine::Handle<WaterSystem::WaterPlane> water;
    std::shared_ptr<engine::Material> skidmarksMaterial;
    int maxMarks = 256;
    float markWidth = 0.56f;
    engine::Color32 defaultColor, fadeColor = {255, 255, 255, 0};

    std::vector<MarkSection> skidmarks;
    int markIndex = 0;  // the slot that the next section takes
    std::shared_ptr<engine::Mesh> marksMesh;
    std::vector<engine::Vector3> vertices, normals;
    std::vector<engine::Vector4> tangents;
    std::vector<engine::Color32> colors;
    bool meshUpdated = false, updateColorsOnly = false;
    int firstChanged = 0, lastChanged = 0;  // the slots to upload, while `meshUpdated` is set
};
