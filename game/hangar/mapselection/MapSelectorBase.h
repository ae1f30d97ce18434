#pragma once

#include <memory>
#include <vector>

#include "engine/base/ActionList.h"
#include "game/app/Dispatcher.h"
#include "game/battle/matchmaking/IMatchMaker.h"
#include "game/hangar/mapselection/MapSelectorItem.h"
#include "game/ports/ISceneLauncher.h"

class AdvancedScrollRect;
class IConsumablesController;
class IProfile;
class LabelLocalizationAgent;
class MapInfo;
struct Platoon;
namespace engine {
class Button;
class Label;
class SpriteAtlas;
class Toggle;
class ToggleGroup;
class UIImage;
}  // namespace engine

/// An entry that shows a map and, on a click, leads into a battle there with its own matchmaker.
class MapSelectorBase : public MapSelectorItem {
    ENGINE_CLASS(MapSelectorBase)
public:
    struct Parameters {
        std::shared_ptr<::MapInfo> map;
        std::shared_ptr<engine::SpriteAtlas> mapsPreviewAtlas;
        std::shared_ptr<const Platoon> platoon = {};  // only for a platoon's entry
    };

    using MapSelectorItem::Initialize;
    virtual void Initialize(const Parameters& parameters);
    /// Selecting the entry deselects the others of the group, and scrolls to it.
    void ScrollInit(engine::ToggleGroup& toggleGroup, AdvancedScrollRect& scrollRect);
    /// Raised after a click has handed the map on. The list outlives the entry's time in the window.
    void SetOnClickEvents(engine::ActionList<>& events) { onClickEvents = &events; }
    void Select();
    bool IsSelected() const;

    /// Null before Initialize.
    const std::shared_ptr<::MapInfo>& MapInfo() const { return mapInfo; }
    bool IsMapAvailableForPlay() const;
    /// Its button.
    virtual void OnMapSelectorItemClick();

protected:
    void OnCreate() override;
    /// Binds this entry's matchmaker in the battle scene.
    ISceneLauncher::ExtraBindings BattleBindings() const;

    engine::Handle<engine::Toggle> toggle;
    IProfile* profile = nullptr;
    std::shared_ptr<IMatchMaker> matchMaker;
    Dispatcher::Subscriptions subscriptions;

private:
    void OnToggled(bool isOn);
    void SetLocker(EventId = EventId::Manual, EventInfo* = nullptr);

    std::vector<engine::Handle<LabelLocalizationAgent>> mapNameLabels;
    engine::Handle<engine::UIImage> preview;
    engine::Handle<engine::SceneObject> locker;        // shown while the map isn't available
    engine::Handle<engine::SceneObject> playControls;  // shown while it is
    engine::Handle<engine::Label> lblFuelRequired, lblMapAvailabilityLevel;

    IConsumablesController* consumablesController = nullptr;
    std::shared_ptr<::MapInfo> mapInfo;
    engine::Handle<AdvancedScrollRect> parentScrollRect;
    engine::ActionList<>* onClickEvents = nullptr;
};

/// The entry that leaves the choice of the map to the game.
class RandomMapSelectorItem : public MapSelectorBase {
    ENGINE_CLASS(RandomMapSelectorItem)
};
