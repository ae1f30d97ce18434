/*
 * Registers the audio services with the container. The dispatcher is bound first, then the tuner,
 * whose constructor takes it, then the background player, which in turn uses the tuner.
 */
#include "game/audio/Bindings.h"

#include "engine/services/Container.h"
#include "game/audio/AudioDispatcher.h"
#include "game/audio/AudioSourceInsert.h"
#include "game/audio/AudioSourceTuner.h"
#include "game/audio/BackgroundTracksPlayer.h"
#include "game/audio/RandomItemsGetterLimiterAudioClips.h"

using engine::Container;

void BindAudio(Container& c) {
    c.Bind<AudioSourceInsert::Factory>();
    c.Bind<AudioSourceInsert::FactorySei>();
    c.Bind<AudioDispatcher>().FromTemplate("ProjectContextTemplates/AudioDispatcher").AtStart();
    c.Bind<AudioSourceTuner>().AtStart();
    c.Bind<BackgroundTracksPlayer>().FromTemplate("ProjectContextTemplates/BackgroundTracksPlayer").AtStart();
}

void BindBattleSounds(Container& c) {
    // Bound without AtStart, unlike the three services above.
    c.Bind<RandomItemsGetterLimiterAudioClips>();
}
