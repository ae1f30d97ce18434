#pragma once

#include "engine/services/Installer.h"
#include "game/ui/windows/UISettings.h"

namespace Matchmaking {
class IMatchMaker;
}
using Matchmaking::IMatchMaker;
class IProfile;

/// The services of a battle.
class BattleInstaller : public engine::Installer {
    ENGINE_CLASS(BattleInstaller)
public:
    void InstallBindings(engine::Container& container) override;

private:
    IProfile* profile = nullptr;
    IMatchMaker* matchMaker = nullptr;  // chosen by the caller, if any
    std::shared_ptr<UISettings> defaultUISettings;
};
