#pragma once

#include "engine/graphics/Image.h"
#include "engine/scene/SceneObject.h"

/// For authoring: captures an object along z with an orthographic projection, on a transparent background. Billboards
/// and impostors are made of such captures (BillboardRecipes.cpp); it needs no GPU.
class BillboardCreator : public engine::Component {
    ENGINE_CLASS(BillboardCreator)
public:
    ENGINE_NESTED_ENUM(AtlasSize, x128 = 128, x256 = 256, x512 = 512, x1024 = 1024, x2048 = 2048)
    struct Capture {
        engine::Image diffuse;
        engine::Image normals;  // in view space, mapped from -1..1
        engine::Rect frame;     // what the images show, in metres from the object's origin
    };

    /// Captures the object as it stands now. The frame is the same however the object is turned around y.
    void Grab();
    /// Of the last Grab. The component grabs once when it starts.
    const Capture& Captured() const { return captured; }

    engine::Handle<engine::SceneObject> objectToRender;  // with its children
    int imageWidth = 128, imageHeight = 128;
    AtlasSize atlasSize = AtlasSize::x2048;  // the max width and height of the atlas that takes the captures

protected:
    void OnStart() override;

private:
    Capture captured;
    bool grab = false;  // there is a capture
};
