#pragma once

#include "game/render/billboards/Billboard.h"

/// One flat mesh for each direction from which an object may be seen. BillboardRecipes.cpp makes it.
class ImpostorAsset : public ViewAtlasAsset {
    ENGINE_CLASS(ImpostorAsset)
public:
    ENGINE_NESTED_ENUM(Axis, Free = 0, Up = 1)

    std::vector<ImpostorMesh> meshes;  // by viewing angle, see ImpostorRenderer::FrameFor
    // For art tools. ImpostorRenderer reads neither: it turns around the up axis, in every frame.
    Axis axis = Axis::Free;
    int frameSkip = 5;
};

/// Shows the frame of its asset that matches the camera's bearing, turned towards the camera.
class ImpostorRenderer : public engine::Component {
    ENGINE_CLASS(ImpostorRenderer)
public:
    /// `toCamera` is in the space of the impostor's parent. Frame 0 begins at a bearing of 112.5 degrees, and the
    /// index grows counter-clockwise.
    static int FrameFor(engine::Vector3 toCamera, int imagesCount);
    /// The bearing in the middle of a frame's range, in degrees.
    static float BearingOf(int frame, int imagesCount);

    std::shared_ptr<ImpostorAsset> impostor;

protected:
    void OnEnable() override;
    void OnDisable() override { beforeCull.Disable(); }

private:
    void Face(engine::Camera& camera);

    std::vector<std::shared_ptr<engine::Mesh>> meshes;
    engine::Handle<engine::MeshRenderer> renderer;
    CameraCallback beforeCull{engine::Camera::BeforeCull, {this, &ImpostorRenderer::Face}};
};
