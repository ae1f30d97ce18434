#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/ports/IPlatoonsController.h"
#include "game/social/platoons/Platoon.h"

class IMessageBox;
class IProfile;
class PlatoonSettings;
namespace Http {
class IManager;
}
namespace engine {
struct RoomPlayer;
}

/// Keeps the platoons for the whole run.
class PlatoonsController : public engine::Component, public IPlatoonsController {
    ENGINE_CLASS(PlatoonsController)
public:
    using List = std::vector<PlatoonPtr>;

    /// Those that the player belongs to: his own and his friends'.
    const List& MyPlatoons() const { return myPlatoons; }
    std::vector<int> MyPlatoonIds() const;
    std::string SerializedPlatoonIds() const override { return SerializePlatoonIds(MyPlatoonIds()); }
    /// Those that can be joined, as of the last GetPlatoonsList.
    const List& Platoons() const { return platoons; }
    /// Only when the list holds other platoons than before.
    engine::Event<> myPlatoonsDataChanged, platoonsDataChanged;

    void GetPlatoonsList();
    /// On success MyPlatoons already holds the new one; a failure is told to the player.
    void CreatePlatoon(MapId mapId, std::function<void()> successCallback,
                       std::function<void()> failCallback = {});

    // --- The player property "pl" of a battle room: "[17,42]", and empty for no id
    static std::string SerializePlatoonIds(const std::vector<int>& platoonIds);
    /// Another client wrote it: what is no id is left out.
    static std::vector<int> DeserializePlatoonIds(std::string_view idsString);
    static std::vector<int> PlatoonIdsOf(const engine::RoomPlayer& player);

protected:
    void OnCreate() override;

private:
    void OnProfileInfoLoadedFromServer(EventId, EventInfo*);
    void AfterHangarInit(EventId, EventInfo*) { GetPlatoonsList(); }
    void SetPlatoons(const engine::Value& objects);
    bool Replace(List& list, std::span<const engine::Value> objects, std::string_view logPrefix);

    List myPlatoons, platoons;
    Platoon::Factory* platoonFactory = nullptr;
    PlatoonSettings* settings = nullptr;
    VQ::ILogger* logger = nullptr;
    IProfile* profile = nullptr;
    Http::IManager* http = nullptr;
    IMessageBox* messageBox = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
