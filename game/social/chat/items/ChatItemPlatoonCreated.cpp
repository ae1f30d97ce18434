/*
 * Names the map of a new platoon in a row and looks the name up again on a language change. Init
 * stores the platoon first, because the author's data and the label are both read from it.
 */
#include "game/social/chat/items/ChatItemPlatoonCreated.h"

#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/localization/Localizer.h"

ENGINE_MEMBERS(ChatItemPlatoonCreated, ChatItem) {
    members.Required("platoonCreatedLabel", &ChatItemPlatoonCreated::platoonCreatedLabel);
}

void ChatItemPlatoonCreated::Init(PlatoonPtr platoon) {
    createdPlatoon = std::move(platoon);
    Init(createdPlatoon->Player, nullptr);
    UpdateLabel();
    subscriptions.Add(EventId::OnLanguageChange, {this, &ChatItemPlatoonCreated::UpdateLabel});
}

void ChatItemPlatoonCreated::UpdateLabel(EventId, EventInfo*) {
    // A map without a text leaves the label's parameter as it was.
    if (std::string map = Localizer::GetText(createdPlatoon->MapName); !map.empty())
        platoonCreatedLabel->SetParameter(std::move(map));
}

ENGINE_MEMBERS(ChatItemPlatoonCreatedFriendsPage, ChatItemPlatoonCreated) {}
