#pragma once

#include <tuple>

#include "engine/scene/Component.h"
#include "game/model/profile/PlayerSettings.h"

class IProfile;
namespace VQ {
class Settings;
}

/// The edits of a settings window. The controls below it bind to its properties: one for each setting in PlayerSettings.h, and
/// those whose control has another type. Volumes act at once; all else counts when it is saved.
class SettingsForm : public engine::Component {
    ENGINE_CLASS(SettingsForm)
public:
    /// Shows what is stored, and drops all edits.
    void Load();
    /// Into the profile, which the caller sends to the server, and the preferences.
    void Save();
    const DeviceSettings& OfDevice() const { return std::get<DeviceSettings>(edited); }

private:
    template <auto member, class T, class Record>
    T Get() const {
        return std::get<Record>(edited).*member;
    }
    template <auto member, class T, class Record>
    void Set(T value) {
        std::get<Record>(edited).*member = value;
    }
    template <class T, class Record, T Record::*member>
    static void Expose(engine::Members<SettingsForm>& members, std::string_view key,
                       std::integral_constant<T Record::*, member>) {
        members.Property(key, &SettingsForm::Get<member, T, Record>, &SettingsForm::Set<member, T, Record>);
    }

    bool AutoAiming() const { return std::get<PlayerSettings>(edited).autoAimingType != 0; }
    void SetAutoAiming(bool on) { std::get<PlayerSettings>(edited).autoAimingType = on; }
    int Avatars() const { return static_cast<int>(std::get<PlayerSettings>(edited).avatarOption); }
    void SetAvatars(int option) {
        std::get<PlayerSettings>(edited).avatarOption = static_cast<AvatarOption>(option);
    }
    int GraphicsLevel() const { return graphicsLevel; }
    void SetGraphicsLevel(int level) { graphicsLevel = level; }
    float MusicVolume() const;
    void SetMusicVolume(float volume);
    float SoundVolume() const;
    void SetSoundVolume(float volume);

    IProfile* profile = nullptr;
    VQ::Settings* settings = nullptr;
    std::tuple<PlayerSettings, DeviceSettings> edited;
    int graphicsLevel = 0;
};
