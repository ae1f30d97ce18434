/*
 * Accepts connections and serves requests on them, one after another, from a single thread with an
 * Asio event loop. A connection goes through Read, ReadBody if there is a body, OnRead and Write,
 * and then back to Read or to Close. The handler may respond from another thread; its response is
 * posted to the loop, which finds the connection by its id. Each stage that can wait has a
 * deadline, and a timer closes the connections that are past theirs, so the stages need no timers
 * of their own.
 */
#include "servers/game/HttpListener.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <optional>
#include <thread>
#include <utility>
// Asio needs <utility> before it.
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "game/server/StartFailure.h"

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::ip::tcp;
using boost::system::error_code;
using Clock = std::chrono::steady_clock;

namespace {

constexpr std::size_t kMaxConnections = 900;        // within the usual limit of 1024 open files
constexpr std::size_t kMaxBufferBytes = 16 * 1024;  // bounds headers, chunk headers and trailers
constexpr std::uint64_t kLongBodyBytes = 64 * 1024;
constexpr int kMaxLongBodies = 64;                 // of all connections, since they are in memory
constexpr std::chrono::seconds kTimeout(15);       // for a whole request or response, however it trickles
constexpr std::chrono::seconds kLongestWork(120);  // until the handler responds
constexpr std::chrono::seconds kSweepInterval(1);

struct Connection {
    Connection(std::uint64_t id, tcp::socket socket) : id(id), socket(std::move(socket)) {
        // The client may be gone already; the error code keeps that from throwing. The member is
        // read through this, since the parameter of the same name has been moved from.
        error_code ignored;
        address = this->socket.remote_endpoint(ignored).address();
    }

    const std::uint64_t id;
    tcp::socket socket;
    asio::ip::address address;  // of the client
    boost::beast::flat_buffer buffer{kMaxBufferBytes};
    // A parser serves one message only, so each request builds a new one in place.
    std::optional<http::request_parser<http::string_body>> parser;
    // Kept here because the asynchronous write refers to it until it completes.
    http::response<http::string_body> response;
    bool keepAlive = false, hasLongBody = false;
    Clock::time_point deadline;
};

HttpRequest ToRequest(http::request<http::string_body> message) {
    const std::string target(message.target());
    // "/a?b=1" gives the path "/a" and the query "b=1". Without "?" the separator is the size of
    // the target, so the query is empty.
    const std::size_t separator = std::min(target.find('?'), target.size());
    return {.method = std::string(message.method_string()),
            .path = target.substr(0, separator),
            .query = target.substr(std::min(separator + 1, target.size())),
            .contentType = std::string(message[http::field::content_type]),
            .body = std::move(message.body()),
            .host = std::string(message[http::field::host]),
            .signature = std::string(message["X-SIGNATURE"]),
            .cookies = std::string(message[http::field::cookie]),
            .languages = std::string(message[http::field::accept_language])};
}

}  // namespace

/// Apart from construction and Stop, everything runs on its one thread.
class HttpListener::Server {
public:
    Server(const std::string& address, int wantedPort, Handler handler)
        : acceptor(io, {asio::ip::make_address(address), static_cast<unsigned short>(wantedPort)}),
          port(acceptor.local_endpoint().port()),
          handler(std::move(handler)) {
        // Started last, when all members exist. If the address can't be used, the acceptor has
        // thrown before and there is no thread to join.
        thread = std::thread([this] { Run(); });
    }

    void Stop() {
        // Makes run return without calling the handlers that still wait. A second Stop, as from
        // the destructor, finds nothing to join.
        io.stop();
        if (thread.joinable()) thread.join();
    }
    int Port() const { return port; }

private:
    using ConnectionPtr = std::shared_ptr<Connection>;

    /// Whatever fails, such as an allocation, ends one connection at most.
    template <class Step>
    void Try(const ConnectionPtr& connection, const Step& step) {
        try {
            step();
        } catch (...) {
            engine::LogCurrentException("serving a connection");
            Close(*connection);
        }
    }
    void Run() {
        // An exception that leaves run doesn't stop the context, so the loop can start accepting
        // and sweeping again and go on with the open connections.
        while (!io.stopped()) {
            try {
                error_code ignored;
                acceptor.cancel(ignored);  // an exception may have left it waiting
                Accept();
                Sweep();
                io.run();
            } catch (...) {
                engine::LogCurrentException("waiting for connections");
            }
        }
    }

