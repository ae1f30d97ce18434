#include "game/model/ServerDataSource.h"

#include <algorithm>

#include "engine/base/Log.h"

void ServerDataProcessor::Subscribe(const Handler& handler) {
    eventSubscribeHandlers.push_back(handler);
}
void ServerDataProcessor::Unsubscribe(const Handler& handler) {
    const auto known = std::find(eventSubscribeHandlers.begin(), eventSubscribeHandlers.end(), handler);
    if (known != eventSubscribeHandlers.end()) eventSubscribeHandlers.erase(known);
}

void ServerDataProcessor::ProcessServerData(engine::Value data) {
    std::exception_ptr failure;
    for (std::size_t next = 0; next < eventSubscribeHandlers.size();) {
        const std::size_t count = eventSubscribeHandlers.size();
        const Handler handler = eventSubscribeHandlers[next];  // the list may change under the call
        try {
            handler(data);
        } catch (...) {
            if (failure) engine::LogCurrentException("a feature that reads the server's data");
            if (!failure) failure = std::current_exception();
        }
        // Whoever left took a place before the next one.
        const std::size_t left = count - std::min(count, eventSubscribeHandlers.size());
        next = next + 1 - std::min(next + 1, left);
    }
    if (failure) std::rethrow_exception(failure);
}
