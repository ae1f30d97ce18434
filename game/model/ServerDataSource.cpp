/*
 * Passes the server's data to the subscribed handlers one after another; one that throws doesn't
 * keep the rest from getting it.
 */
#include "game/model/ServerDataSource.h"

#include "engine/base/Log.h"

void ServerDataProcessor::ProcessServerData(engine::Value data) {
    std::exception_ptr failure;
    eventSubscribeHandlers.ForEach([&](const Handler& handler) {
        try {
            handler(data);
        } catch (...) {
            // The caller gets the first exception, so later ones are logged here or they would be
            // lost.
            if (failure) engine::LogCurrentException("a feature that reads the server's data");
            if (!failure) failure = std::current_exception();
        }
    });
    if (failure) std::rethrow_exception(failure);
}
