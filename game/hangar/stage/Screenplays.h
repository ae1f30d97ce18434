// Staged scene sets with their own music. Only builds of the title Fenlow run them.
#pragma once

#include <memory>
#include <vector>

#include "engine/sound/SoundSource.h"

class IProfile;

struct Screenplay {
    ENGINE_RECORD(Screenplay)
    engine::Handle<engine::SceneObject> sceneObject;
    bool isVip = false;  // only for VIP players
    int time = 0;        // how long it lasts
    std::shared_ptr<engine::SoundClip> audioClip;
};

/// Plays and fades the tracks. Its object survives scene changes.
class ScreenplaysAudio : public engine::Component {
    ENGINE_CLASS(ScreenplaysAudio)
public:
    ENGINE_NESTED_ENUM(StateScreenplaysAudio, None, Switching, Ending)

    /// One looping source for each screenplay; the fade times are in seconds.
    void Init(const std::vector<Screenplay>& screenplays, float switchSeconds, float endSeconds,
              std::shared_ptr<engine::SoundGroup> audioMixerGroup);
    /// Starts that track and fades out the one before.
    void Play(int index);
    /// Fades out, then destroys its object.
    void End();

protected:
    void OnFrame() override;

private:
    /// One step; true when the source has fallen silent and stopped.
    bool FadeOut(engine::SoundSource& source) const;

    std::vector<engine::Handle<engine::SoundSource>> audioSources;
    engine::Handle<engine::SoundSource> currentAS, lastAS;
    StateScreenplaysAudio state = StateScreenplaysAudio::None;
    float timeSwitch = 1, timeEnd = 3;
    float deltaTime = 0;  // volume lost in each frame
};

/// Shows one screenplay at a time. The static operations do nothing without a live switcher.
class ScreenplaysSwitcher : public engine::Component {
    ENGINE_CLASS(ScreenplaysSwitcher)
public:
    inline static engine::Handle<ScreenplaysSwitcher> instance;

    static void SwitchScreenplay();
    /// How many this player gets to see.
    static int CountSp();
    /// The time of the current one.
    static int Delay();
    static void ScreenplaysOff();
    /// Fades the music out.
    static void End();

    /// -1 means the current one.
    void ActiveSp(int index);

    std::vector<Screenplay> Screenplays;
    bool isLoop = false;

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    float timeSoundAttenuationSwitch = 1, timeSoundAttenuationEnd = 3;  // in seconds
    std::shared_ptr<engine::SoundGroup> audioMixerGroup;

    std::vector<Screenplay> tempScreenplays;  // those for this player
    int indexCurrentSp = -1;                  // -1 after the last one
    engine::Handle<ScreenplaysAudio> audio;
    IProfile* profile = nullptr;
};
