/*
 * Sends HTTP requests through libcurl on one background thread, and encodes and takes apart URLs
 * and forms. A WebRequest gathers its settings in a shared Transfer; Send passes it to WebWorker,
 * whose thread runs it through Begin, the curl callbacks and Finish. The thread alone writes the
 * response until Finish sets isDone, and the response accessors return empty values before that.
 * The mutex guards queued, held, unfinished and hasFinished, while running belongs to the thread.
 * In lockstep mode a request starts only when Wait releases it.
 */
#include "engine/system/WebRequest.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstring>
#include <curl/curl.h>
#include <mutex>
#include <signal.h>
#include <thread>

#include "engine/base/Format.h"
#include "engine/base/Lockstep.h"
#include "engine/base/Object.h"
#include "engine/base/Text.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;

// An endless response must not fill the memory or the disk.
constexpr std::int64_t kMaxInMemory = 64 << 20;
// Widened before the shift, because 4 << 30 does not fit a 32-bit int.
constexpr std::int64_t kMaxInFile = std::int64_t(4) << 30;
constexpr long kMaxRedirects = 10;

bool IsUnreserved(unsigned char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
           std::strchr("-._~", c);
}
int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    return -1;
}

}  // namespace

std::string UrlEncode(std::string_view text) {
    std::string encoded;
    encoded.reserve(text.size());
    for (const char c : text) {
        // Unsigned, so that the shift gives an index from 0 to 15: byte 0xC3 becomes %C3, while a
        // negative char would index before the digits.
        const auto byte = static_cast<unsigned char>(c);
        // strchr also finds the null that ends its list, so a zero byte must be ruled out here to
        // become %00.
        if (byte != 0 && IsUnreserved(byte)) {
            encoded += c;
        } else {
            encoded += '%';
            encoded += "0123456789ABCDEF"[byte >> 4];
            encoded += "0123456789ABCDEF"[byte & 15];
        }
    }
    return encoded;
}

bool IsWebUrl(std::string_view url) {
    const std::size_t end = url.find("://");
    const std::string_view scheme = url.substr(0, end);
    return end != url.npos && end + 3 < url.size() &&
           (EqualsIgnoreCase(scheme, "http") || EqualsIgnoreCase(scheme, "https"));
}

std::string_view HostOf(std::string_view url) {
    const std::size_t scheme = url.find("://");
    if (scheme == url.npos) return {};
    url.remove_prefix(scheme + 3);
    // The path is cut off before the user is looked for, since a path may contain '@' too:
    // user:pw@host:80/a@b becomes user:pw@host:80, then host:80, then host.
    url = url.substr(0, url.find_first_of("/\\?#"));
    if (const std::size_t user = url.rfind('@'); user != url.npos) url.remove_prefix(user + 1);
    return url.substr(0, url.find(':'));
}

std::string UrlDecode(std::string_view text) {
    std::string decoded;
    decoded.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        // A '%' without two hex digits after it stays as it is, such as the one in "100%"; %41
        // becomes 4 * 16 + 1 = 65, the letter A.
        if (text[i] == '%' && i + 2 < text.size() && HexDigit(text[i + 1]) >= 0 &&
            HexDigit(text[i + 2]) >= 0) {
            decoded += static_cast<char>(HexDigit(text[i + 1]) * 16 + HexDigit(text[i + 2]));
            i += 2;
        } else {
            decoded += text[i] == '+' ? ' ' : text[i];
        }
    }
    return decoded;
}

std::string WebForm::Encoded() const {
    std::string body;
    for (const auto& [name, value] : fields) {
        if (!body.empty()) body += '&';
        // Encoding turns '&' and '=' inside a name or value into %26 and %3D, so those written
        // here are the only separators.
        body += UrlEncode(name) + "=" + UrlEncode(value);
    }
    return body;
}

/// Shared by the request and the worker. The first part is fixed once it is sent; the rest belongs to the
/// worker until `isDone`.
struct WebRequest::Transfer {
    std::string url, body, file;
    std::vector<WebPart> parts;
    std::vector<std::pair<std::string, std::string>> headers;
    bool isPost = false, followsRedirects = true;
    double connectTimeout = 15, idleTimeout = 30;
    bool isSent = false;

    // Atomic because both threads use them while the transfer runs: the owner sets isCancelled and
    // reads the other two.
    std::atomic<bool> isDone = false, isCancelled = false;
    std::atomic<std::int64_t> received = 0;

    int status = 0;
    std::string statusLine, error, response;
    std::vector<std::pair<std::string, std::string>> responseHeaders;
    bool isNetworkError = false;

