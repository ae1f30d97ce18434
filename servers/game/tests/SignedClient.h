// A client that signs its requests and checks the signatures of the responses.
#pragma once

#include <gtest/gtest.h>

#include "engine/base/Json.h"
#include "engine/system/Hash.h"
#include "engine/system/WebRequest.h"
#include "servers/game/tests/Browser.h"

class SignedClient {
public:
    using Fields = std::vector<std::pair<std::string, std::string>>;
    explicit SignedClient(std::string url, std::string key = "key")
        : url(std::move(url)), key(std::move(key)) {}

    /// The response, or none when no valid one came.
    engine::Value Ask(std::string_view path, const Fields& fields = {}) {
        return Send(Prepare(path, fields));
    }
    /// The player's money, experience and vehicles, as the server tells them.
    engine::Value Profile() {
        revision = 0;  // as if it had none yet
        return Ask("/player/save", {{"data", "{}"}})["profile"]["data"];
    }
    /// Begins a session, and gets the player as the game does. The device's name stays from the first one on.
    bool Start() {
        token.clear();
        number = 0;
        revision = 0;
        const engine::Value response = Ask("/options/load", {{"SystemInfo", "{}"}});
        token = response["token"].ToText();
        device = response["device"].ToText(device);
        player = response["playerId"].ToLong();
        return !token.empty() && !Profile().IsNone();
    }

    /// One that can be sent several times.
    struct Prepared {
        std::string path, body, signature;
    };
    Prepared Prepare(std::string_view path, const Fields& fields) {
        engine::WebForm form;
        for (const auto& [name, value] : fields)
            form.Add(name, value);
        form.Add("device", device);
        if (!token.empty()) form.Add("token", token);
        form.Add("requestNum", std::to_string(++number));
        form.Add("revision", std::to_string(revision));
        const std::string body = form.Encoded();
        return {std::string(path), body, engine::Sha512(key + body)};
    }
    /// The game opens a web page in the player's browser. Returns what it shows.
    const std::string& OpenPage(std::string_view path) {
        browser.Open(url + std::string(path) +
                     "?token=" + std::string(Ask("/player/pageToken")["token"].ToText()));
        return browser.page;
    }
    /// Then he submits a form there.
    const std::string& SubmitPage(std::string_view path, const Fields& fields) {
        OpenPage(path);
        browser.Submit(fields);
        return browser.page;
    }
    /// As another server asks: without a signature. The page is empty when none came.
    std::string AskOpenly(std::string_view path, const Fields& fields) {
        engine::WebForm form;
        for (const auto& [name, value] : fields)
            form.Add(name, value);
        auto request = engine::WebRequest::Post(url + std::string(path), form);
        request.Send();
        while (!request.IsDone())
            engine::WaitForWeb(1);
        status = request.Status();
        return request.Body();
    }
    engine::Value Send(const Prepared& prepared) {
        auto request =
            engine::WebRequest::Post(url + prepared.path, prepared.body, "application/x-www-form-urlencoded");
        request.SetHeader("X-SIGNATURE", prepared.signature);
        request.Send();
        while (!request.IsDone())
            engine::WaitForWeb(1);
        status = request.Status();
        if (request.HasFailed()) return {};
        EXPECT_EQ(request.Header("X-SIGNATURE"), engine::Sha512(key + prepared.signature + request.Body()));
        const engine::Value response = engine::ParseJson(request.Body());
        revision = std::max(revision, response["revision"].ToLong());
        return response;
    }

    std::string url, key, token, device;
    Browser browser;
    std::int64_t player = 0;
    std::int64_t revision = 0;  // that it knows; each response brings what has changed since then
    int number = 0, status = 0;
};
