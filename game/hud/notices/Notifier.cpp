/*
 * Shows one bonus notice at a time and hides it after a delay. The two short forms of ShowBonus go
 * through ShowEntry, which finds the entry by name and translates its text, to the long form,
 * which plays the sound, fills the widgets and starts Disappear. SetBonusVisible is the common way
 * to show or hide the notice and reports it to the dispatcher. Opening the stat table or the
 * battle settings hides it early.
 */
#include "game/hud/notices/Notifier.h"

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/app/Events.h"
#include "game/audio/AudioDispatcher.h"
#include "game/hud/score/StatTable.h"
#include "game/model/GameData.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/tweens/TweenBase.h"

ENGINE_MEMBERS(Notifier::BonusData) {
    members.Field("name", &BonusData::name);
    members.Field("locKey", &BonusData::locKey);
    members.Field("sprite", &BonusData::sprite);
    members.Field("additionalColor", &BonusData::additionalColor);
}

ENGINE_MEMBERS(Notifier, engine::Component) {
    members.Required("notifyImage", &Notifier::notifyImage);
    members.Required("notifyText", &Notifier::notifyText);
    members.Field("notifyAdditionalImages", &Notifier::notifyAdditionalImages);
    members.Required("notifyOutOfMap", &Notifier::notifyOutOfMap);
    members.Required("dissapearTween", &Notifier::dissapearTween);
    members.Field("hideDelay", &Notifier::hideDelay);
    members.Field("bonusesData", &Notifier::bonusesData);
    members.Service(&Notifier::audioDispatcher);
}

void Notifier::OnCreate() {
    for (const BonusData& entry : bonusesData)
        bonusesDataDic[entry.name] = entry;
    SetBonusVisible(false);
    subscriptions.Add(EventId::OnStatTableChangeVisibility, {this, &Notifier::OnWindowChangeVisibility});
    subscriptions.Add(EventId::OnBattleSettingsChangeVisibility, {this, &Notifier::OnWindowChangeVisibility});
}

void Notifier::ShowBonus(BonusType bonusType, int amount) {
    // The enum's name is the key, so an entry must be named exactly like the enum value to be
    // found.
    ShowEntry(engine::NameOf(bonusType), amount, {}, UIBattleSoundEnum::Bonus);
}

void Notifier::ShowBonus(std::string_view bonusName, int amount,
                         const std::vector<std::string>& locParameters) {
    ShowEntry(bonusName, amount, locParameters, UIBattleSoundEnum::Default);
}

void Notifier::ShowEntry(std::string_view bonusName, int amount,
                         const std::vector<std::string>& locParameters, UIBattleSoundEnum sound) {
    const auto entry = bonusesDataDic.find(bonusName);
    if (entry == bonusesDataDic.end()) {
        engine::LogError("Cant show Notifier for bonus {0}", bonusName);
        return;
    }
    const BonusData& data = entry->second;
    ShowBonus(bonusName, data.sprite,
              Localizer::PassParams(Localizer::GetText(data.locKey.key), locParameters), amount, sound);
}

void Notifier::ShowBonus(std::string_view bonusName, std::shared_ptr<engine::Sprite> sprite, std::string text,
                         int amount, UIBattleSoundEnum sound) {
    const auto entry = bonusesDataDic.find(bonusName);
    // An entry is needed even though sprite and text are passed in, because the colour comes from
    // it. An unknown name returns here without a sound.
    if (entry == bonusesDataDic.end()) return;
    // The sound comes before the check of the stat table, so a bonus is still heard while the
    // table hides the notice.
    audioDispatcher->PlayClip(sound);
    if (StatTable::OnScreen()) return;

    // An amount below 1 adds no second line; with 5 the text is followed by a line break and the
    // formatted number.
    if (amount >= 1) text += "\n" + GameData::GetCultureSpecificFormatOfNumber(amount);
    notifyText->SetText(text);
    notifyImage->SetSprite(std::move(sprite));
    for (const auto& image : notifyAdditionalImages) {
        image->GetObject().SetActive(entry->second.HasAdditionalColor());
        image->SetColor(entry->second.additionalColor);
    }
    // Ends the Disappear of the previous notice, whose remaining delay would otherwise hide this
    // one too soon.
    StopAllRoutines();
    SetBonusVisible(true);
    // The object was just made active, but an inactive parent can still keep it out of the tree.
    if (GetObject().IsActiveInTree()) StartRoutine(Disappear());
}

void Notifier::ShowOutOfMapNotify(bool show) {
    // Independent of the bonus notice: it has no timer and sends no event.
    notifyOutOfMap->SetActive(show);
}

void Notifier::SetBonusVisible(bool visible) {
    GetObject().SetActive(visible);
    // Sent on each call, even if the visibility was the same before.
    Dispatcher::Send(EventId::OnNotifierChangeVisibility, SwitchEvent{visible});
}

engine::Routine Notifier::Disappear() {
    // An earlier run may have been stopped in the middle of the tween, so the notice is first put
    // back to its initial look. It then stands for hideDelay seconds before the tween plays.
    dissapearTween->Stop();
    dissapearTween->SetToInitialState();
    co_await engine::Seconds(hideDelay);
    co_await dissapearTween->PlayRoutine();
    SetBonusVisible(false);
}

void Notifier::OnWindowChangeVisibility(EventId, EventInfo* info) {
    // Closing a window does not bring back a notice that its opening has hidden.
    if (info->As<SwitchEvent>().isOn) SetBonusVisible(false);
}
