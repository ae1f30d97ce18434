/*
 * Keeps every clip looping from the start, silent at first, and remixes them each frame from RPM
 * alone. Clip i, wrapper i and column i of each table belong together, and UpdateColumn indexes
 * without bounds checks, so OnStart compares the sizes before it adds a source. SetPitch only
 * moves RPM; the next OnFrame makes the change audible.
 */
#include "game/audio/vehicle/EngineSound.h"

#include <algorithm>

using engine::InverseLerp;

ENGINE_MEMBERS(EngineSound, SoundControllerBase) {
    members.Field("MinRpmTable", &EngineSound::MinRpmTable);
    members.Field("NormalRpmTable", &EngineSound::NormalRpmTable);
    members.Field("MaxRpmTable", &EngineSound::MaxRpmTable);
    members.Field("PitchingTable", &EngineSound::PitchingTable);
    members.Field("MaxVolumeTable", &EngineSound::MaxVolumeTable);
    members.Field("RangeDivider", &EngineSound::RangeDivider);
    members.Field("RPM", &EngineSound::RPM);
    members.Field("clips", &EngineSound::clips);
    members.Property("Pitch", &EngineSound::Pitch, &EngineSound::SetPitch);
}

void EngineSound::OnStart() {
    for (const auto* table : {&MinRpmTable, &NormalRpmTable, &MaxRpmTable, &PitchingTable, &MaxVolumeTable}) {
        if (table->size() < clips.size()) throw engine::Error("every clip needs a column in each table");
    }
    for (const auto& clip : clips)
        SetAudioSource(clip, true, 0);
    Play();
}

void EngineSound::SetPitch(float speed) {
    rpmQ = speed;
    // A speed of 1.05 gives the fraction 0.5, so with the default table RPM lands halfway between
    // 720 and 2670, at 1695.
    if (!NormalRpmTable.empty())
        RPM = engine::Lerp(NormalRpmTable.front(), NormalRpmTable.back(), (speed - 0.4f) / 1.3f);
}

void EngineSound::Play() {
    for (const auto& audio : audioWrappers)
        audio->Play();
}

void EngineSound::Stop() {
    for (const auto& audio : audioWrappers)
        audio->Stop();
}

void EngineSound::OnFrame() {
    for (std::size_t i = 0; i < audioWrappers.size(); ++i)
        UpdateColumn(i, *audioWrappers[i]);
}

void EngineSound::UpdateColumn(std::size_t i, AudioWrapper& audio) const {
    if (RPM < MinRpmTable[i]) {
        audio.SetVolume(0);
    } else if (RPM < NormalRpmTable[i]) {
        const float t = InverseLerp(MinRpmTable[i], NormalRpmTable[i], RPM);
        audio.SetVolume(t);
        // The pitch reaches 1 together with the volume. For the first default column at 550 RPM, t
        // is 50 / 220 = 0.23 and the pitch is 0.91.
        audio.SetPitch(1 - PitchingTable[i] * (1 - t));
    } else if (RPM <= MaxRpmTable[i] || i + 1 == MaxRpmTable.size()) {  // the last one has none to fade into
        audio.SetVolume(MaxVolumeTable[i]);
        audio.SetPitch(1 + PitchingTable[i] * InverseLerp(NormalRpmTable[i], MaxRpmTable[i], RPM));
    } else {
        // From the first default column's 920 to the next one's 1360, the fade is 0.5 at 975 RPM
        // and complete at 1030, a quarter of the gap.
        const float fade = (RPM - MaxRpmTable[i]) * RangeDivider / (MaxRpmTable[i + 1] - MaxRpmTable[i]);
        audio.SetVolume(std::max(0.0f, MaxVolumeTable[i] - fade));
    }
}
