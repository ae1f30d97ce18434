#include "servers/game/HttpListener.h"

#include <httplib.h>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Object.h"

namespace {

constexpr std::size_t kMostBytes = 8 << 20;  // of a question
constexpr int kSilenceSeconds = 10;

std::string QueryOf(const httplib::Request& request) {
    const std::size_t mark = request.target.find('?');
    return mark == std::string::npos ? "" : request.target.substr(mark + 1);
}

}  // namespace

struct HttpListener::Server {
    httplib::Server http;
    std::thread thread;
    Handler handler;

    void Answer(const httplib::Request& request, std::string body, httplib::Response& response) const {
        HttpListener::Answer answer;
        try {
            answer = handler({request.method, request.path, QueryOf(request), std::move(body),
                              request.get_header_value("X-SIGNATURE")});
        } catch (...) {
            engine::LogCurrentException("answering a request");
            answer = {500, "{\"status\":0}"};
        }
        response.status = answer.status;
        if (!answer.signature.empty()) response.set_header("X-SIGNATURE", answer.signature);
        response.set_header("Cache-Control", "no-store");
        response.set_content(answer.body, answer.contentType);
    }
};

HttpListener::HttpListener(const std::string& address, int wanted, Handler handler)
    : server(std::make_unique<Server>()) {
    httplib::Server& http = server->http;
    server->handler = std::move(handler);
    // Without this a second server could share the port, and the players.
    http.set_socket_options([](socket_t socket) {
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof(yes));
    });
    http.set_payload_max_length(kMostBytes);
    http.set_read_timeout(kSilenceSeconds);
    http.set_write_timeout(kSilenceSeconds);
    http.set_tcp_nodelay(true);
    http.set_keep_alive_max_count(1);  // kept connections would hold up the end
    http.Get(".*", [this](const httplib::Request& request, httplib::Response& response) {
        server->Answer(request, "", response);
    });
    // The body as it came: it is signed, and longer than what the library would take apart itself.
    http.Post(".*", [this](const httplib::Request& request, httplib::Response& response,
                           const httplib::ContentReader& read) {
        std::string body;
        const bool isWhole = read([&body](const char* bytes, std::size_t size) {
            body.append(bytes, size);
            return true;
        });
        if (isWhole) server->Answer(request, std::move(body), response);
    });

    port = wanted == 0 ? http.bind_to_any_port(address) : http.bind_to_port(address, wanted) ? wanted : -1;
    if (port <= 0) throw engine::Error(engine::Format("can't listen at {0}:{1}", address, wanted));
    server->thread = std::thread([this] { server->http.listen_after_bind(); });
    while (!http.is_running())
        std::this_thread::yield();
}

HttpListener::~HttpListener() {
    server->http.stop();
    server->thread.join();
}
