#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/audio/voice/VoiceEventKey.h"

class VoiceManager;

/// Turns bus events into requests for voice lines.
class VoiceDispatcher : public engine::Component {
    ENGINE_CLASS(VoiceDispatcher)
public:
    engine::Handle<VoiceManager> voiceManager;

protected:
    void OnStart() override;

private:
    void OnEvent(EventId id, EventInfo* info);

    Dispatcher::Subscriptions subscriptions;
};

/// The line that an event calls for, or None. Throws when the payload is not the event's.
VoiceEventKey VoiceLineFor(EventId id, EventInfo* info, int myPlayerId);
