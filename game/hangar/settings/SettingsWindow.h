#pragma once

#include <functional>

#include "engine/interface/InputField.h"
#include "engine/scene/Task.h"
#include "game/settings/SettingsForm.h"
#include "game/ui/widgets/ObjectList.h"

class GameData;
class IBankServiceCoordinator;
class ILocalizer;
class IMessageBox;
class IProfile;
class IPushClient;
class ISocialSettings;
class PriceRenderer;
namespace Http {
class IResponse;
class Manager;
}  // namespace Http
namespace VQ {
class Settings;
}

/// The hangar's settings. Volumes and language act at once; all other edits stay in the controls until Submit, and
/// Reset drops them all. Most values live in the profile and go to the game server with it.
class SettingsWindow : public engine::Component {
    ENGINE_CLASS(SettingsWindow)
public:
    /// Fills the controls from the profile and the stored values.
    void Reset() { ProfileChanged(); }
    /// Saves the controls. A changed nickname is bought first; when that fails, nothing is applied or sent.
    void Submit();
    /// The same without the nickname and without closing: for a button that leads to another window.
    void SubmitOptions();

    /// Moves through the languages by that many steps, wrapping around.
    void ChangeLanguage(int step);
    /// What the mouse does in a battle, by the option to aim with it; that needs no button for the turret.
    void ShowMouseHelp(bool aimsWithMouse);
    /// After the player may have changed the keys that it names.
    void UpdateMouseHelp();
    /// Resets the server choice for the next start.
    void OnChooseServerClicked();
    void OnMyAccountClicked();

protected:
    void OnCreate() override;

private:
    void Init();
    void ProfileChanged();
    void SetLanguage();
    void ShowLanguage();
    void OnTextsChanged();
    void SetPlayerIdLbl();
    static engine::Task<> UpdateVoiceToggle(engine::Handle<SettingsWindow> self);

    void Save();
    void SetNickName(const std::string& newNickname);
    void OnNickNameRefused(const Http::IResponse& response);
    void ApplySettings(bool isNicknameChanged);
    void ApplyOptions();
    /// For the bank, which may call back after this window is destroyed.
    std::function<void()> NotEnoughMoneyReport() const;

    engine::Handle<engine::TextGraphic> lblLanguage, lblPlayerId, mouseHelp;
    engine::Handle<engine::InputField> nickInputField;
    engine::Handle<PriceRenderer> nickChangePrice;
    engine::Handle<engine::SceneObject> btnAccountManagement;
    engine::Handle<SettingsForm> form;
    engine::Handle<engine::SceneObject> voiceDisabled;  // its row
    ObjectList flagOptions;                             // pointless when the server shows no country flags
    ObjectList avatarOptions;  // ... without social networks, which players have them from
    ObjectList pushOptions;    // ... without reminders
    engine::Handle<engine::SceneObject> turretButton;
    /// Parts of the window for one kind of device, such as the tabs for keys and for touch.
    ObjectList mobileOnly, standaloneOnly;
    engine::ActionList<> onSettingsSubmit;

    IProfile* profile = nullptr;
    GameData* gameData = nullptr;
    VQ::Settings* settings = nullptr;
    IBankServiceCoordinator* bankServiceCoordinator = nullptr;
    ILocalizer* localizer = nullptr;
    IPushClient* pushClient = nullptr;
    ISocialSettings* socialSettings = nullptr;
    IMessageBox* messageBox = nullptr;
    Http::Manager* http = nullptr;

    int languageIndex = 0;  // a LocalizationLanguage
};
