#include "game/start/Application.h"

#include "engine/input/Devices.h"
#include "game/hangar/IHangarController.h"
#include "game/model/GameData.h"
#include "game/start/Loading.h"

Application::Application() : world(std::in_place) {
    world->Add(engine::FrameStage::Input, {&engine::Devices::Get(), &engine::Devices::NextFrame});
}
Application::~Application() {
    world.reset();
}

void Application::Start(const engine::ExtraBindings& extra) {
    // What is kept for the whole run; a program may hold several.
    Loading::Reset();
    IHangarController::FirstEnter = true;
    GameData::SetServerDataReceived(false);

    services.Install("ProjectContext");
    if (extra) extra(services);
    services.Start();
    services.Get<ISceneLauncher>().GotoLoadingScene();
}
