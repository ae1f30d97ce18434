/*
 * Keeps the play lists of each scene and turns the authoring form, which holds clips, into the
 * form that holds only their names. The conversion operators yield the entries that
 * InitializeAsset takes, and OnLoad checks them. At run time BackgroundTracksPlayer asks
 * FindPlayList for the list of a map and channel. The functions at the end join folder names from
 * GameData with fixed parts into bundle and template paths.
 */
#include "game/audio/GameSoundOptions.h"

#include <set>

#include "engine/base/Format.h"
#include "engine/system/Files.h"
#include "game/model/GameData.h"

ENGINE_MEMBERS(PlayListOptionsNames) {
    members.Field("playingMode", &PlayListOptionsNames::playingMode);
    members.Field("tracks", &PlayListOptionsNames::tracks);
}
ENGINE_MEMBERS(SceneMusicOptionsNames) {
    members.Field("sceneId", &SceneMusicOptionsNames::sceneId);
    members.Field("musicPlaylistOptions", &SceneMusicOptionsNames::musicPlaylistOptions);
    members.Field("ambientPlaylistOptions", &SceneMusicOptionsNames::ambientPlaylistOptions);
}
ENGINE_MEMBERS(GameSoundOptions, engine::Asset) {
    members.Field("scenesMusicOptions", &GameSoundOptions::scenesMusicOptions);
    members.Field("soundBundlePath", &GameSoundOptions::soundBundlePath);
    members.Field("parentAssetPath", &GameSoundOptions::parentAssetPath);
}
ENGINE_MEMBERS(PlayListOptionsTracks) {
    members.Field("playingMode", &PlayListOptionsTracks::playingMode);
    members.Field("tracks", &PlayListOptionsTracks::tracks);
}
ENGINE_MEMBERS(SceneMusicOptionsTracks) {
    members.Field("sceneId", &SceneMusicOptionsTracks::sceneId);
    members.Field("musicPlaylistOptions", &SceneMusicOptionsTracks::musicPlaylistOptions);
    members.Field("ambientPlaylistOptions", &SceneMusicOptionsTracks::ambientPlaylistOptions);
}
ENGINE_MEMBERS(SoundOptions, engine::Asset) {
    members.Field("sceneMusicOptions", &SoundOptions::sceneMusicOptions);
}

void GameSoundOptions::InitializeAsset(std::vector<SceneMusicOptionsNames> options, std::string assetPath,
                                       std::string musicBundlePath) {
    scenesMusicOptions = std::move(options);
    parentAssetPath = std::move(assetPath);
    soundBundlePath = std::move(musicBundlePath);
    // Makes entries set from code pass the same check as loaded ones. The members are already
    // replaced when it throws.
    OnLoad();
}

void GameSoundOptions::OnLoad() {
    std::set<MapId> scenes;
    for (const SceneMusicOptionsNames& options : scenesMusicOptions) {
        // `second` is false when the id was in the set before, so entries for scenes A, B, A throw
        // at the third. FindPlayList stops at the first match and would never reach a second
        // entry.
        if (!scenes.insert(options.sceneId).second)
            throw engine::Error(engine::Format("the scene {0} is listed twice", options.sceneId));
    }
}

// A channel other than `Music` gets the ambience list, so callers must rule out the rest
// themselves. The result points into `scenesMusicOptions` and is valid only until that vector
// changes.
const PlayListOptionsNames* GameSoundOptions::FindPlayList(MapId scene, AudioChannel channel) const {
    for (const SceneMusicOptionsNames& options : scenesMusicOptions) {
        if (options.sceneId == scene)
            return channel == AudioChannel::Music ? &options.musicPlaylistOptions
                                                  : &options.ambientPlaylistOptions;
    }
    return nullptr;
}

PlayListOptionsTracks::operator PlayListOptionsNames() const {
    PlayListOptionsNames names{playingMode};
    // An unset clip becomes an empty name instead of being left out, so positions stay those of
    // the authored list. PlayTracks logs an error and ends when it comes to one.
    for (const auto& track : tracks)
        names.tracks.emplace_back(track ? track->Name() : "");
    return names;
}

SceneMusicOptionsTracks::operator SceneMusicOptionsNames() const {
    return {sceneId, static_cast<PlayListOptionsNames>(musicPlaylistOptions),
            static_cast<PlayListOptionsNames>(ambientPlaylistOptions)};
}

std::vector<std::shared_ptr<engine::SoundClip>> SceneMusicOptionsTracks::GetAllTracks() const {
    // Copies the pointers, not the clips. Unset entries and clips used in both lists are kept, so
    // the result can hold nulls and duplicates.
    auto all = musicPlaylistOptions.tracks;
    all.insert(all.end(), ambientPlaylistOptions.tracks.begin(), ambientPlaylistOptions.tracks.end());
    return all;
}

namespace AudioOptionsPaths {

std::string BundleName() {
    return GameData::CurrentResourcesFolder();
}
std::string FullAssetBundlePath() {
    // The constant brings its own slash. BackgroundTracksPlayer lowercases the result before it
    // loads from the bundle.
    return BundleName() + ASSET_BUNDLE_SOUND_PATH;
}
std::string BackgroundTracksOptionsAssetName() {
    // No slash goes in between: a folder "X" gives "XSoundOptions.asset".
    return BundleName() + "SoundOptions.asset";
}
std::string GameAssetsFolder() {
    return GameData::AssetsProjectFolder();
}
std::string CurrentGameFolder() {
    return "Assets/" + GameAssetsFolder();
}
std::string OptionsPath() {
    return GameAssetsFolder() + "/" + SoundOptionsFolderName;
}
std::string OptionsTemplatePath() {
    return OptionsPath() + "/AudioSourceOptions.template.json";
}
std::string FullOptionsTemplatePath() {
    return engine::ContentFolder() + "/" + OptionsTemplatePath();
}
// With a project folder "X" this gives "Assets/X/Sounds/AudioSourceOptions.template.json".
std::string AssetPath() {
    return "Assets/" + OptionsTemplatePath();
}

}  // namespace AudioOptionsPaths
