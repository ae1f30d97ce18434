/*
 * Plays at most one tracked voice line at a time, in the player's language. Play finds the clip by
 * language and key, lets it check its own limits, and then weighs its priority against the line
 * still sounding. The lookup table and previousClip point into locales, so those vectors must not
 * be resized after OnStart.
 */
#include "game/audio/voice/VoiceManager.h"

#include "engine/scene/World.h"
#include "game/audio/AudioDispatcher.h"
#include "game/model/IProfile.h"
#include "game/util/CollectionExtensions.h"

using engine::World;

ENGINE_MEMBERS(VoiceClip) {
    members.Field("eventKey", &VoiceClip::eventKey);
    members.Field("variantSounds", &VoiceClip::variantSounds);
    members.Field("intervalLimitSeconds", &VoiceClip::intervalLimitSeconds);
    members.Field("triesLimit", &VoiceClip::triesLimit);
    members.Field("priority", &VoiceClip::priority);
}
ENGINE_MEMBERS(VoiceLocale) {
    members.Field("language", &VoiceLocale::language);
    members.Field("clips", &VoiceLocale::clips);
}
ENGINE_MEMBERS(VoiceManager, engine::Component) {
    members.Field("locales", &VoiceManager::locales);
    members.Service(&VoiceManager::profile);
    members.Service(&VoiceManager::localizer);
    members.Service(&VoiceManager::audioDispatcher);
}

bool VoiceClip::CheckPlaybackAvailability() {
    if (World::Current().Time() < lastPlayedTime + intervalLimitSeconds) return false;
    // With a limit of 4 the first request passes, the next two fail, and the fourth passes and
    // restarts the count. Requests within the interval aren't counted.
    if (++tries < triesLimit) return tries == 1;
    tries = 0;
    return true;
}

void VoiceClip::Play(AudioDispatcher& audioDispatcher) {
    dispatcher = &audioDispatcher;
    currentSound = CollectionExtensions::GetRandomItemOrDefault(variantSounds);
    dispatcher->VoicePlayClip(currentSound);
    // The interval runs from the start of the sound, not from its end.
    lastPlayedTime = World::Current().Time();
}

void VoiceClip::Stop() {
    if (dispatcher && !dispatcher->StopVoiceClip(currentSound)) dispatcher->Stop(currentSound);
}

bool VoiceClip::IsPlaying() const {
    return dispatcher && dispatcher->IsPlayingVoiceClip(currentSound);
}

void VoiceManager::OnStart() {
    for (VoiceLocale& locale : locales) {
        // If a locale lists a key twice, the later clip wins.
        for (VoiceClip& clip : locale.clips)
            clips[{locale.language, clip.eventKey}] = &clip;
    }
}

/// A player who never chose a language has the device's.
LocalizationLanguage VoiceManager::PlayersLanguage() const {
    const int chosen = profile->LanguageIndex();
    return chosen > 0 ? static_cast<LocalizationLanguage>(chosen) : localizer->Language();
}

void VoiceManager::Play(VoiceEventKey eventKey) {
    const auto found = clips.find({PlayersLanguage(), eventKey});
    // A line missing in this language stays silent; no other language is tried.
    if (found == clips.end()) return;
    VoiceClip& clip = *found->second;
    if (!clip.CheckPlaybackAvailability()) return;
    if (previousClip && previousClip->IsPlaying()) {
        // Equal priority interrupts: a 2 replaces a sounding 2, but a 1 is dropped, though it has
        // already used its try.
        if (previousClip->priority > clip.priority) return;
        previousClip->Stop();
    }
    clip.Play(*audioDispatcher);
    previousClip = &clip;
}
