/*
 * Fills the settings controls from the profile and the services, and carries the player's edits
 * back. ProfileChanged reloads what is shown, both at creation and on Reset. Submit saves the form
 * and the language, then applies them at once or, for a new nickname, after the bank check and the
 * server's consent. ApplySettings and ApplyOptions end a successful submit: they save to the
 * server and notify the rest of the game. The nickname request and the voice check can outlast the
 * window, so they hold a handle to it and test it before use.
 */
#include "game/hangar/settings/SettingsWindow.h"

#include "engine/base/Log.h"
#include "game/audio/voice/VoiceSwitcher.h"
#include "game/hangar/HangarController.h"
#include "game/loading/ServerChooser.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/ports/ISocialSettings.h"
#include "game/server/Manager.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/services/push/PushClient.h"
#include "game/settings/Settings.h"
#include "game/ui/input/KeyNames.h"
#include "game/ui/input/KeymapActions.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/util/MiscTools.h"

using engine::Handle;
using engine::LogError;

ENGINE_MEMBERS(SettingsWindow, engine::Component) {
    using Self = SettingsWindow;
    members.Required("lblLanguage", &Self::lblLanguage);
    members.Required("lblPlayerId", &Self::lblPlayerId);
    members.Required("nickInputField", &Self::nickInputField);
    members.Required("nickChangePrice", &Self::nickChangePrice);
    members.Required("btnAccountManagement", &Self::btnAccountManagement);
    members.Required("form", &Self::form);
    members.Required("voiceDisabled", &Self::voiceDisabled);
    members.Field("flagOptions", &Self::flagOptions);
    members.Field("avatarOptions", &Self::avatarOptions);
    members.Field("pushOptions", &Self::pushOptions);
    members.Required("turretButton", &Self::turretButton);
    members.Field("mobileOnly", &Self::mobileOnly);
    members.Field("standaloneOnly", &Self::standaloneOnly);
    members.Required("mouseHelp", &Self::mouseHelp);
    members.Event("onSettingsSubmit", &Self::onSettingsSubmit);

    members.Service(&Self::profile);
    members.Service(&Self::gameData);
    members.Service(&Self::settings);
    members.Service(&Self::bankServiceCoordinator);
    members.Service(&Self::localizer);
    // The one service that may be absent; Init tests the pointer before it shows pushOptions.
    members.OptionalService(&Self::pushClient);
    members.Service(&Self::socialSettings);
    members.Service(&Self::messageBox);
    members.Service(&Self::http);

    members.Operation("Reset", &Self::Reset);
    members.Operation("Submit", &Self::Submit);
    members.Operation("SubmitOptions", &Self::SubmitOptions);
    members.Operation("ChangeLanguage", &Self::ChangeLanguage);
    members.Operation("ShowMouseHelp", &Self::ShowMouseHelp);
    members.Operation("UpdateMouseHelp", &Self::UpdateMouseHelp);
    members.Operation("OnChooseServerClicked", &Self::OnChooseServerClicked);
    members.Operation("OnMyAccountClicked", &Self::OnMyAccountClicked);
}

namespace {

/// They are numbered from 1; 0 is Undefined.
int LanguageCount() {
    // Leaves out the entry for Undefined: 11 entries, as in the table of NativeName, give 10,
    // which is also the highest valid index.
    return static_cast<int>(NamesOf(LocalizationLanguage()).Entries().size()) - 1;
}

void ReportNicknameChanging(const IProfile& profile, AnalyticsEnums::Action action) {
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(AnalyticsEnums::Category::NicknameChanging)
                                   .SetAction(action)
                                   .SetLabel(AnalyticsEnums::Subject::PlayerLevel, profile.Level())
                                   .SetValue(profile.Gold()));
}

}  // namespace

// --- Filling the controls

void SettingsWindow::OnCreate() {
    // Without the server's data there is nothing to show, so the window neither subscribes to text
    // changes nor runs Init.
    if (!GameData::ServerDataReceived()) return;
    // The button is found by name and may be absent. With a single server there is nothing to
    // choose, so it is hidden.
    if (engine::SceneObject* button = GetObject().FindDeep("btnChooseServer"))
        button->SetActive(Http::Manager::GetAvailableServers().size() > 1);
    Localizer::TextsChanged.Add(this, &SettingsWindow::OnTextsChanged);
    Init();
}

// Hides the rows that cannot apply on this platform or server. The avatar option is corrected
// before ProfileChanged loads the form, so that the controls are not filled from a choice whose
// row is hidden.
void SettingsWindow::Init() {
    MiscTools::SetObjectsActivity(mobileOnly, GameData::IsMobilePlatform());
    MiscTools::SetObjectsActivity(standaloneOnly, !GameData::IsMobilePlatform());
    MiscTools::SetObjectsActivity(pushOptions, GameData::IsMobilePlatform() && pushClient);
    settings->SetQuality();
    // A reference, so the corrections below go straight into the profile's settings.
    AvatarOption& shown = profile->Settings().avatarOption;
    // Tested before the social networks: without flags the option becomes ShowOnlyAvatars whatever
    // it was, and the networks are not looked at.
    if (!GameData::countryFlagsIsOn) {
        MiscTools::SetObjectsActivity(flagOptions, false);
        shown = AvatarOption::ShowOnlyAvatars;
    } else if (socialSettings->AvailableSocialServices().empty()) {
        MiscTools::SetObjectsActivity(avatarOptions, false);
        // Takes the avatar out of the choice and keeps the rest: ShowEverything turns into
        // ShowOnlyFlags, ShowOnlyAvatars into ShowNothing. Other values stay as they are.
        if (shown == AvatarOption::ShowEverything) shown = AvatarOption::ShowOnlyFlags;
        if (shown == AvatarOption::ShowOnlyAvatars) shown = AvatarOption::ShowNothing;
    }
    ProfileChanged();
}

