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

/// An object's serialized state. The owner writes values, and the others read them in the same order.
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

/// A component whose state is replicated from its owner to the other clients, 20 times a second, unreliably.
class StreamedState {
public:
    /// On the owner's client it writes, or leaves the stream empty; on the others' it reads.
    virtual void OnRealtimeSerializeView(StateStream& stream, const MessageInfo& info) = 0;

protected:
    ~StreamedState() = default;
};

/// The network identity of a scene object: an id, an owner, and its instantiation payload. Each client
/// creates the object itself, in response to an event or call, and gives it the announced id.
///
/// Ids: 1 to 99 are scene objects; 100 to 999 belong to the room, that is, to the current master; player 7
/// owns 7000 to 7999. When a player leaves, each client destroys that player's objects; when this client
/// leaves the room, it destroys all but the scene objects.
class NetworkView final : public Component {
    ENGINE_CLASS(NetworkView)
public:
    ~NetworkView() override;

    int ViewId() const { return viewId; }
    /// For an object created at run time. It is destroyed again when it can no longer be part of the room:
    /// its owner has left, its destruction arrived before it was ready, or the id is taken.
    void SetUp(int id, const Value& payload = {});
    void SetUp(int id, const Value& payload, RoomClient& roomClient);
    /// Its instantiation data: a list, as its announcer sent it.
    const Value& Payload() const { return payload; }
    bool WasMadeWhileRunning() const { return madeWhileRunning; }

    /// Null for what belongs to the room.
    RoomPlayerRef Owner() const;
    /// Whether this client runs it. Without a room service it runs everything.
    bool IsMine() const;

    /// A remote procedure call (RPC) on all clients; the local call runs before this returns. The operation
    /// is found by name (see Members.h) and must take these arguments followed by a `const MessageInfo&`: no
    /// other operation can be called remotely.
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