    CURL* easy = nullptr;
    curl_slist* headerLines = nullptr;
    curl_mime* mime = nullptr;
    std::FILE* output = nullptr;
    char errorBuffer[CURL_ERROR_SIZE] = "";
    Clock::time_point lastActivity;
    curl_off_t bytesTransferred = 0;
};

/// One thread runs all transfers, so that neither a DNS lookup nor a handshake nor the disk costs a frame.
class WebWorker {
public:
    using Transfer = WebRequest::Transfer;

    static WebWorker& Get() {
        static WebWorker worker;
        return worker;
    }

    void Start(const std::shared_ptr<Transfer>& transfer) {
        const std::scoped_lock lock(mutex);
        Lockstep::IsOn() ? held.push_back(transfer) : HandOver(transfer);
    }

    void Cancel(Transfer& transfer) {
        transfer.isCancelled = true;
        curl_multi_wakeup(multi);
    }

    void Wait(double seconds) {
        const std::chrono::duration<double> limit(seconds);
        std::unique_lock lock(mutex);
        // In lockstep each request runs to its end before the next one starts, so they finish in
        // the order of Send unless a limit runs out. The limit holds for each: three requests may
        // take three times as long. wait_for gives the mutex up meanwhile, so that Finish can take
        // it.
        for (const auto& transfer : std::exchange(held, {})) {
            HandOver(transfer);
            finished.wait_for(lock, limit, [&] { return transfer->isDone.load(); });
        }
        // Returns at once when nothing is under way or something has finished since the last Wait,
        // even before this call.
        finished.wait_for(lock, limit, [&] { return unfinished == 0 || hasFinished; });
        hasFinished = false;
    }

private:
    WebWorker() {
        curl_global_init(CURL_GLOBAL_ALL);
        multi = curl_multi_init();
        thread = std::thread([this] { Run(); });
    }
    ~WebWorker() {
        // The flag comes before the wakeup, else the thread could sleep on for up to a minute.
        // curl is cleaned up only after the join, when the thread no longer uses it.
        isStopping = true;
        curl_multi_wakeup(multi);
        thread.join();
        curl_multi_cleanup(multi);
        curl_global_cleanup();
    }

    /// To the thread; the caller holds the mutex.
    void HandOver(const std::shared_ptr<Transfer>& transfer) {
        queued.push_back(transfer);
        ++unfinished;
        curl_multi_wakeup(multi);
    }