// Overwrites edits that were not submitted. SetLanguage also switches the localizer back, which
// undoes a language tried out with ChangeLanguage.
void SettingsWindow::ProfileChanged() {
    SetLanguage();
    form->Load();

    // The first nickname is free, so a price shows only after a name was entered. The test for a
    // value also guards the dereference of ChangeNickPrice below.
    const bool costsMoney = profile->NickEntered() && GameData::ChangeNickPrice;
    nickChangePrice->GetObject().SetActive(costsMoney);
    if (costsMoney) nickChangePrice->SetPrice(*GameData::ChangeNickPrice);
    nickInputField->SetText(profile->PlayerName());
    btnAccountManagement->SetActive(profile->CanManageAccount());
    OnTextsChanged();
}

// These texts are put together in code, so they have to be built again whenever the localizer
// reports new ones.
void SettingsWindow::OnTextsChanged() {
    SetPlayerIdLbl();
    UpdateMouseHelp();
    UpdateVoiceToggle(this);
}

void SettingsWindow::UpdateMouseHelp() {
    // Takes the option from the form and not from the profile.
    ShowMouseHelp(form->OfDevice().mouseControlledCamera);
}

void SettingsWindow::ShowMouseHelp(bool aimsWithMouse) {
    using namespace KeymapActions;
    // The button goes only when the mouse aims and the platform is not mobile.
    turretButton->SetActive(GameData::IsMobilePlatform() || !aimsWithMouse);
    const auto& input = engine::InputPlayer::Get();
    // The free variant names the keys bound at this moment: fire, the turret axis in its negative
    // and then its default direction, and zoom. Their order must match the placeholders of the
    // text.
    mouseHelp->SetText(
        aimsWithMouse
            ? Localizer::GetText("lblMouseHelp")
            : Localizer::GetText("lblMouseHelpFree", KeyName(input.KeyFor(FIRE_PRIMARY)),
                                 KeyName(input.KeyFor(TURRET_ROTATION, engine::AxisDirection::Negative)),
                                 KeyName(input.KeyFor(TURRET_ROTATION)), KeyName(input.KeyFor(ZOOM))));
}

void SettingsWindow::SetPlayerIdLbl() {
    const std::string region(engine::NameOf(http->Region()));
    const std::string key = "lblServerName_" + region;
    // Player 42 in a region R that has no text of its own, with bundle version 1.0, reads "#42 R
    // v1.0". An ID below 1 drops the number and its space.
    lblPlayerId->SetText((profile->ID() >= 1 ? engine::Format("#{0} ", profile->ID()) : "") +
                         (Localizer::HasText(key) ? Localizer::GetText(key) : region) + " v" +
                         gameData->GetBundleVersion());
}

// Static and given a handle, because the window can be destroyed while the check is awaited;
// nothing of it is touched until the handle is tested. The row shows when voice is available,
// whatever the name of its field suggests.
engine::Task<> SettingsWindow::UpdateVoiceToggle(Handle<SettingsWindow> self) {
    const bool isAvailable = co_await VoiceSwitcher::AvailabilityChecking();
    if (self) self->voiceDisabled->SetActive(isAvailable);
}

// --- What acts at once

void SettingsWindow::SetLanguage() {
    languageIndex = profile->LanguageIndex();
    // Brings the profile's index into the range from 1 to LanguageCount. With 10 languages, 11 is
    // logged and becomes English, while 0 or less takes the localizer's default without a log
    // entry.
    if (languageIndex > LanguageCount()) {
        LogError("Wrong languageIndex <{0}> was received from server! Set Language To English!",
                 languageIndex);
        languageIndex = static_cast<int>(LocalizationLanguage::English);
    } else if (languageIndex < 1) {
        languageIndex = static_cast<int>(localizer->GetDefaultLanguage());
    }
    ShowLanguage();
}

void SettingsWindow::ChangeLanguage(int step) {
    const int count = LanguageCount();
    // Shifts to a base of 0, wraps and shifts back. The second remainder is needed because % keeps
    // the sign in C++: with 10 languages, one step back from 1 gives -1, then 9, then index 10.
    // One step on from 10 gives 0 and so index 1.
    languageIndex = ((languageIndex - 1 + step) % count + count) % count + 1;
    ShowLanguage();
}

