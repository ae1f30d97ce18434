/*
 * Turns battle events into starts, stops and fades of five sources, which exist only on the local
 * player's tank. Engine and rotation events each store their state and then run their own switch,
 * and both switches read both states, because the track loops serve driving as well as turning on
 * the spot. OnFrame changes just the pitch and load of the two track loops and never starts or
 * stops them. The wrapper pointers are null until SetAudioSources has run, so each path that uses
 * them first checks IsAudioSourcesSet, directly or through IsOwn.
 */
#include "game/audio/vehicle/SoundControllerTankVL.h"

#include "game/audio/AudioDispatcher.h"
#include "game/battle/BattleEvents.h"
#include "game/vehicle/TankControllerVL.h"

using engine::Lerp;

ENGINE_MEMBERS(SoundControllerTankVL, SoundControllerBase) {}

namespace {

using AudioWrapper = SoundControllerBase::AudioWrapper;

// In level per second.
constexpr float kFadeInSpeed = 5, kResumeSpeed = 2.5f, kFadeOutSpeed = 1;

// A source that is fading out still plays but doesn't count as sounding. This keeps FadeOut from
// starting a second fade on it, and lets Cut leave the running fade to finish.
bool IsSounding(const AudioWrapper& audio) {
    return audio.IsPlaying() && !audio.IsStopping();
}

void Cut(AudioWrapper& audio) {
    if (IsSounding(audio)) audio.Stop();
}

void FadeOut(AudioWrapper& audio) {
    if (IsSounding(audio)) audio.Stop(kFadeOutSpeed);
}

void ResumeIfFadingOut(AudioWrapper& audio) {
    if (audio.IsStopping()) audio.Resume(kResumeSpeed);
}

// A source in mid-fade-out is still playing, so it is only resumed, while a stopped one starts
// from its beginning. One that plays steadily passes both checks untouched, so repeated state
// events do no harm.
void FadeIn(AudioWrapper& audio) {
    ResumeIfFadingOut(audio);
    if (!audio.IsPlaying()) audio.Play(kFadeInSpeed);
}

bool IsStandingOrBraking(EngineState state) {
    return state == EngineState::Idle || state == EngineState::ForwardBrake ||
           state == EngineState::BackwardBrake;
}

}  // namespace

void SoundControllerTankVL::OnStart() {
    using Self = SoundControllerTankVL;
    tankController = GetObject().Get<TankControllerVL>();
    subscriptions.Add(EventId::VehicleJoinedBattle, {this, &Self::OnVehicleJoinedBattle});
    subscriptions.Add(EventId::EngineStateChanged, {this, &Self::OnEngineStateChanged});
    subscriptions.Add(EventId::VehicleRotationStateChanged, {this, &Self::OnRotationStateChanged});
    subscriptions.Add(EventId::WeaponReloaded, {this, &Self::OnWeaponReloaded});
    subscriptions.Add(EventId::StartTurretRotation, {this, &Self::OnTurretRotation});
    subscriptions.Add(EventId::StopTurretRotation, {this, &Self::OnTurretRotation});
    subscriptions.Add(EventId::VehicleKilled, {this, &Self::OnVehicleKilled});
    for (const EventId id :
         {EventId::SettingsSubmited, EventId::BattleSettingsSubmited, EventId::SoundVolumeChanged})
        subscriptions.Add(id, {this, &Self::OnVolumeChanged});
    // The tank may have joined before this component started.
    if (tankController->IsMain()) SetAudioSources();
}

void SoundControllerTankVL::SetAudioSources() {
    // Both OnStart and the join event can lead here; a second pass would add five more sources and
    // leave the old ones without a pointer.
    if (IsAudioSourcesSet()) return;
    idleAudio = &SetAudioSource(tankController->idleSound, true);
    accelerationAudio = &SetAudioSource(tankController->accelerationSound, false);
    caterpillarAudio = &SetAudioSource(tankController->trackSound, true);
    reverseAudio = &SetAudioSource(tankController->reverseSound, true);
    turretAudio = &SetAudioSource(tankController->TurretRotationSound(), true);
}

void SoundControllerTankVL::OnFrame() {
    if (!IsAudioSourcesSet()) return;
    // Driving adds up to 0.45 to the base of 0.7 and turning up to 0.05. At half speed with full
    // turn input the pitch is 0.7 + 0.225 + 0.05 = 0.975, the same in reverse.
    const float pitch =
        Lerp(MOVE_ENGINE_PITCH_MIN, MOVE_ENGINE_PITCH_MAX, std::abs(tankController->NormalizedSpeed())) +
        Lerp(0, TURN_ENGINE_PITCH_APPLY, std::abs(tankController->XAxisAcceleration()));
    // Speed and throttle count equally: half speed at full throttle averages 0.75, which gives a
    // load of 0.875. A tank at rest keeps half the volume.
    const float load = Lerp(
        0.5f, 1,
        (std::abs(tankController->NormalizedSpeed()) + std::abs(tankController->YAxisAcceleration())) / 2);
    for (AudioWrapper* audio : {caterpillarAudio, reverseAudio}) {
        audio->SetPitch(pitch);
        audio->SetLoad(load);
    }
}

