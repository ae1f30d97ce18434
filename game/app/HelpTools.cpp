#include "game/app/HelpTools.h"

#include "engine/base/Culture.h"
#include "game/model/Game.h"

std::string HelpTools::GameBundle(std::string_view bundle) {
    static const std::string folder =
        engine::Culture::Invariant().Lower(engine::NameOf(THIS_INTERFACE)) + "/";
    return folder + std::string(bundle);
}
