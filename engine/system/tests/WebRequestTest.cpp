/*
 * Runs WebRequest against servers that live in the test process, and checks both what goes over
 * the wire and what the request reports afterwards. A test gives TestServer a handler that
 * answers, stays silent or breaks off, then sets up a request, sends it and waits for IsDone
 * before it reads the status, body or error. Variables that a handler writes are declared before
 * their server, so they outlive it.
 */
#include <gmock/gmock.h>

#include "engine/base/Object.h"
#include "engine/system/Files.h"
#include "engine/system/WebRequest.h"
#include "engine/system/tests/ScopedSetting.h"
#include "engine/system/tests/TestServer.h"

namespace engine {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;
using Client = TestServer::Client;

// Blocks until the request has ended, well or badly. One WaitForWeb may return earlier, hence the
// loop.
void Finish(WebRequest& request) {
    request.Send();
    while (!request.IsDone())
        WaitForWeb(10);
}

TEST(WebRequest, SendsAFormExactlyAsItIsEncodedForSigning) {
    std::string received;
    TestServer server([&](Client& client) {
        received = client.request;
        client.Answer(200, "{\"status\":1}", "x-signature: abc\r\nX-Empty:\r\n");
    });
    WebForm form;
    form.Add("events[]", "/battle/start");
    form.Add("events[]", "a=b&c d+é\n~");
    form.Add("empty", "");
    auto request = WebRequest::Post(server.Url("/options/load"), form);
    // Header names ignore case, so the next call replaces this value, which must not reach the
    // server.
    request.SetHeader("X-SIGNATURE", "first");
    request.SetHeader("x-signature", "second");
    Finish(request);

    EXPECT_THAT(received, testing::StartsWith("POST /options/load HTTP/1.1\r\n"));
    EXPECT_THAT(received, testing::EndsWith("\r\n\r\n" + form.Encoded()));
    EXPECT_THAT(received, HasSubstr("Content-Type: application/x-www-form-urlencoded\r\n"));
    EXPECT_THAT(received, HasSubstr("x-signature: second\r\n"));
    EXPECT_THAT(received, Not(HasSubstr("first")));
    // A space becomes %20 and not +, both bytes of é are escaped (C3 A9), repeated keys keep their
    // order, and an empty value still leaves "empty=".
    EXPECT_EQ(form.Encoded(),
              "events%5B%5D=%2Fbattle%2Fstart&events%5B%5D=a%3Db%26c%20d%2B%C3%A9%0A~&empty=");
    EXPECT_EQ(UrlEncode("a b?Ж~"), "a%20b%3F%D0%96~");
    // Decoding does turn a bare + into a space, while broken escapes such as %zz and the cut-off
    // %4 are kept as they are.
    EXPECT_EQ(UrlDecode("a%3Db%26c%20d%2B%C3%A9%0A~+%zz%4"), "a=b&c d+é\n~ %zz%4");

    EXPECT_EQ(request.Status(), 200);
    EXPECT_EQ(request.StatusLine(), "HTTP/1.1 200 Status");
    EXPECT_EQ(request.Body(), "{\"status\":1}");
    EXPECT_EQ(request.Header("X-SIGNATURE"), "abc");
    EXPECT_EQ(request.Header("X-None"), "");
    EXPECT_FALSE(request.HasFailed());
}

TEST(WebRequest, ReachesAServerInTheHouseWhateverProxyTheSystemHas) {
    // A request that went through this proxy would end with "no such host", so the body shows
    // which way it took.
    TestServer proxy([](Client& client) { client.Answer(503, "no such host"); });
    const ScopedSetting forHttp("http_proxy", proxy.Url()), forAll("all_proxy", proxy.Url());
    TestServer server([](Client& client) { client.Answer(200, "welcome"); });
    auto request = WebRequest::Get(server.Url());
    Finish(request);
    EXPECT_EQ(request.Body(), "welcome");
}

TEST(WebRequest, SendsRawBodiesAndFiles) {
    std::string received;
    TestServer server([&](Client& client) {
        received = client.request;
        client.Answer(200, "");
    });
    auto raw = WebRequest::Post(server.Url(), "{\"a\":\"\xC3\xA9\"}", "application/json");
    Finish(raw);
    EXPECT_THAT(received, HasSubstr("Content-Type: application/json\r\n"));
    EXPECT_THAT(received, testing::EndsWith("\r\n\r\n{\"a\":\"\xC3\xA9\"}"));

    // The length is given because of the null byte inside: without it the string would end after 4
    // bytes and not 7.
    const std::string picture("\x89PNG\0\r\n", 7);
    auto parts =
        WebRequest::Post(server.Url(), {{"title", "Tank"}, {"photo", picture, "tank.png", "image/png"}});
    Finish(parts);
    EXPECT_THAT(received, HasSubstr("name=\"title\"\r\n\r\nTank\r\n"));
    EXPECT_THAT(
        received,
        HasSubstr("name=\"photo\"; filename=\"tank.png\"\r\nContent-Type: image/png\r\n\r\n" + picture));
}

TEST(WebRequest, TellsHttpErrorsFromNetworkErrors) {
    // A status of 0 means that no valid status line arrived. The error is a part of the expected
    // message, so an empty one accepts any text, whereas the body must match exactly.
    struct Case {
        std::string name;
        std::function<void(Client&)> server;
        int status;
        bool isNetworkError;
        std::string error, body;
    };
    const std::string kGood = "HTTP/1.1 200 OK\r\n";
    // A promise of 9 bytes with only the 4 of "half" sent leaves 5, which the message must name.
    // With a promise of 4, the surplus of "half and more" is dropped and the request succeeds.
    const std::vector<Case> cases = {
        {"an error page", [](Client& c) { c.Answer(503, "later"); }, 503, false, "HTTP/1.1 503 Status",
         "later"},
        {"silence", [](Client& c) { c.Hold(); }, 0, true, "stopped responding", ""},
        {"half a header", [&](Client& c) { c.Send(kGood + "Conten"), c.Hold(); }, 200, true,
         "stopped responding", ""},
        {"half a body, then silence",
         [&](Client& c) { c.Send(kGood + "Content-Length: 9\r\n\r\nhalf"), c.Hold(); }, 200, true,
         "stopped responding", "half"},
        {"half a body, then the end", [&](Client& c) { c.Send(kGood + "Content-Length: 9\r\n\r\nhalf"); },
         200, true, "5 bytes ", "half"},
        {"a broken chunk", [&](Client& c) { c.Send(kGood + "Transfer-Encoding: chunked\r\n\r\nzz\r\n"); },
         200, true, "", ""},
        {"more than it says", [&](Client& c) { c.Send(kGood + "Content-Length: 4\r\n\r\nhalf and more"); },
         200, false, "", "half"},
        {"a reset", [](Client& c) { c.Reset(); }, 0, true, "", ""},
        {"an end without a word", [](Client&) {}, 0, true, "Empty reply", ""},
        {"no HTTP", [](Client& c) { c.Send("220 mail ready\r\n"); }, 0, true, "", ""},
        {"redirects in a circle", [](Client& c) { c.Answer(302, "", "Location: /\r\n"); }, 302, true,
         "redirects", ""},
        {"a redirect to a file", [](Client& c) { c.Answer(302, "", "Location: file:///etc/passwd\r\n"); },
         302, true, "file", ""},
        {"a body without end",
         [&](Client& c) {
             c.Send(kGood + "\r\n");
             const std::string bytes(1 << 20, 'x');
             // Ends when Send fails because the client has given up. Without a size limit in
             // WebRequest it would run on.
             while (c.Send(bytes))
                 continue;
         },
         200, true, "too large", ""},
    };
    // All at once, so that the silent ones cost one wait. It is long enough for a busy machine.
    std::list<TestServer> servers;
    // A list never relocates its elements, so running servers stay where they are. Declared after
    // them, the requests are destroyed first.
    std::list<WebRequest> requests;
    for (const Case& one : cases) {
        requests.push_back(WebRequest::Get(servers.emplace_back(one.server).Url()));
        // Rows that wait for silence get 1 as the second limit; the others keep 30, so that a slow
        // machine doesn't turn them into timeouts.
        requests.back().SetTimeouts(30, one.error == "stopped responding" ? 1 : 30);
        requests.back().Send();
    }
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.name);
        // It may still be under way when it leaves the list, so a move must neither cancel it nor
        // lose its result.
        const WebRequest request = std::move(requests.front());
        requests.pop_front();
        while (!request.IsDone())
            WaitForWeb(10);
        EXPECT_EQ(request.Status(), expected.status);
        EXPECT_EQ(request.IsNetworkError(), expected.isNetworkError);
        EXPECT_THAT(request.Error(), HasSubstr(expected.error));
        // Failure is the wider notion: the 503 fails without a network error, and the endless body
        // fails despite its status 200.
        EXPECT_EQ(request.HasFailed(), expected.isNetworkError || expected.status != 200);
        EXPECT_EQ(request.Body(), expected.body);
    }

    // These can't lead to an HTTP answer; names under .invalid, for one, are reserved and don't
    // resolve. Each request must still end, or Finish would loop for ever, and must give a reason.
    for (const std::string url :
         {"http://127.0.0.1:1/", "file:///etc/passwd", "http://no.such.host.invalid/", "", "http://a b/"}) {
        SCOPED_TRACE(url);
        auto request = WebRequest::Get(url);
        Finish(request);
        EXPECT_TRUE(request.IsNetworkError());
        EXPECT_NE(request.Error(), "");
    }
}

