/*
 * Turns the creation or enabling of an object, the use of its control or a bus event into up to
 * two bus messages, one for a voice line and one for a hangar sound. OnCreate does the wiring, and
 * the triggers pass through Play, which drops requests that come too early or from an inactive
 * object. Only a button click goes straight to SendRequests.
 */
#include "game/audio/events/AudioEventsPlayer.h"

#include "engine/interface/Selectable.h"
#include "engine/scene/World.h"
#include "game/audio/SoundEnums.h"
#include "game/audio/voice/VoiceEventKey.h"

ENGINE_MEMBERS(AudioEventsPlayer, engine::Component) {
    members.Field("voiceEventKey", &AudioEventsPlayer::voiceEventKey);
    members.Field("hangarSoundEnum", &AudioEventsPlayer::hangarSoundEnum);
    members.Field("playOnAwake", &AudioEventsPlayer::playOnAwake);
    members.Field("playOnEnable", &AudioEventsPlayer::playOnEnable);
    members.Field("playOnClick", &AudioEventsPlayer::playOnClick);
    members.Field("dontDestroy", &AudioEventsPlayer::dontDestroy);
    members.Field("eventId", &AudioEventsPlayer::eventId);
    members.Operation("Play", &AudioEventsPlayer::Play);
    members.Operation("TogglePlay", &AudioEventsPlayer::TogglePlay);
}
ENGINE_MEMBERS(AudioSourceLayoutTuner, engine::Component) {}

constexpr double kSilenceAfterSceneLoad = 0.3;  // seconds

void AudioEventsPlayer::OnCreate() {
    if (playOnAwake) Play();
    // Read once, here: changing `eventId` or `playOnClick` after creation doesn't alter what is
    // connected.
    if (eventId != EventId::Null) subscriptions.Add(eventId, {this, &AudioEventsPlayer::OnEvent});
    if (!playOnClick) return;
    // Not Play: the button's configured calls run first, and may already have hidden it.
    if (auto* button = GetObject().Get<engine::Button>())
        button->onClick.Add(this, &AudioEventsPlayer::SendRequests);
    if (auto* toggle = GetObject().Get<engine::Toggle>())
        toggle->onValueChanged.Add(this, &AudioEventsPlayer::TogglePlay);
}

void AudioEventsPlayer::OnEnable() {
    if (playOnEnable) Play();
}

void AudioEventsPlayer::Play() {
    // Early requests are dropped, not delayed: at 0.2 s after the load nothing is sent, at 0.3 s
    // it is. Objects created along with the scene therefore stay silent despite `playOnAwake`.
    if (engine::World::Current().TimeSinceSceneLoad() >= kSilenceAfterSceneLoad &&
        GetObject().IsActiveInTree())
        SendRequests();
}

void AudioEventsPlayer::TogglePlay(bool isOn) {
    if (isOn) Play();
}

void AudioEventsPlayer::SendRequests() {
    // The two requests are independent, so one call may send both, either or none.
    if (voiceEventKey != VoiceEventKey::None)
        Dispatcher::Send(EventId::VoiceRequired, VoiceEvent{voiceEventKey});
    if (hangarSoundEnum != UIHangarSoundEnum::Default)
        Dispatcher::Send(EventId::HangarSoundRequired, HangarSoundEvent{hangarSoundEnum, dontDestroy});
}
