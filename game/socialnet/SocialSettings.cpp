#include "game/socialnet/SocialSettings.h"

#include "engine/scene/World.h"
#include "game/app/Dispatcher.h"

ENGINE_MEMBERS(SocialSettings, engine::Component) {}

void SocialSettings::OnCreate() {
    Instance = this;
    StartRoutine(TellWhenReady());
}

engine::Routine SocialSettings::TellWhenReady() {
    // Listeners of the first scene subscribe when they are created and started.
    co_await engine::Until([] { return !engine::World::Current().ActiveScene().Name().empty(); });
    co_await engine::NextFrame();
    co_await engine::NextFrame();
    Dispatcher::Send(EventId::AfterWebPlatformDefined, EventInfo_SimpleEvent());
}
