#include "game/settings/Settings.h"

#include <algorithm>
#include <array>

#include "engine/base/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/system/Device.h"
#include "engine/system/Preferences.h"
#include "game/model/GameData.h"
#include "game/settings/QualityManager.h"

using engine::Preferences;

ENGINE_MEMBERS(VQ::Settings, engine::Component) {}

namespace VQ {
namespace {

constexpr std::string_view kGraphicsLevelKey = "GraphicsLevel", kMusicVolumeKey = "MusicVolume",
                           kSoundVolumeKey = "SoundVolume";
constexpr int kLevelCount = static_cast<int>(::GraphicsLevel::Length);

/// Deletes the stored values that have the wrong type or are out of range.
void DropDamagedValues(Preferences& stored) {
    std::string damaged;
    const auto check = [&](std::string_view key, bool isValid) {
        if (isValid || !stored.Has(key)) return;
        stored.Delete(key);
        damaged.append(damaged.empty() ? "" : ", ").append(key);
    };
    const int level = stored.GetInt(kGraphicsLevelKey, -1);
    check(kGraphicsLevelKey, level >= 0 && level < kLevelCount);
    for (const std::string_view key : {kMusicVolumeKey, kSoundVolumeKey}) {
        const float volume = stored.GetFloat(key, -1);
        check(key, volume >= 0 && volume <= 1);
    }
    if (!damaged.empty())
        engine::LogWarning("Damaged stored settings fall back to their defaults: {0}", damaged);
}

/// What a GPU and a desktop's screen allow. An integrated GPU shares the processor's slow memory, which large pictures with
/// multisampling keep busiest. OpenGL ES doesn't tell an integrated GPU from a discrete one, but their names do.
::GraphicsLevel DesktopLevel(const engine::DeviceSpecs& device) {
    constexpr int kFullHd = 1920 * 1200, kQuadHd = 2560 * 1600;  // pixels
    int level = static_cast<int>(::GraphicsLevel::HighQuality);
    const auto isCalled = [&](std::string_view name) { return device.graphicsName.find(name) != name.npos; };
    // The graphics of some processors are called "Arc(tm) Graphics".
    if (std::ranges::none_of(std::array{"NVIDIA", "GeForce", "Radeon RX", "Radeon Pro", "Arc(tm) A",
                                        "Arc(tm) B", "Arc(tm) Pro"},
                             isCalled))
        level -= 1 + (device.screenPixels > kFullHd) + (device.screenPixels > kQuadHd);
    if (device.shaderLevel < 32) --level;  // a GPU from before 2015
    return static_cast<::GraphicsLevel>(std::max(level, 0));
}

}  // namespace

void Settings::SetShaderKeywords() {
    if (!engine::Graphics::Exists()) return;
    engine::Graphics& graphics = engine::Graphics::Current();
    for (int i = 0; i < kLevelCount; ++i)
        graphics.SetKeyword(engine::Keyword(engine::Format("{0}{1}", SHADER_QUALITY_PREFIX, i)),
                            i <= graphics.QualityLevel());
}

void Settings::OnCreate() {
    Load();
    SetShaderKeywords();  // the tutorial battle comes before the first SetQuality
    subscriptions.Add(EventId::AfterHangarInit, {this, &Settings::OnAfterHangarInit});
}

void Settings::Load() {
    Preferences& stored = Preferences::OfDevice();
    DropDamagedValues(stored);
    if (stored.Has(kGraphicsLevelKey))
        graphicsLevel = static_cast<::GraphicsLevel>(stored.GetInt(kGraphicsLevelKey));
    else
        SetDefaultGraphicsLevel();
    LoadVolumes();
}

void Settings::LoadVolumes() {
    SetMusicVolume(Preferences::OfDevice().GetFloat(kMusicVolumeKey, DEFAULT_MUSIC_VOLUME));
    SetSoundVolume(Preferences::OfDevice().GetFloat(kSoundVolumeKey, DEFAULT_SOUND_VOLUME));
}

void Settings::Save() {
    Preferences& stored = Preferences::OfDevice();
    stored.SetInt(kGraphicsLevelKey, static_cast<int>(graphicsLevel));
    stored.SetFloat(kMusicVolumeKey, musicVolume);
    stored.SetFloat(kSoundVolumeKey, soundVolume);
    stored.TryFlush();
}

void Settings::SetDefaultGraphicsLevel() {
    using enum ::GraphicsLevel;
    const engine::DeviceSpecs& device = engine::Device();
    if (!device.hasGpu)  // the tutorial comes before the settings, and must be playable
        graphicsLevel = LowQuality;
    else if (device.kind != engine::DeviceKind::Handheld || !GameData::IsMobilePlatform())
        graphicsLevel = DesktopLevel(device);
    else if (device.memoryMegabytes > 2000)
        graphicsLevel = NormalQuality;
    else
        graphicsLevel = device.memoryMegabytes > 700 ? MediumQuality : LowQuality;
}

void Settings::SetQuality() {
    const int level = static_cast<int>(graphicsLevel);
    QualityManager::SetQualityLevel(level);
    SetShaderKeywords();
}

void Settings::SetMusicVolume(float volume) {
    musicVolume = volume;
    MusicVolumeSet(volume);
}

void Settings::SetSoundVolume(float volume) {
    // Stored first: the listeners read it.
    if (std::abs(std::exchange(soundVolume, volume) - volume) > 1e-6f)
        Dispatcher::Send(EventId::SoundVolumeChanged, EventInfo_SimpleEvent());
    SoundVolumeSet(volume);
}

void Settings::UpdateVolume() {
    SetMusicVolume(musicVolume);
    SetSoundVolume(soundVolume);
}

}  // namespace VQ