    void Run() {
        // Signals are the main thread's; a connection that breaks under a write must not end the program.
        sigset_t all;
        sigfillset(&all);
        pthread_sigmask(SIG_BLOCK, &all, nullptr);

        while (!isStopping) {
            std::vector<std::shared_ptr<Transfer>> starting;
            {
                const std::scoped_lock lock(mutex);
                starting.swap(queued);
            }
            // Cancelled transfers end before new ones begin, which may save to the same file.
            for (std::size_t i = running.size(); i-- > 0;) {
                // Goes backwards because Finish erases from running. A request cancelled while
                // still queued is begun below and ended here a round later.
                if (running[i]->isCancelled) Finish(i, "");
            }
            for (auto& transfer : starting)
                Begin(std::move(transfer));

            int count = 0;
            curl_multi_perform(multi, &count);
            while (const CURLMsg* message = curl_multi_info_read(multi, &count)) {
                // The result is read before Finish removes the handle, which makes the message
                // invalid.
                if (message->msg == CURLMSG_DONE) Finish(IndexOf(message->easy_handle), message->data.result);
            }
            TimeOutIdleTransfers();
            // 50 ms while something runs, so that idle transfers are noticed; with nothing
            // running, HandOver's wakeup ends the minute early. A wakeup sent before the poll
            // begins still counts.
            curl_multi_poll(multi, nullptr, 0, running.empty() ? 60'000 : 50, nullptr);
        }
        while (!running.empty())
            Finish(running.size() - 1, "the program is exiting");
    }

    std::size_t IndexOf(CURL* easy) const {
        // The handle must be in running, as there is no check for the end. Begin and Finish keep
        // running in step with the handles that curl has.
        std::size_t index = 0;
        while (running[index]->easy != easy)
            ++index;
        return index;
    }

    void Begin(std::shared_ptr<Transfer> transfer) {
        Transfer& t = *transfer;
        t.easy = curl_easy_init();
        // The value goes through C varargs, so its type must be the one that curl reads: 1L and
        // not 1, curl_off_t for the body's size.
        const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(t.easy, option, value); };
        set(CURLOPT_URL, t.url.c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        // Game servers are on this machine or in the house, out of a proxy's reach.
        set(CURLOPT_NOPROXY, "*");
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_QUICK_EXIT, 1L);  // does not wait for a DNS lookup that nobody needs any more
        set(CURLOPT_ERRORBUFFER, t.errorBuffer);
        set(CURLOPT_CONNECTTIMEOUT_MS, std::max(1L, static_cast<long>(t.connectTimeout * 1000)));
        set(CURLOPT_HEADERFUNCTION, &OnHeader);
        set(CURLOPT_HEADERDATA, &t);
        set(CURLOPT_WRITEFUNCTION, &OnBody);
        set(CURLOPT_WRITEDATA, &t);
        for (const auto& [name, value] : t.headers) {
            // curl sends a header without a value only when it ends with a semicolon.
            const std::string line = value.empty() ? name + ";" : name + ": " + value;
            t.headerLines = curl_slist_append(t.headerLines, line.c_str());
        }
        // Form parts, a plain body or a GET. curl does not copy what POSTFIELDS points to, so
        // t.body must stay unchanged until Finish. Only a GET follows redirects: a POST that is
        // redirected ends with its 3xx status as an error.
        if (!t.parts.empty()) {
            t.mime = curl_mime_init(t.easy);
            for (const WebPart& part : t.parts) {
                curl_mimepart* mimePart = curl_mime_addpart(t.mime);
                curl_mime_name(mimePart, part.name.c_str());
                curl_mime_data(mimePart, part.content.data(), part.content.size());
                if (!part.fileName.empty()) curl_mime_filename(mimePart, part.fileName.c_str());
                if (!part.contentType.empty()) curl_mime_type(mimePart, part.contentType.c_str());
            }
            set(CURLOPT_MIMEPOST, t.mime);
        } else if (t.isPost) {
            set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(t.body.size()));
            set(CURLOPT_POSTFIELDS, t.body.data());
        } else if (t.followsRedirects) {
            set(CURLOPT_FOLLOWLOCATION, 1L);
            set(CURLOPT_MAXREDIRS, kMaxRedirects);
        }
        if (t.isPost)
            t.headerLines = curl_slist_append(t.headerLines, "Expect:");  // costs a second with many servers
        set(CURLOPT_HTTPHEADER, t.headerLines);
        t.lastActivity = Clock::now();
        curl_multi_add_handle(multi, t.easy);
        running.push_back(std::move(transfer));
    }

    void TimeOutIdleTransfers() {
        const auto now = Clock::now();
        for (std::size_t i = running.size(); i-- > 0;) {
            Transfer& t = *running[i];
            curl_off_t connected = 0, down = 0, up = 0;
            long headers = 0;
            curl_easy_getinfo(t.easy, CURLINFO_PRETRANSFER_TIME_T, &connected);
            curl_easy_getinfo(t.easy, CURLINFO_SIZE_DOWNLOAD_T, &down);
            curl_easy_getinfo(t.easy, CURLINFO_SIZE_UPLOAD_T, &up);
            curl_easy_getinfo(t.easy, CURLINFO_HEADER_SIZE, &headers);
            // Any change of this sum counts as activity. Until the connection stands, the clock
            // restarts each round, so that the connect timeout applies instead. With an
            // idleTimeout of 30, a sum that stays at 5000 for more than 30 seconds ends the
            // transfer.
            const curl_off_t bytesTransferred = down + up + headers;
            if (connected == 0 || bytesTransferred != t.bytesTransferred) {
                t.bytesTransferred = bytesTransferred;
                t.lastActivity = now;
            } else if (std::chrono::duration<double>(now - t.lastActivity).count() > t.idleTimeout) {
                Finish(i, "the server has stopped responding");
            }
        }
    }

    void Finish(std::size_t index, CURLcode result) {
        Transfer& t = *running[index];
        if (result == CURLE_OK) return Finish(index, "");
        Finish(index, *t.errorBuffer ? t.errorBuffer : curl_easy_strerror(result));
    }

    /// Ends one transfer; an empty reason means that it completed or was cancelled.
    void Finish(std::size_t index, std::string_view reason) {
        // Keeps the transfer alive after the erase, since its request may be gone already.
        const std::shared_ptr<Transfer> transfer = running[index];
        running.erase(running.begin() + static_cast<std::ptrdiff_t>(index));
        Transfer& t = *transfer;
        // The easy handle leaves the multi handle before it is freed, and the header and form
        // lists go last, because the easy handle refers to them.
        curl_multi_remove_handle(multi, t.easy);
        curl_easy_cleanup(t.easy);
        curl_slist_free_all(t.headerLines);
        curl_mime_free(t.mime);

        // An error set by OnBody stays: it names the cause, where curl would only report a failed
        // write.
        if (t.error.empty() && !reason.empty()) {
            t.error = reason;
            t.isNetworkError = true;
        }
        // A complete answer such as 404 is an error but not a network error, so its status line
        // becomes the text.
        if (t.error.empty() && (t.status < 200 || t.status > 299)) t.error = t.statusLine;
        if (!t.file.empty()) CloseFile(t);

        // The mutex is taken only now, after the slow disk work. isDone comes after the response
        // fields, because the accessors read them without a lock once it is set; setting it under
        // the mutex keeps Wait from missing the notification.
        const std::scoped_lock lock(mutex);
        t.isDone = true;
        --unfinished;
        hasFinished = true;
        finished.notify_all();
    }

    static std::string PartialFile(const Transfer& t) { return t.file + ".part"; }

    static bool OpenFile(Transfer& t) {
        if (!t.output) t.output = std::fopen(PartialFile(t).c_str(), "wbe");
        if (!t.output) t.error = Format("can't write {0}: {1}", t.file, std::strerror(errno));
        return t.output;
    }

    static void CloseFile(Transfer& t) {
        // OpenFile stands last, so it runs only for a wanted file. It matters for an empty
        // response, where OnBody may not have opened one.
        const bool isWanted = t.error.empty() && !t.isCancelled && OpenFile(t);
        if (!t.output) return;
        // Synced first: after a power cut the file must not have its name without its content.
        const bool isSynced = !isWanted || (std::fflush(t.output) == 0 && fsync(fileno(t.output)) == 0);
        const bool isWritten = std::fclose(t.output) == 0 && isSynced;
        t.output = nullptr;
        // The rename replaces the target in one step, so it has either its old content or the
        // whole new one.
        if (isWanted && isWritten && std::rename(PartialFile(t).c_str(), t.file.c_str()) == 0) return;
        if (isWanted) t.error = Format("can't write {0}: {1}", t.file, std::strerror(errno));
        std::remove(PartialFile(t).c_str());
    }

    // curl passes one header line at a time, and its first size is always 1. Returning anything
    // but the full size would end the transfer.
    static std::size_t OnHeader(const char* bytes, std::size_t, std::size_t size, void* user) {
        Transfer& t = *static_cast<Transfer*>(user);
        std::string_view line(bytes, size);
        while (!line.empty() && (line.back() == '\r' || line.back() == '\n' || line.back() == ' '))
            line.remove_suffix(1);
        if (line.starts_with("HTTP/")) {  // after a redirect the next response begins
            t.statusLine = line;
            t.responseHeaders.clear();
            long status = 0;
            curl_easy_getinfo(t.easy, CURLINFO_RESPONSE_CODE, &status);
            t.status = static_cast<int>(status);
        } else if (const std::size_t colon = line.find(':'); colon != line.npos) {
            std::string_view value = line.substr(colon + 1);
            value.remove_prefix(std::min(value.find_first_not_of(" \t"), value.size()));
            t.responseHeaders.emplace_back(line.substr(0, colon), value);
        }
        return size;
    }

    static std::size_t OnBody(const char* bytes, std::size_t, std::size_t size, void* user) {
        Transfer& t = *static_cast<Transfer*>(user);
        const std::int64_t received = t.received += static_cast<std::int64_t>(size);
        // An error page goes to memory even when a file is wanted, so that Body can show it and
        // the target keeps its content.
        const bool isSaved = !t.file.empty() && t.status >= 200 && t.status <= 299;
        if (received > (isSaved ? kMaxInFile : kMaxInMemory)) {
            t.error = "the response is too large";
            t.isNetworkError = true;
            t.response = {};
            // Taking fewer bytes than given makes curl end the transfer; Finish then keeps the
            // error set above.
            return 0;
        }
        if (!isSaved) {
            t.response.append(bytes, size);
            return size;
        }
        if (!OpenFile(t)) return 0;
        const std::size_t written = std::fwrite(bytes, 1, size, t.output);
        if (written != size) t.error = Format("can't write {0}: {1}", t.file, std::strerror(errno));
        return written;
    }

    CURLM* multi = nullptr;
    std::vector<std::shared_ptr<Transfer>> running;  // used only by the thread
    std::atomic<bool> isStopping = false;

    std::mutex mutex;
    std::vector<std::shared_ptr<Transfer>> queued;
    std::vector<std::shared_ptr<Transfer>> held;  // in lockstep, until the next Wait
    int unfinished = 0;
    bool hasFinished = false;  // something finished since the last Wait
    std::condition_variable finished;

    std::thread thread;
};

