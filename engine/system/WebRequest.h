// Requests to web servers, http and https. They run beside the game: no frame waits for a name, a server or a
// disk, however many run at once.
//
//     auto request = WebRequest::Post(url, form);
//     request.SetHeader("X-SIGNATURE", Sha512(key + form.Encoded()));
//     request.Send();
//     co_await Until([&] { return request.IsDone(); });
//     if (!request.HasFailed()) Read(request.Body());
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

/// Percent-encodes everything but letters, digits and "-._~": for one part of an address.
std::string UrlEncode(std::string_view text);
/// Undoes that; "+" reads as a blank, as forms write it. What is no code stays as it is.
std::string UrlDecode(std::string_view text);

/// Fields of a form, sent in the order in which they were added. A name may come several times.
class WebForm {
public:
    using Field = std::pair<std::string, std::string>;
    void Add(std::string_view name, std::string_view value) { fields.emplace_back(name, value); }
    const std::vector<Field>& Fields() const { return fields; }
    /// The very bytes that a request sends, so that they can be signed.
    std::string Encoded() const;

private:
    std::vector<Field> fields;
};

/// One part of a multipart request. With a file name it is sent as a file.
struct WebPart {
    std::string name, content;
    std::string fileName = {}, contentType = {};
};

/// One request: make it, send it, ask each frame whether it is done, read the answer. Letting go of it at any
/// time ends it.
class WebRequest {
public:
    static WebRequest Get(std::string_view url);
    static WebRequest Post(std::string_view url, const WebForm& form);
    static WebRequest Post(std::string_view url, std::string body, std::string_view contentType);
    static WebRequest Post(std::string_view url, std::vector<WebPart> parts);

    WebRequest();  // one that is nothing yet and does nothing
    WebRequest(WebRequest&&) noexcept;
    WebRequest& operator=(WebRequest&&) noexcept;
    ~WebRequest();

    // --- Before it is sent
    /// Replaces an earlier header of that name. Throws when a line break would smuggle in another.
    void SetHeader(std::string_view name, std::string_view value);
    /// The body of a good answer goes to this file, which appears, or is replaced, once it is whole.
    void SaveTo(std::string_view file);
    /// The most seconds until the server is reached (at first 15), and without a byte in either direction
    /// after that (at first 30).
    void SetTimeouts(double connect, double silence);

    void Send();
    const std::string& Url() const;

    // --- On its way
    bool IsDone() const;
    /// Of the answer's body, so far.
    std::int64_t BytesReceived() const;

    // --- When it is done
    /// The HTTP status; 0 when no answer came.
    int Status() const;
    /// "HTTP/1.1 404 Not Found"
    const std::string& StatusLine() const;
    /// What went wrong, also when the server answered with an error; empty after a good answer.
    const std::string& Error() const;
    bool HasFailed() const { return !Error().empty(); }
    /// Whether it failed without a whole answer: no server, no time left, connection lost.
    bool IsNetworkError() const;
    const std::string& Body() const;
    /// The value of a header, whatever the case of its name; empty when there is none.
    std::string_view Header(std::string_view name) const;
    const std::vector<std::pair<std::string, std::string>>& Headers() const;

private:
    friend class WebWorker;
    struct Transfer;
    explicit WebRequest(std::string_view url);
    const Transfer& Response() const;

    std::shared_ptr<Transfer> transfer;
};

/// Waits until one of the running requests is done, none runs, or this time has passed. For programs without
/// a window and for worlds that are stepped faster than real time; others only ask IsDone.
void WaitForWeb(double seconds);

}  // namespace engine
