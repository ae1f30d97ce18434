// Scene objects that exist on every client of a room.
#pragma once

#include <initializer_list>
#include <string_view>
#include <vector>

#include "engine/rooms/Room.h"
#include "engine/scene/Component.h"

namespace engine {

class RoomClient;

/// Who sent a call or state, and when.
struct MessageInfo {
    int sender = 0;   // the player's number
    double time = 0;  // of the network, see RoomClient::NetworkTime
};

/// The state of an object on its way. The owner writes values, and the others read them in the same order.
class StateStream {
public:
    StateStream() = default;
    explicit StateStream(Value received) : values(std::move(received)), writing(false) {}

    bool IsWriting() const { return writing; }
    void Write(const Value& value) { values.Add(value); }
    /// The next value, which must have exactly this type; an Error otherwise. See Value::As.
    template <class T>
    T Read() {
        return values[next++].As<T>();
    }
    const Value& Values() const { return values; }

private:
    Value values = Value::List();
    std::size_t next = 0;
    bool writing = true;
};

/// A component whose state goes from the owner's client to the others', 20 times a second. States may get
/// lost.
class StreamedState {
public:
    /// On the owner's client it writes, or leaves the stream empty; on the others' it reads.
    virtual void OnRealtimeSerializeView(StateStream& stream, const MessageInfo& info) = 0;

protected:
    ~StreamedState() = default;
};

/// The part of a scene object by which all clients know it: a number, an owner, and what it was made from.
/// Each client makes the object itself, told by an event or call, and gives it the number that was told.
///
/// Numbers: 1 to 99 stand in scenes; 100 to 999 belong to the room, that is, to whoever is master; those of
/// player 7 are 7000 to 7999. When a player leaves, each client destroys what belonged to him; when this
/// client leaves the room, all that did not stand in the scene.
class NetworkView final : public Component {
    ENGINE_CLASS(NetworkView)
public:
    ~NetworkView() override;

    int ViewId() const { return viewId; }
    /// For an object that was made while running. It is destroyed again when it can't be part of the room any
    /// more: its owner has left, its end was told before it was ready, or the number is taken.
    void SetUp(int id, const Value& payload = {});
    void SetUp(int id, const Value& payload, RoomClient& roomClient);
    /// What it was made from: a list, as the one who announced it sent it.
    const Value& Payload() const { return payload; }
    bool WasMadeWhileRunning() const { return madeWhileRunning; }

    /// Null for what belongs to the room.
    RoomPlayerRef Owner() const;
    /// Whether this client runs it. Without a room service it runs everything.
    bool IsMine() const;

    /// Runs an operation of this object's components on all clients, here before this returns. It is found by
    /// its name (see Members.h) and must take these arguments and a `const MessageInfo&` at the end: no other
    /// operation can be called from outside.
    void CallAll(std::string_view operation, std::initializer_list<Value> arguments);
    /// The same, and again on the clients that join later, until the caller has left.
    void CallAllBuffered(std::string_view operation, std::initializer_list<Value> arguments);
    /// Destroys the object on all clients. Only for its owner.
    void DestroyForAll();

private:
    friend class RoomClient;
    void OnCreate() override;
    void Run(std::string_view operation, const Value& arguments, const MessageInfo& info);
    void Stream(StateStream& stream, const MessageInfo& info);

    int viewId = 0;
    bool madeWhileRunning = false;
    Value payload;
    RoomClient* client = nullptr;
};

}  // namespace engine