WebRequest::WebRequest() = default;
WebRequest::WebRequest(std::string_view url) : transfer(std::make_shared<Transfer>()) {
    transfer->url = url;
}
WebRequest::WebRequest(WebRequest&&) noexcept = default;
WebRequest& WebRequest::operator=(WebRequest&& other) noexcept {
    // The old transfer passes to other, and is cancelled when other is destroyed, if it still
    // runs.
    std::swap(transfer, other.transfer);
    return *this;
}
WebRequest::~WebRequest() {
    if (transfer && transfer->isSent && !transfer->isDone) WebWorker::Get().Cancel(*transfer);
}

WebRequest WebRequest::Get(std::string_view url) {
    return WebRequest(url);
}
WebRequest WebRequest::Post(std::string_view url, const WebForm& form) {
    return Post(url, form.Encoded(), "application/x-www-form-urlencoded");
}
WebRequest WebRequest::Post(std::string_view url, std::string body, std::string_view contentType) {
    WebRequest request(url);
    request.transfer->isPost = true;
    request.transfer->body = std::move(body);
    request.SetHeader("Content-Type", contentType);
    return request;
}
WebRequest WebRequest::Post(std::string_view url, std::vector<WebPart> parts) {
    WebRequest request(url);
    request.transfer->isPost = true;
    // No Content-Type is set here: curl writes it itself, with the boundary that it has chosen.
    request.transfer->parts = std::move(parts);
    return request;
}