void SoundControllerTankVL::SwitchSoundsByEngineState() {
    switch (currentEngineState) {
        case EngineState::ForwardAcceleration:
        case EngineState::BackwardAcceleration:
            Cut(*idleAudio);
            // Only the loop of the opposite direction fades. The loop of the new direction may go
            // on, and starts if needed when the state becomes Movement or ReverseMovement.
            FadeOut(currentEngineState == EngineState::ForwardAcceleration ? *reverseAudio
                                                                           : *caterpillarAudio);
            accelerationAudio->Play();  // from its beginning, even while it still sounds
            break;
        case EngineState::Movement:
            FadeIn(*caterpillarAudio);
            break;
        case EngineState::ReverseMovement:
            FadeIn(*reverseAudio);
            break;
        case EngineState::Idle:
        case EngineState::ForwardBrake:
        case EngineState::BackwardBrake:
            // A tank that is still turning needs its track sound. If the turn ends after the
            // engine has become Idle, SwitchSoundsByRotationState does this fade instead.
            if (currentRotationState == VehicleRotationState::Idle) {
                FadeOut(*caterpillarAudio);
                FadeOut(*reverseAudio);
            }
            Cut(*accelerationAudio);
            // Braking and then standing still both come through here, and the check keeps the
            // second event from restarting the loop.
            if (!idleAudio->IsPlaying()) idleAudio->Play();
            break;
        case EngineState::None:
            break;
    }
}

void SoundControllerTankVL::SwitchSoundsByRotationState() {
    if (currentRotationState == VehicleRotationState::Idle && currentEngineState == EngineState::Idle) {
        FadeOut(*caterpillarAudio);
        FadeOut(*reverseAudio);
    }
    const bool isTurning = currentRotationState == VehicleRotationState::Left ||
                           currentRotationState == VehicleRotationState::Right;
    if (isTurning && IsStandingOrBraking(currentEngineState)) {  // turning on the spot
        // The turn uses the caterpillar loop; the reverse loop is only kept from dying away if the
        // tank has just been backing up, and is never started here.
        ResumeIfFadingOut(*reverseAudio);
        FadeIn(*caterpillarAudio);
    }
}

// --- Events

bool SoundControllerTankVL::IsOwn(int playerId) const {
    // Events of other players' vehicles arrive here too. The check for sources comes first, so a
    // true result also means that the wrapper pointers can be used.
    return IsAudioSourcesSet() && playerId == tankController->PlayerId();
}

void SoundControllerTankVL::OnVehicleJoinedBattle(EventId, EventInfo* info) {
    if (info->As<PlayerEvent>().playerId == tankController->PlayerId() && tankController->IsMain())
        SetAudioSources();
}

void SoundControllerTankVL::OnEngineStateChanged(EventId, EventInfo* info) {
    const auto change = info->As<EngineEvent>();
    if (!IsOwn(change.playerId)) return;
    currentEngineState = change.state;
    SwitchSoundsByEngineState();
}

void SoundControllerTankVL::OnRotationStateChanged(EventId, EventInfo* info) {
    const auto change = info->As<RotationEvent>();
    if (!IsOwn(change.playerId)) return;
    currentRotationState = change.state;
    SwitchSoundsByRotationState();
}

void SoundControllerTankVL::OnWeaponReloaded(EventId, EventInfo* info) {
    if (!tankController->IsMain() || info->As<WeaponEvent>().shellType != GunShellInfo::ShellType::Usual)
        return;
    // The reload is a one-shot at the tank's position, not one of the five sources, so it needs
    // IsMain rather than IsOwn.
    audioDispatcher->PlayClipAtPosition(tankController->reloadingSound, AudioChannel::BattleUI,
                                        GetObject().Position());
}

void SoundControllerTankVL::OnTurretRotation(EventId id, EventInfo* info) {
    if (!IsOwn(info->As<PlayerEvent>().playerId)) return;
    if (id == EventId::StopTurretRotation)
        turretAudio->Stop();
    else if (!turretAudio->IsPlaying())
        turretAudio->Play();
}

void SoundControllerTankVL::OnVehicleKilled(EventId, EventInfo* info) {
    if (!IsOwn(info->As<KillEvent>().victimId)) return;
    for (const auto& audio : audioWrappers)
        audio->Stop();
}

void SoundControllerTankVL::OnVolumeChanged(EventId, EventInfo*) {
    // A source holds the finished product, so a new setting is not heard until it is multiplied in
    // again. OnFrame does that for the track loops only.
    for (const auto& audio : audioWrappers)
        audio->UpdateVolume();
}
