// Components that report when they are enabled and disabled.
#pragma once

#include "engine/scene/Component.h"

class StateActiveChangeNotifier : public engine::Component {
    ENGINE_CLASS(StateActiveChangeNotifier)
public:
    engine::Event<bool> OnActiveStateChanged;

protected:
    void OnEnable() override { OnActiveStateChanged(true); }
    void OnDisable() override { OnActiveStateChanged(false); }
};

/// The same, passing the sender, for listeners that watch several objects.
class StateEventSender : public engine::Component {
    ENGINE_CLASS(StateEventSender)
public:
    engine::Event<StateEventSender&, bool> StateChanged;

protected:
    void OnEnable() override { StateChanged(*this, true); }
    void OnDisable() override { StateChanged(*this, false); }
};