    void Accept() {
        acceptor.async_accept([this](error_code error, tcp::socket socket) {
            // Run cancels the old accept before it starts a new one; going on here would leave two
            // chains of accepts.
            if (error == asio::error::operation_aborted) return;
            // With 900 connections open, one is closed before the new one is added, so the number
            // stays at 900. When descriptors run out, closing one lets a later accept succeed.
            if (error == asio::error::no_descriptors || connections.size() >= kMaxConnections)
                CloseLongestWaiting();
            if (!error) {
                socket.set_option(tcp::no_delay(true), error);
                ++lastId;
                const auto connection = std::make_shared<Connection>(lastId, std::move(socket));
                connections[lastId] = connection;
                ++connectionCounts[connection->address];
                Try(connection, [&] { Read(connection); });
            }
            Accept();
        });
    }

    void Read(const ConnectionPtr& connection) {
        // ReadBody doesn't renew this, so 15 seconds cover header and body together, and on a kept
        // connection also the idle time before the next request.
        connection->deadline = Clock::now() + kTimeout;
        connection->parser.emplace().body_limit(kMaxBodyBytes);
        connection->hasLongBody = false;
        // The header by itself: in a single read the parser overlooks a Content-Length above its limit.
        http::async_read_header(connection->socket, connection->buffer, *connection->parser,
                                [this, connection](error_code error, std::size_t) {
                                    Try(connection, [&] {
                                        // A request without a body is complete after its header
                                        // and skips ReadBody. Errors also go straight to OnRead,
                                        // which handles them in one place.
                                        error || connection->parser->is_done() ? OnRead(connection, error)
                                                                               : ReadBody(connection);
                                    });
                                });
    }

    void ReadBody(const ConnectionPtr& connection) {
        // A body without Content-Length, such as a chunked one, counts as the maximum of 1 MiB and
        // therefore as long.
        connection->hasLongBody =
            connection->parser->content_length().value_or(kMaxBodyBytes) > kLongBodyBytes;
        const auto hasLongBody = [](const auto& entry) { return entry.second->hasLongBody; };
        // The 65th long body costs one connection its place. That may be this very one: its read
        // below then ends with an error, and the second Close does nothing.
        if (std::ranges::count_if(connections, hasLongBody) > kMaxLongBodies)
            Close(*std::ranges::min_element(connections, {}, [&](const auto& entry) {
                       // False sorts before true, so connections with long bodies come first, and
                       // among them the one with the earliest deadline.
                       return std::pair(!hasLongBody(entry), entry.second->deadline);
                   })->second);
        connection->buffer.reserve(kMaxBufferBytes);  // it reads no more at once than fits
        http::async_read(connection->socket, connection->buffer, *connection->parser,
                         [this, connection](error_code error, std::size_t) {
                             Try(connection, [&] { OnRead(connection, error); });
                         });
    }

    void OnRead(const ConnectionPtr& connection, error_code error) {
        // False after any error, so the connection closes once the 413 is written, and the unread
        // rest of the body is never taken for a new request.
        connection->keepAlive = !error && connection->parser->keep_alive();
        if (error == http::error::body_limit)
            return Write(connection, {413, "The request is too large.", "text/plain"});
        if (error) return Close(*connection);
        connection->deadline = Clock::now() + kLongestWork;
        // Captures the id, not the connection: if that was closed while the handler worked, the id
        // is no longer in the map and the response is dropped. Ids count upwards, so a later
        // connection doesn't get it.
        handler(ToRequest(connection->parser->release()), [this, id = connection->id](HttpResponse response) {
            asio::post(io, [this, id, response = std::move(response)]() mutable {
                // Try gets a copy of the pointer, because a Close after an exception erases the
                // entry that holds the original.
                if (const auto open = connections.find(id); open != connections.end())
                    Try(ConnectionPtr(open->second), [&] { Write(open->second, std::move(response)); });
            });
        });
    }

