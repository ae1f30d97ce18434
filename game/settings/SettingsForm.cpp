/*
 * Holds the edits of a settings window between Load and Save. Load copies the profile's two
 * records and the graphics level into the form, the bound controls change these copies, and Save
 * writes them back. Volumes bypass the copies and go straight to the settings, so Load has to
 * restore the stored ones.
 */
#include "game/settings/SettingsForm.h"

#include "game/model/IProfile.h"
#include "game/settings/Settings.h"
#include "game/ui/binding/components/AbstractMemberBinding.h"

ENGINE_MEMBERS(SettingsForm, engine::Component) {
    using Self = SettingsForm;
    // The member pointer arrives as a type, an integral_constant, from which Expose builds a
    // getter and setter for that one field.
    const auto expose = [&](std::string_view key, auto member) { Expose(members, key, member); };
    PlayerSettings::ForEach(expose);
    DeviceSettings::ForEach(expose);
    members.Property("AutoAiming", &Self::AutoAiming, &Self::SetAutoAiming);
    members.Property("Avatars", &Self::Avatars, &Self::SetAvatars);
    members.Property("GraphicsLevel", &Self::GraphicsLevel, &Self::SetGraphicsLevel);
    members.Property("MusicVolume", &Self::MusicVolume, &Self::SetMusicVolume);
    members.Property("SoundVolume", &Self::SoundVolume, &Self::SetSoundVolume);
    members.Service(&Self::profile);
    members.Service(&Self::settings);
}

void SettingsForm::Load() {
    settings->LoadVolumes();
    graphicsLevel = static_cast<int>(settings->GraphicsLevel());
    edited = {profile->Settings(), profile->SettingsOfDevice()};
    // Last, because the controls below read the form's properties again and must find the new
    // values.
    AbstractMemberBinding::ForEachBelow(GetObject(), &AbstractMemberBinding::Init);
}

void SettingsForm::Save() {
    // Only records the level; the renderer changes when SetQuality is called. It has to precede
    // the settings' Save, which stores it.
    settings->SetGraphicsLevel(static_cast<::GraphicsLevel>(graphicsLevel));
    settings->Save();
    profile->Settings() = std::get<PlayerSettings>(edited);
    profile->SetSettingsOfDevice(std::get<DeviceSettings>(edited));
}

float SettingsForm::MusicVolume() const {
    return settings->MusicVolume();
}
void SettingsForm::SetMusicVolume(float volume) {
    settings->SetMusicVolume(volume);
}
float SettingsForm::SoundVolume() const {
    return settings->SoundVolume();
}
void SettingsForm::SetSoundVolume(float volume) {
    settings->SetSoundVolume(volume);
}
