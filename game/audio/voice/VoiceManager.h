// A voice pack: the commander's lines for one kind of scene, and the rules for when a line may play.
#pragma once

#include <limits>
#include <map>
#include <memory>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/sound/SoundClip.h"
#include "game/audio/voice/VoiceEventKey.h"
#include "game/ui/localization/ILocalizer.h"

class AudioDispatcher;
class IProfile;

/// One line with its recorded variants.
class VoiceClip {
public:
    ENGINE_RECORD(VoiceClip)

    /// Counts a try, and says whether the line may play for it. Tries within the interval don't count; of the
    /// others, the first and the last of every `triesLimit` may play.
    bool CheckPlaybackAvailability();
    /// Plays a random variant.
    void Play(AudioDispatcher& audioDispatcher);
    void Stop();
    bool IsPlaying() const;

    VoiceEventKey eventKey = VoiceEventKey::None;
    std::vector<std::shared_ptr<engine::SoundClip>> variantSounds;
    float intervalLimitSeconds = 0;  // min game time between two plays
    int triesLimit = 0;
    float priority = 0;

private:
    double lastPlayedTime = std::numeric_limits<double>::lowest();
    int tries = 0;
    std::shared_ptr<engine::SoundClip> currentSound;
    AudioDispatcher* dispatcher = nullptr;  // of the last play
};

struct VoiceLocale {
    ENGINE_RECORD(VoiceLocale)
    LocalizationLanguage language = LocalizationLanguage::Undefined;
    std::vector<VoiceClip> clips;
};

class VoiceManager : public engine::Component {
    ENGINE_CLASS(VoiceManager)
public:
    /// Plays the line if the pack has it in the player's language and its limits allow it. It cuts off a playing line
    /// of the same or a lower priority, and is dropped for one of a higher priority.
    void Play(VoiceEventKey eventKey);

    std::vector<VoiceLocale> locales;

protected:
    void OnStart() override;

private:
    LocalizationLanguage PlayersLanguage() const;

    IProfile* profile = nullptr;
    ILocalizer* localizer = nullptr;
    AudioDispatcher* audioDispatcher = nullptr;
    std::map<std::pair<LocalizationLanguage, VoiceEventKey>, VoiceClip*> clips;  // into `locales`
    VoiceClip* previousClip = nullptr;
};
