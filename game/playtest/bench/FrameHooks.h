#pragma once

#include <functional>

#include "game/playtest/Client.h"

namespace playtest {

/// Calls two functions around each frame of a client, for as long as it lives.
class FrameHooks {
public:
    FrameHooks(Client& client, std::function<void()> before, std::function<void()> after)
        : client(client), before(std::move(before)), after(std::move(after)) {
        client.BeforeFrame.Add(this, &FrameHooks::Before);
        client.AfterFrame.Add(this, &FrameHooks::After);
    }
    FrameHooks(const FrameHooks&) = delete;
    ~FrameHooks() {
        client.BeforeFrame.Remove(this, &FrameHooks::Before);
        client.AfterFrame.Remove(this, &FrameHooks::After);
    }

private:
    void Before() { before(); }
    void After() { after(); }

    Client& client;
    std::function<void()> before, after;
};

}  // namespace playtest
