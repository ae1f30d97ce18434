/*
 * Runs a sequence of scene sets and cross-fades their music. ScreenplaysSwitcher filters the list
 * for the player, shows one set at a time and passes its index to ScreenplaysAudio, which keeps
 * one sound source for each filtered entry in the same order. The audio sits on an object of its
 * own that outlives the scene. The switcher's OnStart must have run before the static operations
 * have anything to work with.
 */
#include "game/hangar/stage/Screenplays.h"

#include "engine/scene/SceneObject.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"

using namespace engine;

namespace {

constexpr float UNIT_DELTA_IN_SECOND = 50;  // fades count frames, and assume so many a second

}  // namespace

ENGINE_MEMBERS(Screenplay) {
    members.Field("sceneObject", &Screenplay::sceneObject);
    members.Field("isVip", &Screenplay::isVip);
    members.Field("time", &Screenplay::time);
    members.Field("audioClip", &Screenplay::audioClip);
}
ENGINE_MEMBERS(ScreenplaysAudio, engine::Component) {}
ENGINE_MEMBERS(ScreenplaysSwitcher, engine::Component) {
    members.Field("Screenplays", &ScreenplaysSwitcher::Screenplays);
    members.Field("isLoop", &ScreenplaysSwitcher::isLoop);
    members.Field("timeSoundAttenuationSwitch", &ScreenplaysSwitcher::timeSoundAttenuationSwitch);
    members.Field("timeSoundAttenuationEnd", &ScreenplaysSwitcher::timeSoundAttenuationEnd);
    members.Field("audioMixerGroup", &ScreenplaysSwitcher::audioMixerGroup);
    members.Service(&ScreenplaysSwitcher::profile);
}

// --- ScreenplaysAudio

void ScreenplaysAudio::Init(const std::vector<Screenplay>& screenplays, float switchSeconds, float endSeconds,
                            std::shared_ptr<SoundGroup> audioMixerGroup) {
    timeSwitch = switchSeconds;
    timeEnd = endSeconds;
    for (const Screenplay& screenplay : screenplays) {
        // The sources follow the order of the list, so an index into the filtered screenplays also
        // finds its track.
        auto& source = GetObject().Add<SoundSource>();
        source.clip = screenplay.audioClip;
        source.group = audioMixerGroup;
        source.loop = true;
        audioSources.emplace_back(source);
    }
}

void ScreenplaysAudio::Play(int index) {
    const auto next = audioSources.at(static_cast<std::size_t>(index));
    if (lastAS) lastAS->Stop();  // its fade is cut short
    // When the same track is played again, as in a loop of one, there is nothing to fade;
    // otherwise the track would fade itself out.
    lastAS = currentAS == next ? nullptr : currentAS;
    state = lastAS ? StateScreenplaysAudio::Switching : StateScreenplaysAudio::None;
    // A switch time of 1 second gives 1 / (1 * 50) = 0.02 a frame, so full volume is gone after
    // about 50 frames, whatever the real frame rate.
    deltaTime = 1 / (timeSwitch * UNIT_DELTA_IN_SECOND);
    currentAS = next;
    currentAS->volume = 1;  // it has faded out if it was played before
    currentAS->Play();
}

void ScreenplaysAudio::End() {
    state = StateScreenplaysAudio::Ending;
    deltaTime = 1 / (timeEnd * UNIT_DELTA_IN_SECOND);
    // The state holds one fade at a time, so a track still fading from a switch would otherwise
    // play on at its present volume.
    if (lastAS) lastAS->Stop();
}

void ScreenplaysAudio::OnFrame() {
    if (state == StateScreenplaysAudio::Switching && FadeOut(*lastAS)) state = StateScreenplaysAudio::None;
    if (state == StateScreenplaysAudio::Ending && (!currentAS || FadeOut(*currentAS))) GetObject().Destroy();
}

bool ScreenplaysAudio::FadeOut(SoundSource& source) const {
    // The clamp makes the volume land on exactly 0, which the comparisons below rely on.
    source.volume = std::max(0.0f, source.volume - deltaTime);
    if (source.volume == 0) source.Stop();
    return source.volume == 0;
}

// --- ScreenplaysSwitcher

void ScreenplaysSwitcher::OnCreate() {
    // The first switcher wins and later ones remove themselves. In other titles instance stays
    // null, and OnStart then does nothing.
    if (instance)
        GetObject().Destroy();
    else if (GameData::IsGame(Game::Fenlow))
        instance = this;
}

void ScreenplaysSwitcher::OnStart() {
    if (instance != this) return;
    // Filtering works on a copy, because ActiveSp needs the full list to hide the VIP sets as
    // well.
    tempScreenplays = Screenplays;
    if (!profile->IsPlayerVIP())
        std::erase_if(tempScreenplays, [](const Screenplay& play) { return play.isVip; });

    SceneObject& speaker = SceneObject::Create("ScreenplaysAudioGO");
    speaker.KeepAcrossScenes();
    audio = speaker.Add<ScreenplaysAudio>();
    audio->Init(tempScreenplays, timeSoundAttenuationSwitch, timeSoundAttenuationEnd, audioMixerGroup);
    SwitchScreenplay();
}

void ScreenplaysSwitcher::ActiveSp(int index) {
    for (const Screenplay& screenplay : Screenplays)
        screenplay.sceneObject->SetActive(false);
    // If the sequence has ended, the current index is -1 too, and all sets stay hidden.
    if (index == -1) index = indexCurrentSp;
    if (index < 0) return;
    tempScreenplays.at(static_cast<std::size_t>(index)).sceneObject->SetActive(true);
    if (audio) audio->Play(index);
}

void ScreenplaysSwitcher::SwitchScreenplay() {
    if (CountSp() == 0) return;
    int& index = instance->indexCurrentSp;
    // With three entries and no loop the index runs 0, 1, 2 and then -1. At -1 the last set stays
    // on view, and the next call starts again at 0.
    if (++index == CountSp()) index = instance->isLoop ? 0 : -1;
    if (index >= 0) instance->ActiveSp(index);
}

int ScreenplaysSwitcher::CountSp() {
    return instance ? static_cast<int>(instance->tempScreenplays.size()) : 0;
}

int ScreenplaysSwitcher::Delay() {
    if (!instance || instance->indexCurrentSp < 0) return 0;
    return instance->tempScreenplays[static_cast<std::size_t>(instance->indexCurrentSp)].time;
}

// Unlike End, this cuts the music off without a fade and hides the switcher as well.
void ScreenplaysSwitcher::ScreenplaysOff() {
    if (!instance) return;
    instance->GetObject().SetActive(false);
    if (!instance->audio) return;
    instance->audio->GetObject().SetActive(false);
    instance->audio->GetObject().Destroy();
}

void ScreenplaysSwitcher::End() {
    if (instance && instance->audio) instance->audio->End();
}
