// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// The entry that follows a friend's call.
class HelpCallMapSelector : public engine::Component {
    ENGINE_CLASS(HelpCallMapSelector)
};
