#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "game/util/scene/MonoSingleton.h"

/// A DISPOSABLE callback is answered once; a PERMANENT one listens to a page event and stays registered for good.
ENGINE_ENUM(CallbackType, UNKNOWN = 0, DISPOSABLE = 1, PERMANENT = 2)

/// A handler that the hosting page calls by its number.
class Callback {
public:
    using Action = std::function<void(const engine::Value& result, Callback& callback)>;
    static constexpr std::int64_t UNSET_HTML_EVENT_ID = -100;

    /// Unique in the process, and kept when the pool reuses the callback.
    std::int64_t id() const { return _id; }
    void reset();

    Action action;
    std::int64_t mailruEventId = UNSET_HTML_EVENT_ID;
    CallbackType type = CallbackType::UNKNOWN;

private:
    inline static std::int64_t idCounter = 0;
    const std::int64_t _id = idCounter++;
};

/// The registry of callbacks through which the hosting page answers the web-player services.
class CallbackPool : public MonoSingleton<CallbackPool> {
    ENGINE_CLASS(CallbackPool)
public:
    // --- For services
    /// Rebuilds the pool, which discards earlier callbacks.
    void initialize() { initCallbackQueue(); }
    /// The pool owns it, until it is rebuilt.
    Callback& getCallback(CallbackType type);
    /// Resets it and makes it free.
    void enqueCallback(Callback& callback);
    /// The page may still fire the event, so the callback stays registered.
    void releasePermanentCallback(Callback&) {}
    void initHtmlJS() {}

    // --- For the page script. Invalid messages are logged and change nothing.
    /// {"id": number, "object": result}
    void callbackHandler(const std::string& resultString);
    /// {"callbackId": number, "mailruEventId": number}
    void setMailruEventId(const std::string& parameters);

    bool initializeAtStart = false;
    int initPoolSize = 5;
    bool warningOnCallbackExceedLimit = true;
    int callbackLimit = 10;

protected:
    void OnStart() override;

private:
    void initCallbackQueue();
    Callback& createNewCallback();
    /// Null, with a logged error, when `id` names none.
    std::shared_ptr<Callback> Find(const engine::Value& id) const;

    int currentPoolSize = 0;
    std::map<std::int64_t, std::shared_ptr<Callback>> callbackDict;
    std::deque<Callback*> callbackQueue;  // the free ones
    std::vector<Callback*> disposableCallbacks, permanentCallback;
};
