#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Mesh.h"
#include "engine/scene/Component.h"

class BotAI;
class TankIndicators;

/// For developers: draws what the bots of this client intend, through everything that is in the way. The navigation mesh is
/// blue; a bot's path has the colour of its state, which also stands above it; a red line leads to its target.
class BotPathView : public engine::Component {
    ENGINE_CLASS(BotPathView)
protected:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    std::shared_ptr<engine::Mesh> AddMesh();
    void DrawNavigation();
    void AddBot(const BotAI& bot);
    /// A ribbon that faces the camera.
    void AddStroke(engine::Vector3 from, engine::Vector3 to, engine::Color32 color);

    engine::Handle<TankIndicators> indicators;
    std::shared_ptr<engine::Mesh> intentions;
    std::vector<engine::Vector3> corners;  // of the ribbons, four each
    std::vector<engine::Color32> colors;
};
