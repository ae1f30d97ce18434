// The commands "misbehave" and "tamper": this client sends its room everything that a cheater or a vandal would try.
#include <cstring>

#include "engine/base/Random.h"
#include "engine/rooms/Encoding.h"
#include "engine/rooms/NetworkView.h"
#include "engine/rooms/Protocol.h"
#include "engine/rooms/RoomClient.h"
#include "engine/rooms/Transport.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/bonuses/BonusInfo.h"
#include "game/battle/network/InstantiationData.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

using namespace engine;

namespace playtest {
namespace {

template <class Info>
void SendToOthers(EventId id, Info info) {
    Dispatcher::Send(id, info, Dispatcher::ToOthers);
}

/// Well-formed messages in the name of another vehicle.
void Impersonate(const VehicleController& victim) {
    const int id = victim.PlayerId(), me = BattleController::MyPlayerId();
    for (const EventId event : {EventId::VehicleOutOfTime, EventId::PlayerKickout, EventId::VehicleExploded,
                                EventId::NormalDisconnectNotice, EventId::TakeYourTeamId, EventId::BattleEnd,
                                EventId::VehicleLeftTheGame, EventId::DeathAnimationDone})
        SendToOthers(event, PlayerEvent{id});
    SendToOthers(EventId::VehicleKilled, KillEvent{id, me});
    SendToOthers(EventId::ItemTaken, ItemTakenEvent{BonusType::Gold, 1000, id});
    SendToOthers(EventId::StartBurstFire, ShotEvent{id});
    SendToOthers(EventId::FirstRequestToMaster, EventInfo_U({std::make_shared<TankData>(victim.data)}));
    const DamageEvent suicide{.victimId = id, .damage = 1'000'000, .attackerId = id, .hits = 1};
    SendToOthers(EventId::ShellHit, suicide);
    SendToOthers(EventId::VehicleTakesDamage, suicide);
    // In his own name: what the victim has done to him, and what he has found.
    constexpr int kLoss = -2'000'000'000;
    SendToOthers(EventId::VehicleDamageApplied, DamageAppliedEvent{{me, kLoss, id}, {}, kLoss});
    SendToOthers(EventId::ItemTaken, ItemTakenEvent{BonusType::Silver, kLoss, id});

    BattleController::Instance->RealtimeView()->CallAllBuffered(
        "VehicleSpawn", {"01_VL2_battle", Vector3(), Quaternion(), RoomClient::Current().AllocateViewId(),
                         std::make_shared<TankData>(victim.data), 0, 1});
    victim.RealtimeView().CallAll("Respawn", {Vector3{0, -500, 0}, Quaternion(), false});
    BattleItemSpawnEvent{.viewId = RoomClient::Current().AllocateViewId(),
                         .templateName = "Landmine",
                         .position = {},
                         .rotation = {},
                         .data = InstantiationDataConsumable::Create(id, 1).GetObjectArray()}
        .Raise(true);
    if (!victim.IsBot()) return;
    RoomClient::Current().SetRoomProperties(
        Value::Table({{victim.PropertyKey(VehicleController::SyncProperty::Kills), 99}}));
    BotSpawnEvent::Withdraw(victim.RealtimeView().ViewId());
}

/// A vehicle of his own with a bot's template, which no score table would list.
void PoseAsBot() {
    const VehicleController& own = *BattleController::MyVehicle();
    BattleController::Instance->RealtimeView()->CallAllBuffered(
        "VehicleSpawn",
        {own.VehicleInfo().TemplateNameBot(), Vector3(), Quaternion(), RoomClient::Current().AllocateViewId(),
         std::make_shared<TankData>(own.data), 0, own.VehicleId()});
}

/// What only the master may do.
void UsurpMaster() {
    SendToOthers(EventId::NowImMaster, SwitchEvent{true});
    SendToOthers(EventId::TroubleDisconnect, EventInfo_SimpleEvent());
    SendToOthers(EventId::MasterDisconnectAnswer, EventInfo_SimpleEvent());
    auto bot = std::make_shared<TankData>(BattleController::MyVehicle()->data);
    bot->playerId = 1899;
    BotSpawnEvent{.viewId = 999,
                  .templateName = "01_VL2_bot",
                  .vehicleData = bot,
                  .vehicleId = 1,
                  .position = {},
                  .rotation = {}}
        .Raise();
    BonusSpawnEvent{
        .viewId = 998, .templateName = "Bonus_Gold", .position = {}, .info = std::make_shared<BonusInfo>()}
        .Raise();
    RoomClient::Current().SetRoomProperties(
        Value::Table({{"ct", -1e9}, {"bc", 15}, {"cntr", "x"}, {"bs", 1}, {"btkl", 1}}));
    RoomClient::Current().SetRoomOpen(false);
}

Value RandomValue(int depth = 0) {
    const Value scalars[] = {Value(),
                             true,
                             -1,
                             BattleController::MyPlayerId(),
                             INT_MAX,
                             INT_MIN,
                             1e9f,
                             -1e9,
                             "",
                             "../../etc/passwd",
                             "<color=red>{0}",
                             Vector3{1e9f, 0, 0},
                             Quaternion::Euler(90, 0, 0)};
    const int choice = Random::Shared().Int(0, static_cast<int>(std::size(scalars)) + (depth < 2 ? 4 : 0));
    if (choice < std::ssize(scalars)) return scalars[choice];
    Value list = Value::List();
    for (int count = Random::Shared().Int(0, 10); count > 0; --count)
        list.Add(RandomValue(depth + 1));
    return list;
}

/// Malformed content under every code, call and property that the game reads.
void SendGarbage() {
    RoomClient& client = RoomClient::Current();
    const int me = BattleController::MyPlayerId();
    for (int code = 1; code <= 4; ++code) {
        client.RaiseEvent(code, RandomValue());
        client.RaiseEvent(code, Value::Table({{"botRealtimeId", RandomValue()},
                                              {"bonusRealtimeId", RandomValue()},
                                              {"realtimeId", client.AllocateViewId()},
                                              {"prefabName", RandomValue()},
                                              {"position", Vector3()},
                                              {"rotation", Quaternion()},
                                              {"data", RandomValue()}}));
    }
    for (const EventId id :
         {EventId::FirstRequestToMaster, EventId::BattleChatCommand, EventId::VehicleDamageApplied,
          EventId::VehicleEffectApply, EventId::VehicleEffectRequest})
        SendToOthers(id, EventInfo_U({Random::Shared().Int(0, 2) ? Value(me) : RandomValue(), RandomValue(),
                                      RandomValue()}));
    for (const EventId id :
         {EventId::StartBurstFire, EventId::ConsumableUsed, EventId::VehicleEffectCancelled})
        SendToOthers(id, EventInfo_II(me, static_cast<int>(Random::Shared().Next())));
    SendToOthers(EventId::TryingTakeItem, TakeAttemptEvent{Random::Shared().Int(0, 3), me});
    BattleController::Instance->RealtimeView()->CallAll("VehicleSpawn", {RandomValue(), RandomValue()});
    for (const std::string_view key : VehicleController::VehicleConstants::CommonPropertiesKeys) {
        // His own row of the table is his to write; the rest only has to be survived.
        if (key != "sc" && key != "kl" && key != "dt")
            client.SetPlayerProperties(Value::Table({{std::string(key), RandomValue()}}));
    }
}

/// Some bytes get other values: small and extreme numbers, ids, single bits.
void Damage(std::vector<std::byte>& content) {
    Random& random = Random::Shared();
    static constexpr int kIntegers[] = {0, 1, 2, 7, 100, 101, 900, 901, 1001, 2001, -1, INT_MAX, INT_MIN};
    static constexpr float kFractions[] = {0, -1, 0.5f, 1e-38f, 1e5f, 1e9f, -1e9f};
    const auto overwrite = [&](const auto& values) {
        const auto& value = values[random.Int(0, static_cast<int>(std::size(values)))];
        if (content.size() < sizeof(value)) return;
        const int last = static_cast<int>(content.size() - sizeof(value));
        std::memcpy(&content[static_cast<std::size_t>(random.Int(0, last + 1))], &value, sizeof(value));
    };
    for (int hits = random.Int(1, 4); hits > 0 && !content.empty(); --hits) {
        std::byte& hit = content[static_cast<std::size_t>(random.Int(0, static_cast<int>(content.size())))];
        switch (random.Int(0, 4)) {
            case 0:
                hit = static_cast<std::byte>(random.Int(0, 256));
                break;
            case 1:
                hit ^= static_cast<std::byte>(1 << random.Int(0, 8));
                break;
            case 2:
                overwrite(kIntegers);
                break;
            default:
                overwrite(kFractions);
        }
    }
}

/// Whether the server relays it. What it refuses would end the connection before the other players see anything.
bool IsRelayed(const std::vector<std::byte>& content, bool mustBeTable) try {
    if (mustBeTable) ReadMembers(content, [](std::string_view, protocol::Bytes) {});
    ByteReader in(content);
    SkipValue(in);
    return in.Remaining() == 0;
} catch (const Error&) {
    return false;
}

/// Sends a damaged copy behind some of the messages that this client sends by playing.
void AddDamagedCopies(std::vector<std::byte>& packet) {
    ByteWriter out;
    out.AddBytes(packet);
    protocol::ToServer::Read(packet, [&]<class M>(M message) {
        if (Random::Shared().Int(0, 3) != 0) return;
        std::vector<std::byte> content;
        const auto damage = [&](protocol::Bytes& original, bool mustBeTable = false) {
            content.assign(original.begin(), original.end());
            Damage(content);
            original = content;
            if (IsRelayed(content, mustBeTable)) protocol::ToServer::Write(out, message);
        };
        if constexpr (std::is_same_v<M, protocol::RaiseEvent>)
            damage(message.content, message.cache == EventCache::RemoveMatching);
        if constexpr (std::is_same_v<M, protocol::CallView>) damage(message.arguments);
        if constexpr (std::is_same_v<M, protocol::ViewState>) damage(message.values);
        if constexpr (std::is_same_v<M, protocol::ChangeTable>) damage(message.changes, true);
    });
    protocol::ToServer::Write(out, protocol::DestroyView{Random::Shared().Int(0, 1000)});
    packet = std::move(out.bytes);
}

const Command tamper("tamper", 1, [](Client&, const Words& words) {
    SetPacketChanger(words[0] == "on" ? &AddDamagedCopies : nullptr);
});

const Command misbehave("misbehave", 0, [](Client& client, const Words&) {
    // Some of the garbage gives his tank a speed that takes it out of the world, and his own game can't send that.
    client.AllowError("sending the state failed: a number is out of range");
    for (const auto& vehicle : BattleControllerVehicles::List(BattleController::vehicles->GetAllVehicles())) {
        if (!vehicle->IsMine()) Impersonate(*vehicle);
    }
    PoseAsBot();
    UsurpMaster();
    for (int round = 0; round < 60 && BattleController::PlayerInBattle(); ++round) {
        SendGarbage();
        client.Run(0.1);
    }
});

}  // namespace
}  // namespace playtest
