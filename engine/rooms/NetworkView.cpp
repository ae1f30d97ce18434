/*
 * Gives a scene object its identity in a room and carries remote calls and streamed state to its
 * components. A view registers with a RoomClient, in OnCreate or SetUp, and calls then go through
 * that client. Without one, they go straight to Run, which finds the operation, converts the
 * arguments and invokes it, so the same game code works offline.
 */
#include "engine/rooms/NetworkView.h"

#include <variant>

#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/SceneObject.h"

ENGINE_MEMBERS(engine::NetworkView, engine::Component) {
    members.Field("viewId", &NetworkView::viewId);
}

namespace engine {
namespace {

/// One argument of a remote call, as the type that the operation takes.
class Argument {
public:
    // The types have to match exactly: an Int for a float parameter throws instead of being
    // converted. Run catches that and drops the call.
    Argument(const Value& value, std::type_index type) {
        if (type == typeid(Value))
            content = value;
        else if (!(Take<bool>(value, type) || Take<std::int32_t>(value, type) ||
                   Take<std::int64_t>(value, type) || Take<float>(value, type) || Take<double>(value, type) ||
                   Take<Vector2>(value, type) || Take<Vector3>(value, type) ||
                   Take<Quaternion>(value, type))) {
            if (type != typeid(std::string)) throw Error("a remote call can't have arguments of this type");
            content = std::string(value.As<std::string_view>());
        }
    }
    // The pointer is valid only while this Argument stays where it is.
    void* Place() {
        return std::visit([](auto& held) -> void* { return &held; }, content);
    }

private:
    template <class T>
    bool Take(const Value& value, std::type_index type) {
        if (type != typeid(T)) return false;
        content = value.As<T>();
        return true;
    }
    std::variant<Value, bool, std::int32_t, std::int64_t, float, double, Vector2, Vector3, Quaternion,
                 std::string>
        content;
};

}  // namespace

NetworkView::~NetworkView() {
    if (client) client->RemoveView(*this);
}

// For a view that is part of a scene. Those created at run time get their id earlier.
void NetworkView::OnCreate() {
    // A client is already set if SetUp came first. The id 0 means that the view has none, and such
    // a view stays local.
    if (client || viewId == 0 || !RoomClient::Exists()) return;
    client = &RoomClient::Current();
    client->AddView(*this);
}

void NetworkView::SetUp(int id, const Value& newPayload) {
    SetUp(id, newPayload, RoomClient::Current());
}

void NetworkView::SetUp(int id, const Value& newPayload, RoomClient& roomClient) {
    // The old registration is removed while `viewId` still has the id it was made under.
    if (client) client->RemoveView(*this);
    client = &roomClient;
    viewId = id;
    payload = newPayload;
    madeWhileRunning = true;
    // The id and payload are set before the view is added, so the client finds them complete. A
    // refusal destroys the whole scene object, not just this component.
    if (!client->AddView(*this)) GetObject().Destroy();
}

RoomPlayerRef NetworkView::Owner() const {
    const Room* room = client ? client->CurrentRoom() : nullptr;
    return room ? room->Player(RoomClient::OwnerOfView(viewId)) : nullptr;
}

bool NetworkView::IsMine() const {
    return !client || client->OwnsView(viewId);
}

void NetworkView::CallAll(std::string_view operation, std::initializer_list<Value> arguments) {
    // Offline, the operation gets a MessageInfo with sender 0 and time 0.
    if (client)
        client->CallView(*this, operation, Value::List(arguments), false);
    else
        Run(operation, Value::List(arguments), {});
}

void NetworkView::CallAllBuffered(std::string_view operation, std::initializer_list<Value> arguments) {
    if (client)
        client->CallView(*this, operation, Value::List(arguments), true);
    else
        Run(operation, Value::List(arguments), {});
}

void NetworkView::DestroyForAll() {
    if (!IsMine()) {
        LogError("{0} belongs to another player and stays", GetObject().Path());
    } else if (client) {
        client->DestroyView(*this);
    } else {
        GetObject().Destroy();
    }
}

// The first component with a suitable operation of this name gets the call, and no other. If the
// arguments don't fit it, the call is dropped without trying further components.
void NetworkView::Run(std::string_view name, const Value& arguments, const MessageInfo& info) {
    for (const auto& component : GetObject().Components()) {
        const OperationMember* operation = component->GetClass().Operation(name);
        // An operation without a final MessageInfo counts as not found, which keeps ordinary
        // operations out of reach of other players.
        if (!operation || operation->parameters.empty() ||
            operation->parameters.back()->type != typeid(MessageInfo))
            continue;
        std::vector<Argument> typed;
        try {
            // The extra parameter is the MessageInfo: a call with 2 arguments needs an operation
            // with 3 parameters.
            if (operation->parameters.size() != arguments.Size() + 1)
                throw Error("it was called with " + std::to_string(arguments.Size()) + " arguments");
            for (std::size_t i = 0; i < arguments.Size(); ++i)
                typed.emplace_back(arguments[i], operation->parameters[i]->type);
        } catch (const Error& error) {
            return LogWarning("The call {0} of player {1} is dropped: {2}", name, info.sender, error.what());
        }
        component->Guard("a remote call", [&, target = component.get()] {
            // The addresses are taken only now that `typed` is complete, since a growing vector
            // moves its elements.
            std::vector<void*> places;
            for (Argument& argument : typed)
                places.push_back(argument.Place());
            // The operation takes untyped, mutable pointers, so it gets a copy instead of the
            // caller's const object.
            MessageInfo copy = info;
            places.push_back(&copy);
            operation->call(static_cast<Object*>(target), places.data());
        });
        return;
    }
    LogWarning("{0} has no operation {1} for remote calls", GetObject().Path(), name);
}

void NetworkView::Stream(StateStream& stream, const MessageInfo& info) {
    // All states share one stream, one after the other. Each must read as many values as its
    // counterpart wrote, or those after it read the wrong ones; the components also need the same
    // order on every client.
    for (StreamedState* state : GetObject().GetAll<StreamedState>()) {
        // StreamedState is not derived from Component, so only a dynamic cast leads across; it
        // throws if the object is no Component.
        dynamic_cast<Component&>(*state).Guard("a streamed state",
                                               [&] { state->OnRealtimeSerializeView(stream, info); });
    }
}

}  // namespace engine
