// A web server on this machine that answers exactly what a test wants, also what no good server would.
#pragma once

#include <arpa/inet.h>
#include <atomic>
#include <functional>
#include <list>
#include <mutex>
#include <netinet/in.h>
#include <poll.h>
#include <string>
#include <string_view>
#include <strings.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace engine {

class TestServer {
public:
    /// One client and what it asked: the whole request as it came.
    class Client {
    public:
        std::string request;

        /// The part after the method: "/path?query".
        std::string Path() const {
            const std::size_t begin = request.find(' ') + 1;
            return request.substr(begin, request.find(' ', begin) - begin);
        }
        std::string Body() const { return request.substr(request.find("\r\n\r\n") + 4); }
        /// Sends these bytes as they are; false when the client has gone.
        bool Send(std::string_view bytes) {
            while (!bytes.empty()) {
                const ssize_t sent = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
                if (sent <= 0) return false;
                bytes.remove_prefix(static_cast<std::size_t>(sent));
            }
            return true;
        }
        void Answer(int status, std::string_view body, std::string_view headers = "") {
            Send("HTTP/1.1 " + std::to_string(status) + " Status\r\nConnection: close\r\nContent-Length: " +
                 std::to_string(body.size()) + "\r\n" + std::string(headers) + "\r\n" + std::string(body));
        }
        /// Keeps the connection until the client or the server ends it.
        void Hold() const {
            char byte;
            while (recv(socket, &byte, 1, 0) > 0)
                continue;
        }
        /// Ends the connection as a broken network does.
        void Reset() const {
            const linger now{1, 0};
            setsockopt(socket, SOL_SOCKET, SO_LINGER, &now, sizeof(now));
        }

    private:
        friend class TestServer;
        int socket = -1;
    };
    /// Called for each request, on a thread of its own; the connection ends with the call.
    using Handler = std::function<void(Client&)>;

    explicit TestServer(Handler handler) : handler(std::move(handler)) {
        listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof(address);
        if (bind(listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(listener, 64) != 0) {
            std::abort();
        }
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        threads.emplace_back([this] { Accept(); });
    }
    ~TestServer() {
        shutdown(listener, SHUT_RDWR);
        threads.front().join();
        {
            const std::scoped_lock lock(mutex);
            for (const int client : open)
                shutdown(client, SHUT_RDWR);
        }
        threads.pop_front();
        for (auto& thread : threads)
            thread.join();
        close(listener);
    }

    int Port() const { return port; }
    std::string Url(std::string_view path = "/") const {
        return "http://127.0.0.1:" + std::to_string(port) + std::string(path);
    }

private:
    void Accept() {
        for (;;) {
            Client client;
            client.socket = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
            if (client.socket < 0) return;
            const std::scoped_lock lock(mutex);
            open.push_back(client.socket);
            threads.emplace_back([this, client]() mutable {
                if (Receive(client)) handler(client);
                const std::scoped_lock lock(mutex);
                open.remove(client.socket);
                close(client.socket);
            });
        }
    }

    static bool Receive(Client& client) {
        std::size_t whole = std::string::npos;
        char bytes[65536];
        while (client.request.size() < whole) {
            const ssize_t got = recv(client.socket, bytes, sizeof(bytes), 0);
            if (got <= 0) return false;
            client.request.append(bytes, static_cast<std::size_t>(got));
            const std::size_t end = client.request.find("\r\n\r\n");
            if (whole != std::string::npos || end == std::string::npos) continue;
            whole = end + 4;
            const char* length = strcasestr(client.request.c_str(), "\r\nContent-Length:");
            if (length) whole += std::stoul(length + 17);
        }
        return true;
    }

    Handler handler;
    int listener = -1;
    int port = 0;
    std::mutex mutex;
    std::list<int> open;
    std::list<std::thread> threads;  // the first one accepts
};

}  // namespace engine
