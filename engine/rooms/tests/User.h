// A user of the room service who writes down what he is told.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/rooms/RoomClient.h"
#include "engine/rooms/TestRooms.h"

namespace engine {

// The callbacks each turn into one line of text in `told`, so a test can compare a whole course of
// events, order included, with a list of strings.
class User : public RoomListener {
public:
    // Registers its own address twice, as listener and for events, so a user has to stay where it
    // was made. With `own` it gets a line to itself instead of the shared one.
    User(TestRooms& rooms, const std::string& id, TestLine* own = nullptr) : rooms(rooms) {
        rooms.Prepare(client, id, own);
        client.AddListener(*this);
        client.EventReceived.Add(this, &User::Hear);
    }

    bool Connect() {
        // Returns false at once if the client refuses to connect, and otherwise lets time pass
        // until it is ready.
        return client.Connect() && rooms.RunUntil([&] { return client.IsConnectedAndReady(); });
    }
    /// Connects and joins that room, or makes it when there is none at all.
    bool Enter(const RoomOptions& room = {.name = "field"}) {
        if (!Connect()) return false;
        // Any room on the server counts, whatever its name: with "boast" open, entering "field"
        // tries to join and fails. When joining, just the name in `room` is used.
        rooms.server.RoomCount() ? client.JoinRoom(room.name) : client.CreateRoom(room);
        return rooms.RunUntil([&] { return client.IsInRoom(); });
    }

    RoomClient client;
    // Leaves the list empty, so the next call returns what was noted after this one.
    std::vector<std::string> Take() { return std::exchange(told, {}); }
    // Only to be called while in a room.
    const Value& RoomProperties() const { return client.CurrentRoom()->properties; }

    std::vector<std::string> told;

private:
    void Note(std::string text) { told.push_back(std::move(text)); }
    void Hear(const RoomEvent& event) {
        // For example "event 4 of 2: [1]": code 4, sent by player 2, with the content as JSON.
        Note(Format("event {0} of {1}: {2}", event.code, event.sender, WriteJson(event.content)));
    }
    void OnConnected() override { Note("connected"); }
    void OnConnectedToLobbyServer() override { Note("ready"); }
    void OnDisconnected(DisconnectCause cause) override { Note(Format("disconnected: {0}", NameOf(cause))); }
    void OnRegionsReceived(RegionList& regions) override {
        Note(Format("{0} regions", regions.enabled.size()));
    }
    void OnLobbyJoined() override { Note("in the lobby"); }
    void OnLobbyLeft() override { Note("out of the lobby"); }
    // One note per list, however many rooms it has, which lets tests see what was sent together. A
    // removed room shows its name and "gone".
    void OnRoomList(std::span<const RoomInfo> rooms) override {
        std::string text = "rooms:";
        for (const RoomInfo& room : rooms) {
            text += " " + room.name;
            if (room.isRemoved)
                text += " gone";
            else
                text += Format(" {0}/{1} {2}{3}", room.playerCount, room.maxPlayers,
                               room.isOpen ? "" : "closed ", WriteJson(room.properties));
        }
        Note(text);
    }
    void OnRoomCreated() override { Note("created"); }
    void OnRoomJoined() override { Note("joined"); }
    void OnJoinFailed(JoinError error, std::string_view) override {
        Note(Format("refused: {0}", NameOf(error)));
    }
    // The room should still be readable inside this callback; the longer text makes a comparison
    // fail if it isn't.
    void OnRoomLeft() override { Note(client.CurrentRoom() ? "left" : "left, and the room is gone"); }
    void OnPlayerEntered(const RoomPlayerRef& player) override { Note(Format("{0} came", player->number)); }
    void OnPlayerLeft(const RoomPlayerRef& player) override { Note(Format("{0} left", player->number)); }
    void OnMasterChanged(const RoomPlayerRef& master) override {
        Note(Format("{0} is master", master->number));
    }
    void OnRoomPropertiesChanged(const Value& changes) override { Note("room " + WriteJson(changes)); }
    void OnPlayerPropertiesChanged(const RoomPlayerRef& player, const Value& changes) override {
        Note(Format("player {0} {1}", player->number, WriteJson(changes)));
    }

    TestRooms& rooms;
};

}  // namespace engine
