#include "game/start/Application.h"

#include "engine/input/Devices.h"
#include "engine/rooms/Encoding.h"
#include "game/battle/bonuses/BonusInfo.h"
#include "game/battle/connection/PlayerDisconnectInfo.h"
#include "game/battle/matchmaking/RoomCountryInfo.h"
#include "game/model/GameData.h"
#include "game/ports/IHangarController.h"
#include "game/vehicle/TankData.h"

namespace {

template <class Record>
void RegisterRecord(char code) {
    engine::RegisterObjectType<Record>(code, &Record::Serialize, &Record::Deserialize);
}

}  // namespace

Application::Application() : world(std::in_place) {
    world->Add(engine::FrameStage::Input, {&engine::Devices::Get(), &engine::Devices::NextFrame});
    // Record types sent between clients; the event bus registers its own type code.
    RegisterRecord<TankData>('T');
    RegisterRecord<BonusInfo>('B');
    RegisterRecord<Disconnect::PlayerDisconnectInfo>('D');
    RegisterRecord<Matchmaking::RoomCountryInfo>('R');
}
Application::~Application() {
    world.reset();
}

void Application::Start(const engine::ExtraBindings& extra) {
    StartServices(extra);
    services.Get<ISceneLauncher>().GotoLoadingScene();
}

void Application::StartServices(const engine::ExtraBindings& extra) {
    // Reset the static state: tests start the application several times in one process.
    IHangarController::FirstEnter = true;
    GameData::SetServerDataReceived(false);

    // The local servers start in parallel with the application, so their address is known only now.
    rooms.Regions().enabled = engine::RegionList().enabled;

    services.Install("ProjectContext");
    if (extra) extra(services);
    services.Start();
}
