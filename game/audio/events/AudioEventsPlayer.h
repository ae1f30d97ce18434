#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/audio/SoundEnums.h"
#include "game/audio/voice/VoiceEventKey.h"

/// Lets content request a voice line and an interface sound without code: when its object appears, when a control
/// on it is used, or on a bus event.
class AudioEventsPlayer : public engine::Component {
    ENGINE_CLASS(AudioEventsPlayer)
public:
    /// Does nothing on an inactive object, nor while a scene that has just loaded sets up its windows.
    void Play();
    void TogglePlay(bool isOn);

    VoiceEventKey voiceEventKey = VoiceEventKey::None;
    UIHangarSoundEnum hangarSoundEnum = UIHangarSoundEnum::Default;  // Default: no sound
    bool playOnAwake = false, playOnEnable = false;
    bool playOnClick = false;         // of the Button or Toggle on the same object
    bool dontDestroy = false;         // the sound plays on through a scene change
    EventId eventId = EventId::Null;  // Null: none

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    void OnEvent(EventId, EventInfo*) { Play(); }
    void SendRequests();

    Dispatcher::Subscriptions subscriptions;
};

/// Marks an object that carries the audio sources of a layout.
class AudioSourceLayoutTuner : public engine::Component {
    ENGINE_CLASS(AudioSourceLayoutTuner)
};
