// An event-driven HTTP server on one port. One thread serves all connections, so idle and slow ones hold up nobody.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "servers/game/Http.h"

class HttpListener {
public:
    /// Sends the response. Call it once, from any thread, while the listener exists.
    using Respond = std::function<void(HttpResponse)>;
    /// Runs on the listener's thread and must not block.
    using Handler = std::function<void(HttpRequest, Respond)>;

    // Larger requests get 413; bodies are never decompressed.
    static constexpr std::size_t kMaxBodyBytes = 1 << 20;

    /// Listens from now on. Port 0 takes a free one. Throws an engine::Error when the address is not available.
    HttpListener(const std::string& address, int port, Handler handler);
    ~HttpListener();
    /// After this the handler is not called any more, and responses are dropped.
    void Stop();
    int Port() const;

private:
    class Server;
    std::unique_ptr<Server> server;
};
