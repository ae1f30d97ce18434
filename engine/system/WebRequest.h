// Asynchronous HTTP and HTTPS requests. No frame ever blocks on DNS, a server or the disk, however many run
// at once.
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

/// Percent-encodes everything but letters, digits and "-._~": for one URL component.
std::string UrlEncode(std::string_view text);
/// The inverse; "+" decodes to a space, as in forms. Invalid escapes are kept.
std::string UrlDecode(std::string_view text);
/// Whether it is an absolute http or https URL.
bool IsWebUrl(std::string_view url);
/// "example.org" of "scheme://user@example.org:80/path", as a browser reads it; empty without a scheme.
std::string_view HostOf(std::string_view url);

/// Fields of a form, sent in the order in which they were added. A name may come several times.
class WebForm {
public:
    using Field = std::pair<std::string, std::string>;
    void Add(std::string_view name, std::string_view value) { fields.emplace_back(name, value); }
    const std::vector<Field>& Fields() const { return fields; }
    /// The exact bytes that a request sends, so that they can be signed.
    std::string Encoded() const;

private:
    std::vector<Field> fields;
};

/// One part of a multipart request. With a file name it is sent as a file.
struct WebPart {
    std::string name, content;
    std::string fileName = {}, contentType = {};
};

/// One request: create it, send it, poll it each frame, read the response. Destroying it cancels it.
class WebRequest {
public:
    static WebRequest Get(std::string_view url);
    static WebRequest Post(std::string_view url, const WebForm& form);
    static WebRequest Post(std::string_view url, std::string body, std::string_view contentType);
    static WebRequest Post(std::string_view url, std::vector<WebPart> parts);

    WebRequest();  // an empty request that does nothing
    WebRequest(WebRequest&&) noexcept;
    WebRequest& operator=(WebRequest&&) noexcept;
    ~WebRequest();

    // --- Before it is sent
    /// Replaces an earlier header of that name. Throws on line breaks, which would allow header injection.
    void SetHeader(std::string_view name, std::string_view value);
    /// Streams a successful response's body to this file, which is replaced atomically when the download
    /// completes.
    void SaveTo(std::string_view file);
    /// A redirect is the response then. By default, a GET follows it.
    void StopAtRedirects();
    /// The connect timeout (15 s by default) and the inactivity timeout after that (30 s by default).
    void SetTimeouts(double connect, double idle);

    void Send();
    const std::string& Url() const;

    // --- While it runs
    bool IsDone() const;
    /// Of the response body, so far.
    std::int64_t BytesReceived() const;

    // --- When it is done
    /// The HTTP status; 0 when there was no response.
    int Status() const;
    /// "HTTP/1.1 404 Not Found"
    const std::string& StatusLine() const;
    /// What went wrong, including HTTP error statuses; empty on success.
    const std::string& Error() const;
    bool HasFailed() const { return !Error().empty(); }
    /// Whether it failed without a complete response: unreachable, timed out or connection lost.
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

/// Blocks until a running request is done, none runs, or this time has passed. For programs without a window
/// and for worlds that are stepped faster than real time; others poll IsDone. In lockstep the time holds for each request.
void WaitForWeb(double seconds);

}  // namespace engine
