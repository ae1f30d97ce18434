#pragma once

#include "game/render/billboards/Billboard.h"

/// One flat mesh for each direction from which an object may be seen.
class ImpostorAsset : public engine::Asset {
    ENGINE_CLASS(ImpostorAsset)
public:
    std::shared_ptr<engine::Material> material;
    std::vector<ImpostorMesh> meshes;  // by viewing angle, see ImpostorRenderer::FrameFor
};

/// Shows the frame of its asset that matches the camera's bearing, turned towards the camera.
class ImpostorRenderer : public engine::Component {
    ENGINE_CLASS(ImpostorRenderer)
public:
    /// `toCamera` is in the space of the impostor's parent. Frame 0 begins at a bearing of 112.5 degrees, and the
    /// index grows counter-clockwise.
    static int FrameFor(engine::Vector3 toCamera, int imagesCount);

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

/// For authoring: photographs an object along z with an orthographic camera, on a transparent background.
class BillboardCreator : public engine::Component {
    ENGINE_CLASS(BillboardCreator)
public:
    /// Null before the component has started, and without a GPU.
    const std::shared_ptr<engine::Texture>& Captured() const { return captured; }

    engine::Handle<engine::Renderer> objectToRender;
    int imageWidth = 128, imageHeight = 128;

protected:
    void OnStart() override;

private:
    std::shared_ptr<engine::Texture> captured;
};
