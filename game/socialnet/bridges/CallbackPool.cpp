/*
 * Matches messages from the web page to C++ callbacks by number. A caller takes a callback from
 * the queue, sets its action and gives the page its id; the page later sends that id back with a
 * result. Disposable callbacks return to the queue after one message, while permanent ones stay
 * registered. callbackDict owns the callbacks, and the queue and the two lists only point into it.
 */
#include "game/socialnet/bridges/CallbackPool.h"

#include "game/socialnet/Networks.h"

using engine::Value;

namespace {

// Accepts both integer kinds, so a text or a fraction is never taken for an id.
bool IsInteger(const Value& value) {
    return value.GetKind() == Value::Kind::Int || value.GetKind() == Value::Kind::Long;
}

}  // namespace

ENGINE_MEMBERS(CallbackPool, engine::Component) {
    members.Field("initializeAtStart", &CallbackPool::initializeAtStart);
    members.Field("initPoolSize", &CallbackPool::initPoolSize);
    members.Field("warningOnCallbackExceedLimit", &CallbackPool::warningOnCallbackExceedLimit);
    members.Field("callbackLimit", &CallbackPool::callbackLimit);
    members.Operation("callbackHandler", &CallbackPool::callbackHandler);
    members.Operation("setMailruEventId", &CallbackPool::setMailruEventId);
}

// The id is kept, so the entry in callbackDict stays valid when the callback is reused.
void Callback::reset() {
    type = CallbackType::UNKNOWN;
    action = nullptr;
    mailruEventId = UNSET_HTML_EVENT_ID;
}

void CallbackPool::OnStart() {
    // Without this the queue starts empty, and getCallback creates callbacks one by one as they
    // are needed.
    if (initializeAtStart) initCallbackQueue();
}

void CallbackPool::initCallbackQueue() {
    if (initPoolSize < 1) return engine::LogError("pool size must be greater than 0");
    // All four containers are emptied together, because the other three would be left pointing at
    // callbacks that the dictionary has released.
    callbackDict.clear();
    callbackQueue.clear();
    disposableCallbacks.clear();
    permanentCallback.clear();
    currentPoolSize = 0;
    for (int i = 0; i < initPoolSize; ++i)
        callbackQueue.push_back(&createNewCallback());
}

Callback& CallbackPool::createNewCallback() {
    // Counted before the comparison: with a limit of 3 the third callback already warns. The limit
    // only warns, and the callback is created all the same.
    if (++currentPoolSize >= callbackLimit && warningOnCallbackExceedLimit) {
        engine::LogWarning(
            "total amount of callback is {0}\n probably you forget to destroy some permanent callback \n"
            " if you want to increase amount of callback limit change [callbackLimit] in  CallbackPool \n"
            " If you want to disable this check, please make  [warningOnCallbackExceedLimit] = false",
            currentPoolSize);
    }
    const auto callback = std::make_shared<Callback>();
    callbackDict[callback->id()] = callback;
    return *callback;
}

Callback& CallbackPool::getCallback(CallbackType type) {
    // The pool grows by one when every callback is in use, so a caller always gets one.
    if (callbackQueue.empty()) callbackQueue.push_back(&createNewCallback());
    Callback& callback = *callbackQueue.front();
    callbackQueue.pop_front();
    callback.reset();
    callback.type = type;
    if (type == CallbackType::PERMANENT)
        permanentCallback.push_back(&callback);
    else if (type == CallbackType::DISPOSABLE)
        disposableCallbacks.push_back(&callback);
    else
        engine::LogInfo("Wrong callbackType{0}", engine::NameOf(type));
    return callback;
}

// Goes to the back of the queue, so the callback that has been idle longest is used first.
void CallbackPool::enqueCallback(Callback& callback) {
    callback.reset();
    callbackQueue.push_back(&callback);
}

std::shared_ptr<Callback> CallbackPool::Find(const Value& id) const {
    // An id that is no integer counts as not found and is logged like an unknown one.
    const auto found = IsInteger(id) ? callbackDict.find(id.ToLong()) : callbackDict.end();
    if (found != callbackDict.end()) return found->second;
    engine::LogError("CallbackPool: the page's message names no registered callback");
    return nullptr;
}

void CallbackPool::callbackHandler(const std::string& resultString) {
    const Value message = Networks::ParseObject(resultString);
    const auto callback = Find(message["id"]);
    if (!callback) return;
    // A copy, because the action may reset its own callback.
    if (const Callback::Action action = callback->action)
        Guard("a page callback", [&] { action(message["object"], *callback); });
    else
        engine::LogInfo("callback {0} is empty", callback->id());
    // Comes after the action, because queueing resets the callback. erase returns how many it
    // removed: 0 for a permanent callback, or for one that the action has already taken off the
    // list, which is then not queued twice.
    if (std::erase(disposableCallbacks, callback.get()) > 0) enqueCallback(*callback);
}

void CallbackPool::setMailruEventId(const std::string& parameters) {
    engine::LogInfo("setMailruEventId params={0}", parameters);
    const Value message = Networks::ParseObject(parameters);
    // Checked before the lookup, so a message without a usable event id leaves the callback's
    // present one unchanged.
    if (!IsInteger(message["mailruEventId"])) return engine::LogError("CallbackPool: no mailruEventId");
    if (const auto callback = Find(message["callbackId"]))
        callback->mailruEventId = message["mailruEventId"].ToLong();
}
