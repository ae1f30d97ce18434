// The parts of HTTP messages that the server uses.
#pragma once

#include <string>

struct HttpRequest {
    std::string method, path;  // "POST", "/player/save"; the path is still percent-encoded
    std::string query;         // what follows "?", encoded
    std::string contentType, body;
    // Headers:
    std::string host;       // Host: where the client reaches this server
    std::string signature;  // X-SIGNATURE
    std::string cookies;    // Cookie: "name=value; name=value"
    std::string languages;  // Accept-Language: "de-AT,de;q=0.9,en;q=0.8"
};

struct HttpResponse {
    int status = 200;
    std::string body;
    std::string contentType = "application/json; charset=utf-8";
    std::string signature = {};
    std::string location = {};  // where a redirect leads
    std::string cookie = {};    // the header Set-Cookie
};
