// The parts of HTTP messages that the server uses.
#pragma once

#include <string>

struct HttpRequest {
    std::string method, path;  // "POST", "/player/save"; the path is still percent-encoded
    std::string query;         // what follows "?", encoded
    std::string contentType, body;
    std::string host;       // the header Host: where the client reaches this server
    std::string signature;  // the header X-SIGNATURE
};

struct HttpResponse {
    int status = 200;
    std::string body;
    std::string contentType = "application/json; charset=utf-8";
    std::string signature = {};
};