/// Language names are not translated, so that players can find their own.
static std::string_view NativeName(LocalizationLanguage language) {
    // Indexed by the number of the language, so the order must follow LocalizationLanguage, with
    // the empty entry for Undefined. A language added to the enum needs its name here too, or the
    // index runs past the end.
    constexpr std::string_view kNames[] = {"",         "Русский", "English", "Deutsch",    "Français", "中文",
                                           "Italiano", "Español", "한국어",  "Tiếng Việt", "日本語"};
    return kNames[static_cast<std::size_t>(language)];
}

// The localizer switches right away, but the profile gets the index only in Save. That is why
// Reset can return to the stored language.
void SettingsWindow::ShowLanguage() {
    const auto language = static_cast<LocalizationLanguage>(languageIndex);
    lblLanguage->SetText(NativeName(language));
    localizer->SetLanguage(language);
}

void SettingsWindow::OnChooseServerClicked() {
    Vequor::Loading::ServerChooser::ClearChoose();
    messageBox->Show(IMessageBox::Type::Info, Localizer::GetText("msgServerChooseReseted"));
}

void SettingsWindow::OnMyAccountClicked() {
    http->OpenURL(Http::Manager::ROUTE_PROFILE);
}

// --- Submitting

void SettingsWindow::Submit() {
    const std::string playerName = nickInputField->GetText();
    // From here on the edits are saved locally, even if the nickname is refused later; they go to
    // the server only in ApplyOptions.
    Save();
    // An unchanged name needs neither the bank nor a request.
    if (playerName == profile->PlayerName()) return ApplySettings(false);

    VQ::Price price = GameData::ChangeNickPrice.value_or(VQ::Price());
    // Only the amount is cleared for a first nickname; it still takes the same way through the
    // bank coordinator as a paid one.
    if (!profile->NickEntered()) price.Value = 0;
    bankServiceCoordinator->TriggerMoneyAvailabilityActions(
        price, [&] { SetNickName(playerName); }, NotEnoughMoneyReport());
}

void SettingsWindow::SubmitOptions() {
    Save();
    ApplyOptions();
}

void SettingsWindow::Save() {
    form->Save();
    profile->SetLanguageIndex(languageIndex);
}

void SettingsWindow::SetNickName(const std::string& newNickname) {
    const auto hangar = HangarController::Instance;
    // Raised for as long as the request runs. Both callbacks lower it, even when the window is
    // gone by then, and a new way out would have to do the same.
    if (hangar) hangar->isWaitingForSaving = true;
    // The answer can arrive after the window was destroyed, so the callbacks test this handle
    // instead of using the bare pointer.
    const Handle<SettingsWindow> self = this;
    http->ChangeNickName(
        newNickname,
        [self, hangar](Http::IResponse&) {
            if (hangar) hangar->isWaitingForSaving = false;
            if (self) self->ApplySettings(true);
        },
        [self, hangar](Http::IResponse& response) {
            if (hangar) hangar->isWaitingForSaving = false;
            LogError("Change nick error: {0}", response.ServerError());
            if (self) self->OnNickNameRefused(response);
        });
}

/// The field keeps the name, for the player to correct.
void SettingsWindow::OnNickNameRefused(const Http::IResponse& response) {
    // The server may still refuse for lack of money after the earlier check let the request
    // through. The bank coordinator then takes over in place of a message box.
    if (response.ServerError() == Http::Error::ShopNotEnoughMoney)
        bankServiceCoordinator->TriggerNotEnoughMoney(GameData::ChangeNickPrice.value_or(VQ::Price()),
                                                      NotEnoughMoneyReport());
    else
        messageBox->Show(IMessageBox::Type::Info,
                         response.ServerError() == Http::Error::InternalInvalidNickname
                             ? Localizer::GetText("lblBadNickName")
                             : http->LocalizeServerErrCode(response.ServerError()));
}

std::function<void()> SettingsWindow::NotEnoughMoneyReport() const {
    // Copies the profile pointer rather than capturing this, which would dangle once the window is
    // destroyed. The profile itself must outlive the callback.
    return [profile = profile] {
        ReportNicknameChanging(*profile, AnalyticsEnums::Action::NotEnoughMoney);
        AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::OtherEvent)
            .Next(AppMetricaWrapper::ParameterLevel1::NicknameChanging)
            .Send();
    };
}

void SettingsWindow::ApplySettings(bool isNicknameChanged) {
    using AnalyticsEnums::Action;
    // ClosedWindow stands for a submit that left the nickname as it was.
    ReportNicknameChanging(*profile, isNicknameChanged ? Action::Succeed : Action::ClosedWindow);
    ApplyOptions();
    // Runs after the options are applied. SubmitOptions calls ApplyOptions directly and so does
    // not raise it.
    onSettingsSubmit();
}

// Expects the controls to be saved already: both Submit and SubmitOptions call Save before they
// get here.
void SettingsWindow::ApplyOptions() {
    settings->SetQuality();
    profile->SaveToServer();
    // Sent on each submit, even if the language is the same, so listeners must cope with repeats.
    Dispatcher::Send(EventId::OnLanguageChange, EventInfo_SimpleEvent());
    Dispatcher::Send(EventId::SettingsSubmited, EventInfo_SimpleEvent());
}
