/*
 * Fills a list entry with a map's name, picture, fuel cost and lock state, and turns a click into
 * the start of a battle. Initialize supplies the map and ScrollInit the toggle group and the
 * scroll view. Switching the toggle on scrolls to the entry and calls OnClick. The button's
 * OnMapSelectorItemClick stores the map in the profile, passes it with this entry's matchmaker to
 * the consumables controller, and then raises the window's click events.
 */
#include "game/hangar/mapselection/MapSelectorBase.h"

#include "engine/base/Log.h"
#include "engine/graphics/Sprite.h"
#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/interface/UIImage.h"
#include "engine/services/Container.h"
#include "game/hangar/consumables/IConsumablesController.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/controls/AdvancedScrollRect.h"

using namespace engine;

ENGINE_MEMBERS(MapSelectorBase, MapSelectorItem) {
    members.Field("mapNameLabels", &MapSelectorBase::mapNameLabels);
    members.Required("preview", &MapSelectorBase::preview);
    members.Required("locker", &MapSelectorBase::locker);
    members.Required("playControls", &MapSelectorBase::playControls);
    members.Required("lblFuelRequired", &MapSelectorBase::lblFuelRequired);
    members.Required("lblMapAvailabilityLevel", &MapSelectorBase::lblMapAvailabilityLevel);
    members.Operation("OnMapSelectorItemClick", &MapSelectorBase::OnMapSelectorItemClick);
    members.Service(&MapSelectorBase::profile);
    members.Service(&MapSelectorBase::matchMaker);
    members.Service(&MapSelectorBase::consumablesController);
}

ENGINE_MEMBERS(RandomMapSelectorItem, MapSelectorBase) {}

void MapSelectorBase::OnCreate() {
    toggle = GetObject().Get<Toggle>();
    toggle->onValueChanged.Add({this, &MapSelectorBase::OnToggled});
    // The lock text is fetched already translated, so a change of language has to set it again.
    subscriptions.Add(EventId::OnLanguageChange, {this, &MapSelectorBase::SetLocker});
}

void MapSelectorBase::Initialize(const Parameters& parameters) {
    mapInfo = parameters.map;
    if (!mapInfo) return LogError("MapInfois null!");
    const std::string name(NameOf(mapInfo->id));
    GetObject().SetName(name);
    for (const auto& label : mapNameLabels) {
        label->SetKey(name);
        label->LocalizeLabel();
    }
    lblFuelRequired->SetText(std::to_string(mapInfo->fuelRequired));
    SetLocker();

    if (!parameters.mapsPreviewAtlas) return LogError("mapsPreviewAtlasis null!");
    // The server may list a map of which this client has no picture yet.
    const std::shared_ptr<Sprite> picture = parameters.mapsPreviewAtlas->Find("Map_Selection_" + name);
    preview->SetSprite(picture ? picture : parameters.mapsPreviewAtlas->Find("Map_Selection_random_map"));
}

bool MapSelectorBase::IsMapAvailableForPlay() const {
    // An entry without a map counts as unavailable, so the button's handler can rely on mapInfo
    // once this has passed.
    return mapInfo && mapInfo->isEnabled && mapInfo->IsAvailableByLevel();
}

void MapSelectorBase::SetLocker(EventId, EventInfo*) {
    if (!mapInfo) return;
    const bool isAvailable = IsMapAvailableForPlay();
    locker->SetActive(!isAvailable);
    playControls->SetActive(isAvailable);
    toggle->SetInteractable(isAvailable);
    // A disabled map shows the "soon" text whatever its level; an enabled one names its level.
    lblMapAvailabilityLevel->SetText(mapInfo->isEnabled
                                         ? Localizer::GetText("lblMapAvailabilityLevel", mapInfo->mapLevel)
                                         : Localizer::GetText("lblMapSoon"));
}

void MapSelectorBase::ScrollInit(ToggleGroup& toggleGroup, AdvancedScrollRect& scrollRect) {
    parentScrollRect = scrollRect;
    toggle->SetGroup(nullptr);  // the group would keep a pooled entry on, which now stands for another map
    toggle->SetOnSilently(false);
    toggle->SetGroup(&toggleGroup);
}

void MapSelectorBase::Select() {
    // The toggle is set silently and the handler called by hand, so scrolling and OnClick happen
    // once, even if the toggle was already on.
    toggle->SetOnSilently(true);
    OnToggled(true);
}

bool MapSelectorBase::IsSelected() const {
    return toggle->IsOn();
}

void MapSelectorBase::OnToggled(bool isOn) {
    // Being switched off needs no reaction; reacting would scroll back to the entry just left.
    if (!isOn) return;
    if (parentScrollRect) parentScrollRect->FocusOn(*UIRect::Of(GetObject()));
    OnClick();
}

void MapSelectorBase::OnMapSelectorItemClick() {
    if (!IsMapAvailableForPlay()) return;
    // After a drag nothing is in focus: the tap that stops the list mustn't start a battle.
    constexpr float kRest = 20;  // units a second, which nobody sees
    // A list drifting at 50 units with no focus only selects the entry; at 15 the click goes on
    // into battle.
    if (parentScrollRect && !parentScrollRect->CurrentFocus() && Length(parentScrollRect->Velocity()) > kRest)
        return Select();
    profile->SetLastMapId(static_cast<int>(mapInfo->id));
    consumablesController->SetMapParams(mapInfo->id, BattleBindings());
    // Raised last, because listeners may start the battle with the map and bindings set above.
    if (onClickEvents) (*onClickEvents)();
}

ISceneLauncher::ExtraBindings MapSelectorBase::BattleBindings() const {
    // Captures a shared pointer instead of the entry, which may be back in the pool when the
    // binding runs.
    return [matchMaker = matchMaker](Container& battle) { battle.Bind<IMatchMaker>().Instance(matchMaker); };
}
