// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "game/settings/GraphicsLevel.h"

namespace VQ {

/// The settings that the player chose.
class Settings : public engine::Component {
    ENGINE_CLASS(Settings)
public:
    ::GraphicsLevel GraphicsLevel() const { return ::GraphicsLevel::HighQuality; }
    float MusicVolume() const { return musicVolume; }
    float SoundVolume() const { return soundVolume; }

private:
    float musicVolume = 0.5f, soundVolume = 0.8f;
};

}  // namespace VQ