void WebRequest::SetHeader(std::string_view name, std::string_view value) {
    // A line break would begin another header line, and a colon in the name would end the name
    // early.
    if (name.empty() || name.find_first_of("\r\n:") != name.npos ||
        value.find_first_of("\r\n") != value.npos) {
        throw engine::Error(Format("the header {0} contains a line break or has an invalid name", name));
    }
    // A name goes out once whatever its case, so a caller can replace the Content-Type that Post
    // has set.
    std::erase_if(transfer->headers,
                  [&](const auto& header) { return EqualsIgnoreCase(header.first, name); });
    transfer->headers.emplace_back(name, value);
}
void WebRequest::SaveTo(std::string_view file) {
    transfer->file = SystemPath(file);
}
void WebRequest::StopAtRedirects() {
    // A redirect then ends the request with its 3xx status, and Header gives its Location.
    transfer->followsRedirects = false;
}
void WebRequest::SetTimeouts(double connect, double idle) {
    // In seconds. Begin raises connect to at least 1 ms, because 0 would mean curl's own default.
    transfer->connectTimeout = connect;
    transfer->idleTimeout = idle;
}

void WebRequest::Send() {
    // From here on the worker reads the settings without a lock, so none may be changed after
    // Send.
    if (!transfer || std::exchange(transfer->isSent, true))
        throw engine::Error("a web request can be sent only once");
    WebWorker::Get().Start(transfer);
}

const WebRequest::Transfer& WebRequest::Response() const {
    static const Transfer none;
    // The empty one has status 0 and empty texts. A reference into the real one is valid only as
    // long as the transfer lives.
    return IsDone() ? *transfer : none;
}

const std::string& WebRequest::Url() const {
    static const std::string none;
    return transfer ? transfer->url : none;
}
bool WebRequest::IsDone() const {
    return transfer && transfer->isDone;
}
std::int64_t WebRequest::BytesReceived() const {
    return transfer ? transfer->received.load() : 0;
}
int WebRequest::Status() const {
    return Response().status;
}
const std::string& WebRequest::StatusLine() const {
    return Response().statusLine;
}
const std::string& WebRequest::Error() const {
    return Response().error;
}
bool WebRequest::IsNetworkError() const {
    return Response().isNetworkError;
}
const std::string& WebRequest::Body() const {
    return Response().response;
}
std::string_view WebRequest::Header(std::string_view name) const {
    for (const auto& [headerName, value] : Response().responseHeaders) {
        if (EqualsIgnoreCase(headerName, name)) return value;
    }
    return {};
}
const std::vector<std::pair<std::string, std::string>>& WebRequest::Headers() const {
    return Response().responseHeaders;
}

void WaitForWeb(double seconds) {
    // May return before a given request has finished, so check IsDone and wait again if needed.
    WebWorker::Get().Wait(seconds);
}

}  // namespace engine
