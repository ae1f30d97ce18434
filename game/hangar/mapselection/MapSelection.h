#pragma once

#include <memory>
#include <vector>

#include "engine/base/ActionList.h"
#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"
#include "game/hangar/mapselection/MapSelectorBase.h"
#include "game/model/GameData.h"

class IRealtimeConnectionService;
class PlatoonSettings;
class PlatoonsController;
class RoomInfoManager;

/// The hangar window in which the player chooses game mode and map. While it is open the client is in the room service's
/// lobby, so that each entry can show the room it would join.
class MapSelection : public engine::Component {
    ENGINE_CLASS(MapSelection)
public:
    struct GameModeToggles {
        ENGINE_RECORD(GameModeToggles)
        GameData::GameMode gameMode = GameData::GameMode::Unknown;
        engine::Handle<engine::Toggle> toggle;
    };
    using Items = std::vector<engine::Handle<MapSelectorItem>>;

    /// Seconds without input until the window gives up its connection and closes.
    static constexpr float MAP_SELECT_TIMEOUT = 40;

    /// The window's open event.
    void OnOpen();
    /// For `onSelectorClickEvents`: goes into battle on the clicked map.
    void EnterBattle();
    void OnGameModeClick(GameData::GameMode mode);
    /// Scrolls to that of the player's friends.
    void ShowPlatoon();
    /// In display order.
    const Items& MapSelectors() const { return mapSelectors; }
    /// The list then offers the maps on which to start a platoon.
    bool PlatoonCreationMode() const { return platoonCreationMode; }
    void SetPlatoonCreationMode(bool on);

protected:
    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    using ItemTemplate = engine::TemplateOf<MapSelectorItem>;

    void OnGameModeToggled(bool isOn);
    void UpdateGameModeButtons();
    void OnPlayerLevelChanged(EventId, EventInfo*);
    void OnPlatoonsChanged();
    void StartSelectionTime();
    void MapSelectTimeout() { onTimeOut(); }
    void EndPlatoonCreation() { platoonCreationMode = false; }

    void Refill();
    void Clear();
    void SetMapsList();
    MapSelectorItem& Insert(const ItemTemplate& model, std::size_t position);
    void InsertMap(const ItemTemplate& model, std::size_t position,
                   const MapSelectorBase::Parameters& parameters);
    bool OffersPlatoons() const;
    void UpdatePlatoonEntries();
    void UpdateCreatePlatoonItemState();
    void UpdatePlatoonMapSelectionItems();
    void OnItemDespawned(MapSelectorItem& item);
    MapSelectorBase* Selected() const;
    void SelectMap(int id);
    MapSelectorBase* FriendsPlatoon() const;
    void Propose();
    void UpdateInvitation();
    void EndProposal() { proposed = nullptr; }

    void UpdateItemsRooms() { UpdateItemsRoomsStatus(false); }
    void UpdateItemsRoomsStatus(bool updateMatchMakingGroup);

    // Set in the template
    engine::Handle<AdvancedScrollRect> mapsScrollView;
    engine::Handle<engine::ToggleGroup> mapsContainer;  // on the scroll view's content
    ItemTemplate mapTemplate, randomMapTemplate, createPlatoonTemplate, platoonCreationTemplate,
        platoonTemplate;
    std::shared_ptr<engine::SpriteAtlas> mapsPreviewAtlas;
    engine::Handle<engine::SceneObject> hint;
    engine::Handle<engine::Label> invitation;  // on a button in its place
    std::vector<GameModeToggles> gameModeTabs;
    engine::ActionList<> onSelectorClickEvents, onTimeOut;

    GameData* gameData = nullptr;
    IProfile* profile = nullptr;
    MapSelectorItemPool* mapSelectorItemPool = nullptr;
    PlatoonsController* platoonsController = nullptr;
    PlatoonSettings* platoonSettings = nullptr;
    IConsumablesController* consumablesController = nullptr;
    RoomInfoManager* roomInfoManager = nullptr;
    IRealtimeConnectionService* realtimeConnectionService = nullptr;
    Dispatcher::Subscriptions subscriptions;

    Items mapSelectors;
    engine::Handle<MapSelectorItem> proposed;  // selected by the window, which may still change its mind
    bool platoonCreationMode = false;
};
