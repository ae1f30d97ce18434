// The music and ambience play lists of each scene.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/sound/SoundClip.h"
#include "game/audio/AudioChannel.h"
#include "game/ports/ISceneLauncher.h"

ENGINE_ENUM(PlayingMode,
            Single = 0,    // one random track, looped
            Sequence = 1,  // in list order, wrapping
            Random = 3)

struct PlayListOptionsNames {
    ENGINE_RECORD(PlayListOptionsNames)
    PlayingMode playingMode = PlayingMode::Single;
    std::vector<std::string> tracks = {};  // asset names in the sound bundle
};

struct SceneMusicOptionsNames {
    ENGINE_RECORD(SceneMusicOptionsNames)
    MapId sceneId = MapId::LoadingScene;
    PlayListOptionsNames musicPlaylistOptions = {}, ambientPlaylistOptions = {};
};

/// Names its tracks instead of referring to them, so that only the playing ones are in memory.
class GameSoundOptions : public engine::Asset {
    ENGINE_CLASS(GameSoundOptions)
public:
    /// Throws when a scene is listed twice.
    void InitializeAsset(std::vector<SceneMusicOptionsNames> options, std::string assetPath,
                         std::string musicBundlePath);
    /// For `Music` or `Ambience`; null when the scene has no entry.
    const PlayListOptionsNames* FindPlayList(MapId scene, AudioChannel channel) const;

    const std::vector<SceneMusicOptionsNames>& ScenesMusicOptions() const { return scenesMusicOptions; }
    const std::string& SoundBundlePath() const { return soundBundlePath; }

protected:
    void OnLoad() override;

private:
    std::vector<SceneMusicOptionsNames> scenesMusicOptions;
    std::string soundBundlePath, parentAssetPath;
};

// --- The authoring forms, which refer to the clips themselves

struct PlayListOptionsTracks {
    ENGINE_RECORD(PlayListOptionsTracks)
    explicit operator PlayListOptionsNames() const;

    PlayingMode playingMode = PlayingMode::Single;
    std::vector<std::shared_ptr<engine::SoundClip>> tracks;
};

struct SceneMusicOptionsTracks {
    ENGINE_RECORD(SceneMusicOptionsTracks)
    explicit operator SceneMusicOptionsNames() const;
    /// The music, then the ambience.
    std::vector<std::shared_ptr<engine::SoundClip>> GetAllTracks() const;

    MapId sceneId = MapId::LoadingScene;
    PlayListOptionsTracks musicPlaylistOptions, ambientPlaylistOptions;
};

class SoundOptions : public engine::Asset {
    ENGINE_CLASS(SoundOptions)
public:
    std::vector<SceneMusicOptionsTracks> sceneMusicOptions;
};

/// Where a title keeps its sounds. Only FullAssetBundlePath is needed at run time.
namespace AudioOptionsPaths {

inline const std::string ASSET_BUNDLE_SOUND_PATH = "/Sounds", AUDIOSOURCES_BUNDLE_PATH = "Sounds";
inline const std::string SoundOptionsFolderName = "Sounds",
                         AudioSourcePresetsName = "AudioSourcePresetsAsset";

std::string BundleName();           // "Velloa2"
std::string FullAssetBundlePath();  // "Velloa2/Sounds"
std::string BackgroundTracksOptionsAssetName();
std::string GameAssetsFolder();
std::string CurrentGameFolder();
std::string OptionsPath();
/// The template with the channel presets: relative to the assets, below the content folder, and in the project.
std::string OptionsTemplatePath();
std::string FullOptionsTemplatePath();
std::string AssetPath();

}  // namespace AudioOptionsPaths
