/*
 * Subscribes handlers to the server's data processors and records each pair of processor and
 * handler, so that Clear can unsubscribe exactly those. The owner has to call Clear before the
 * handlers' target goes away.
 */
#pragma once

#include <utility>
#include <vector>

#include "game/model/IServerDataSource.h"

/// A controller's handlers of the server's data, so that it can end them all at once.
class ServerDataSubscriptions {
public:
    using Handler = IServerDataProcessor::Handler;

    explicit ServerDataSubscriptions(IServerDataSource& source) : source(source) {}

    void OnOptions(const Handler& handler) { Add(source.GameServerDataProcessor(), handler); }
    void OnProfile(const Handler& handler) { Add(source.ProfileServerDataProcessor(), handler); }
    // Enters the handler twice, once for each processor, and Clear removes both.
    void OnProfileOrChanges(const Handler& handler) {
        OnProfile(handler);
        Add(source.ProfileServerChangesProcessor(), handler);
    }
    void Clear() {
        // The list is emptied before the loop runs, so a repeated Clear finds nothing to do.
        for (const auto& [processor, handler] : std::exchange(entries, {}))
            processor->Unsubscribe(handler);
    }

private:
    void Add(IServerDataProcessor& processor, const Handler& handler) {
        processor.Subscribe(handler);
        entries.emplace_back(&processor, handler);
    }

    IServerDataSource& source;
    std::vector<std::pair<IServerDataProcessor*, Handler>> entries;
};
