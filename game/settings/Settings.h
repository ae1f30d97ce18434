#pragma once

#include "game/app/Dispatcher.h"
#include "game/settings/GraphicsLevel.h"

namespace VQ {

/// The settings that belong to the device rather than to the profile: graphics level and volumes. One for the whole
/// application.
class Settings : public engine::Component {
    ENGINE_CLASS(Settings)
public:
    /// The turret control of the touch HUD.
    ENGINE_NESTED_ENUM(TypeJoystick, FloatingX = 0, Speed = 1)
    static constexpr TypeJoystick DEFAULT_TURRET_CONTROL_TYPE = TypeJoystick::FloatingX;
    static constexpr float DEFAULT_MUSIC_VOLUME = 0.5f, DEFAULT_SOUND_VOLUME = 0.8f;
    static constexpr std::string_view SHADER_QUALITY_PREFIX = "_QUALITY_LEVEL_";

    ::GraphicsLevel GraphicsLevel() const { return graphicsLevel; }
    /// Takes effect with SetQuality.
    void SetGraphicsLevel(::GraphicsLevel level) { graphicsLevel = level; }
    /// By the kind of device, its memory, GPU and screen.
    void SetDefaultGraphicsLevel();
    /// Applies the level to the renderer, and enables the shader keywords of all levels up to it.
    void SetQuality();
    /// Enables the keywords of all levels up to the one that the renderer draws at.
    static void SetShaderKeywords();

    // --- Volumes, 0..1. A change is heard at once, and stored by Save.
    float MusicVolume() const { return musicVolume; }
    void SetMusicVolume(float volume);
    float SoundVolume() const { return soundVolume; }
    void SetSoundVolume(float volume);
    /// Also when it stays the same.
    engine::Event<float> MusicVolumeSet, SoundVolumeSet;
    /// Applies both again, which starts or stops the background players to match.
    void UpdateVolume();

    /// Values that are missing or out of range become the defaults.
    void Load();
    /// The same for the volumes alone: drops what was not saved.
    void LoadVolumes();
    void Save();

protected:
    void OnCreate() override;
    /// The tutorial battle comes before any settings window has applied the level.
    void OnStart() override { SetQuality(); }

private:
    void OnAfterHangarInit(EventId, EventInfo*) { UpdateVolume(); }

    ::GraphicsLevel graphicsLevel = ::GraphicsLevel::HighQuality;
    float musicVolume = 0, soundVolume = 0;
    Dispatcher::Subscriptions subscriptions;
};

}  // namespace VQ