    void Write(const ConnectionPtr& connection, HttpResponse response) {
        // The assignment also clears the headers of the previous response on this connection.
        auto& message = connection->response = {};
        message.result(static_cast<unsigned>(response.status));
        message.keep_alive(connection->keepAlive);
        message.set(http::field::content_type, response.contentType);
        message.set(http::field::cache_control, "no-store");
        if (!response.signature.empty()) message.set("X-SIGNATURE", response.signature);
        if (!response.location.empty()) message.set(http::field::location, response.location);
        if (!response.cookie.empty()) message.set(http::field::set_cookie, response.cookie);
        message.body() = std::move(response.body);
        // Sets Content-Length from the body, so it must follow the assignment of the body.
        message.prepare_payload();
        connection->deadline = Clock::now() + kTimeout;
        http::async_write(connection->socket, message, [this, connection](error_code error, std::size_t) {
            // The next Read keeps the buffer, which may already hold the start of another request.
            Try(connection, [&] { error || !connection->keepAlive ? Close(*connection) : Read(connection); });
        });
    }

    void Close(Connection& connection) {
        error_code ignored;
        connection.socket.close(ignored);
        // Closing the socket ends its pending operations with an error, and their handlers call
        // Close again. The second call erases nothing and returns here, so the address is not
        // counted down twice.
        if (connections.erase(std::uint64_t{connection.id}) == 0) return;
        const auto count = connectionCounts.find(connection.address);
        // It was not counted if memory ran out at that moment.
        if (count != connectionCounts.end() && --count->second == 0) connectionCounts.erase(count);
    }

    /// Makes room for a new connection: the address with the most gives one up, so that nobody keeps the others out.
    void CloseLongestWaiting() {
        const auto most =
            std::ranges::max_element(connectionCounts, {}, [](const auto& entry) { return entry.second; });
        // If one address has 5 connections and another has 1, those of the first sort before the
        // other, and the one with the earliest deadline goes.
        const auto oldest = std::ranges::min_element(connections, {}, [&](const auto& entry) {
            return std::pair(entry.second->address != most->first, entry.second->deadline);
        });
        // There may be no connection at all when other parts of the process have used up the
        // descriptors.
        if (oldest != connections.end()) Close(*oldest->second);
    }

    void Sweep() {
        const Clock::time_point now = Clock::now();
        for (auto next = connections.begin(); next != connections.end();) {
            // The iterator moves on first, since Close erases the entry it pointed to.
            Connection& connection = *next++->second;
            if (connection.deadline <= now) Close(connection);
        }
        sweepTimer.expires_after(kSweepInterval);
        // Setting the timer anew cancels the wait before it, which then arrives with an error and
        // ends there. So a restart by Run doesn't leave two sweeps.
        sweepTimer.async_wait([this](error_code error) {
            if (!error) Sweep();
        });
    }

    // Declared before the acceptor, the timer and the connections, which use it and so must be
    // destroyed first.
    asio::io_context io{1};
    tcp::acceptor acceptor;
    const int port;
    const Handler handler;
    asio::steady_timer sweepTimer{io};
    std::map<std::uint64_t, ConnectionPtr> connections;
    std::map<asio::ip::address, int> connectionCounts;  // none is 0
    std::uint64_t lastId = 0;
    std::thread thread;
};

HttpListener::HttpListener(const std::string& address, int port, Handler handler) {
    try {
        server = std::make_unique<Server>(address, port, std::move(handler));
    } catch (const boost::system::system_error& error) {
        // A taken port gets a kind of its own; the rest, including an address that can't be
        // parsed, is reported as Other with the system's message.
        const bool isInUse = error.code() == boost::system::errc::address_in_use;
        throw StartError(
            isInUse ? StartFailure::PortInUse : StartFailure::Other,
            engine::Format("can't listen at {0}:{1}: {2}", address, port, error.code().message()));
    }
}

HttpListener::~HttpListener() {
    Stop();
}

void HttpListener::Stop() {
    server->Stop();
}

int HttpListener::Port() const {
    return server->Port();
}