TEST(WebRequest, FollowsRedirectsOfAGetUnlessToldToStop) {
    TestServer server([](Client& client) {
        if (client.Path() == "/new") return client.Answer(200, "here");
        client.Answer(302, "moved", "Location: /new\r\nX-Old: 1\r\n");
    });
    auto get = WebRequest::Get(server.Url("/old"));
    Finish(get);
    EXPECT_EQ(get.Body(), "here");
    // The headers are those of the last response, so nothing of the 302 shows through.
    EXPECT_EQ(get.Header("X-Old"), "");

    auto stopped = WebRequest::Get(server.Url("/old"));
    stopped.StopAtRedirects();
    // A POST stops at the redirect without being told to. The 302 then counts as a failure, but
    // not as a network error.
    auto post = WebRequest::Post(server.Url("/old"), WebForm());
    for (WebRequest* request : {&stopped, &post}) {
        Finish(*request);
        EXPECT_EQ(request->Status(), 302);
        EXPECT_EQ(request->Header("Location"), "/new");
        EXPECT_TRUE(request->HasFailed());
        EXPECT_FALSE(request->IsNetworkError());
    }
}

TEST(WebRequest, SavesOnlyCompleteDownloads) {
    const TemporaryFolder folder;
    const std::string file = JoinPath(folder.Path(), "bundle");
    const std::string bytes(3'000'000, 'b');
    TestServer server([&](Client& client) {
        if (client.Path() == "/good") client.Answer(200, bytes);
        if (client.Path() == "/empty") client.Answer(200, "");
        if (client.Path() == "/missing") client.Answer(404, "no such bundle");
        if (client.Path() == "/half") client.Send("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
    });
    const auto load = [&](std::string_view path) {
        auto request = WebRequest::Get(server.Url(path));
        request.SaveTo(file);
        Finish(request);
        return request;
    };
    // The failures come first, while no file exists, to prove that neither a broken transfer nor
    // an error page creates one. The text of the 404 is in Body() in spite of SaveTo.
    EXPECT_TRUE(load("/half").IsNetworkError());
    EXPECT_EQ(load("/missing").Body(), "no such bundle");
    EXPECT_THAT(FilesBelow(folder.Path()), IsEmpty());

    const auto good = load("/good");
    EXPECT_FALSE(good.HasFailed()) << good.Error();
    EXPECT_EQ(good.BytesReceived(), 3'000'000);
    EXPECT_THAT(good.Body(), IsEmpty());
    // A failed download leaves the file of an earlier good one untouched.
    EXPECT_TRUE(load("/half").HasFailed());
    EXPECT_TRUE(ReadFile(file) == bytes);
    // An empty answer is a complete download too, so it replaces the 3,000,000 bytes with a file
    // of size 0.
    EXPECT_FALSE(load("/empty").HasFailed());
    EXPECT_EQ(FileSize(file), 0);
    EXPECT_THAT(FilesBelow(folder.Path()), testing::ElementsAre("bundle"));

    // The folder "none" doesn't exist. That is a local error, so the message names the path and
    // IsNetworkError stays false.
    auto nowhere = WebRequest::Get(server.Url("/good"));
    nowhere.SaveTo(JoinPath(folder.Path(), "none/bundle"));
    Finish(nowhere);
    EXPECT_THAT(nowhere.Error(), HasSubstr("none/bundle: No such file"));
    EXPECT_FALSE(nowhere.IsNetworkError());
}

TEST(WebRequest, ManyRunConcurrentlyAndAStalledOneBlocksNoOther) {
    TestServer server([](Client& client) {
        if (client.Path() == "/silent") return client.Hold();
        client.Answer(200, client.Path());
    });
    // Sent before the others and never answered: if requests waited in line, the 50 after it
    // couldn't finish.
    auto silent = WebRequest::Get(server.Url("/silent"));
    silent.Send();
    // Growing the vector relocates requests that are already under way, and they must go on
    // working.
    std::vector<WebRequest> requests;
    for (int i = 0; i < 50; ++i) {
        requests.push_back(WebRequest::Get(server.Url("/" + std::to_string(i))));
        requests.back().Send();
    }
    for (int i = 0; i < 50; ++i) {
        WebRequest& request = requests[static_cast<std::size_t>(i)];
        while (!request.IsDone())
            WaitForWeb(10);
        // The server answers with the path it was asked for, so mixed-up responses would show
        // here.
        EXPECT_EQ(request.Body(), "/" + std::to_string(i));
    }
    EXPECT_FALSE(silent.IsDone());
    EXPECT_EQ(silent.Status(), 0);
}

TEST(WebRequest, DestructionCancelsItAndTheNextCanSaveToTheSameFile) {
    const TemporaryFolder folder;
    const std::string file = JoinPath(folder.Path(), "bundle");
    TestServer server([](Client& client) {
        if (client.Path() == "/good") return client.Answer(200, "whole");
        client.Send("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
        client.Hold();  // returns when the client has gone
    });
    WebRequest request;
    for (int i = 0; i < 20; ++i) {
        request = WebRequest::Get(server.Url("/slow"));
        request.SaveTo(file);
        request.Send();
        // Odd rounds wait for the first bytes and are cancelled in mid-download, even ones right
        // after Send. Nothing here calls WaitForWeb, so the count must rise without this thread's
        // help.
        while (i % 2 && request.BytesReceived() == 0)
            std::this_thread::yield();
    }
    // Round 19 was odd, so this replaces a download that has already received bytes for the same
    // file.
    request = WebRequest::Get(server.Url("/good"));
    request.SaveTo(file);
    Finish(request);
    EXPECT_FALSE(request.HasFailed()) << request.Error();
    EXPECT_EQ(ReadFile(file), "whole");
    EXPECT_THAT(FilesBelow(folder.Path()), testing::ElementsAre("bundle"));
}

TEST(WebRequest, RejectsHeaderInjection) {
    auto request = WebRequest::Get("http://127.0.0.1/");
    // A line break ends a header line, so this value would add a second header. SetHeader throws
    // at once, for a bad name as well as for a bad value.
    EXPECT_THROW(request.SetHeader("X-Name", "a\r\nX-Other: b"), Error);
    EXPECT_THROW(request.SetHeader("X: a\nY", "b"), Error);
}

}  // namespace
}  // namespace engine
