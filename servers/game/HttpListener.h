// The server's ear: plain HTTP on one port.
#pragma once

#include <functional>
#include <memory>
#include <string>

class HttpListener {
public:
    struct Question {
        std::string method, path;  // "POST", "/player/save"
        std::string query;         // what stands behind "?", encoded
        std::string body;
        std::string signature;  // the header X-SIGNATURE
    };
    struct Answer {
        int status = 200;
        std::string body;
        std::string contentType = "application/json; charset=utf-8";
        std::string signature = {};
    };
    /// Called on several threads at a time.
    using Handler = std::function<Answer(const Question&)>;

    /// Listens from now on. Port 0 takes a free one. An engine::Error when that can't be.
    HttpListener(const std::string& address, int port, Handler handler);
    /// Lets running calls end.
    ~HttpListener();
    int Port() const { return port; }

private:
    struct Server;
    std::unique_ptr<Server> server;
    int port = 0;
};
