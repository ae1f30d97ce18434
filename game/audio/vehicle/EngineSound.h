#pragma once

#include "game/audio/vehicle/SoundControllerBase.h"

/// Crossfades loops that were recorded at different engine speeds. Each clip has a column in the tables: it fades
/// in from MinRpm, has its natural pitch at NormalRpm, and fades out above MaxRpm.
class EngineSound : public SoundControllerBase {
    ENGINE_CLASS(EngineSound)
public:
    /// Sets RPM from a speed: 0.4 is the first column's NormalRpm, 1.7 the last one's.
    void SetPitch(float speed);
    float Pitch() const { return rpmQ; }
    void Play();
    void Stop();

    std::vector<float> MinRpmTable = {500, 750, 1120, 1669, 2224};
    std::vector<float> NormalRpmTable = {720, 930, 1559, 2028, 2670};
    std::vector<float> MaxRpmTable = {920, 1360, 1829, 2474, 2943};
    std::vector<float> PitchingTable = {0.12f, 0.11f, 0.1f, 0.8f, 0.6f};
    std::vector<float> MaxVolumeTable = {1, 1, 1, 1, 1};
    float RangeDivider = 4;  // a clip fades out over this fraction of the way to the next MaxRpm
    float RPM = 550;
    std::vector<std::shared_ptr<engine::SoundClip>> clips;

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    void UpdateColumn(std::size_t i, AudioWrapper& audio) const;

    float rpmQ = 0;
};
