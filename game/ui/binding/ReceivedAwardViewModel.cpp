/*
 * Registers the popup's bindable properties and fills them through the notifying setters, so a
 * value equal to the field's initial one raises nothing.
 */
#include "game/ui/binding/ReceivedAwardViewModel.h"

#include "game/ui/localization/Localizer.h"

ENGINE_MEMBERS(ReceivedAwardViewModel, ViewModelBase) {
    members.Property("AwardSprite", &ReceivedAwardViewModel::AwardSprite);
    members.Property("AwardText", &ReceivedAwardViewModel::AwardText);
    members.Property("Header", &ReceivedAwardViewModel::Header);
}

ReceivedAwardViewModel::ReceivedAwardViewModel(SpriteEntity awardSprite, std::string awardText,
                                               std::string header) {
    SetAwardSprite(std::move(awardSprite));
    SetAwardText(std::move(awardText));
    // An explicitly empty header counts as missing and gets the localized default.
    SetHeader(header.empty() ? Localizer::GetText(RECEIVED_LOC_KEY) : std::move(header));
}
