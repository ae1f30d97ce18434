/*
 * Takes requests from the HTTP listener, checks the signatures of those that need one, and moves
 * them through queues until they are answered. Receive runs on the listener's thread and queues a
 * request for Process, which has the processor handle a batch under the mutex. PassOn then sends
 * the response, or gives a request without one to a worker for slow work, whose result comes back
 * through the first queue for another pass. Run takes the same mutex, so its work falls between
 * two batches.
 */
#include "servers/game/GameServer.h"

#include <algorithm>
#include <chrono>
#include <mutex>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/system/Files.h"
#include "engine/system/Hash.h"
#include "servers/game/HttpListener.h"
#include "servers/game/RateLimiter.h"
#include "servers/game/RequestProcessor.h"
#include "servers/game/Secret.h"
#include "servers/game/Worker.h"

namespace {

constexpr std::size_t kMaxDeferred = 16;  // requests that may wait for slow work

}  // namespace

/// Four threads: the listener checks signatures, one worker runs the requests, two do their deferred work.
struct GameServer::Core {
    // Declared first because the catalogue, the processor and the listener are built from it.
    const Settings settings;
    const Catalogue catalogue;
    std::mutex mutex;                             // guards the next two
    std::unique_ptr<RequestProcessor> processor;  // null while its database is damaged beyond repair
    std::optional<PendingRequest> late;
    Worker<PendingRequest> requests{[this](auto& batch) { Process(batch); }};
    Worker<PendingRequest> cpuWork{[this](auto& batch) { DoDeferredWork(batch); }};
    Worker<PendingRequest> networkWork{[this](auto& batch) { DoDeferredWork(batch); }};
    RateLimiter unsignedLines;  // only for the listener
    // Declared last because it may call Receive as soon as it is constructed, and Receive uses the
    // members above.
    HttpListener listener;

    explicit Core(Settings given)
        : settings(std::move(given)),
          catalogue(settings.catalogue),
          processor(std::make_unique<RequestProcessor>(settings.file, catalogue, Now())),
          listener(settings.address, settings.port, [this](HttpRequest http, HttpListener::Respond respond) {
              Receive(std::move(http), std::move(respond));
          }) {}

    /// The threads hand requests to each other, so all stop before any is destroyed.
    ~Core() {
        listener.Stop();
        cpuWork.Stop();
        networkWork.Stop();
        requests.Stop();
    }

    double Now() const {
        using namespace std::chrono;
        if (settings.clock) return settings.clock();
        return duration<double>(system_clock::now().time_since_epoch()).count();
    }

    void Receive(HttpRequest http, HttpListener::Respond respond) {
        const Request* request = FindRequest(http.path);
        // These two kinds of access skip the POST rule and the signature, and their responses are
        // not signed.
        if (request && (request->access == Access::Browser || request->access == Access::Anybody))
            return requests.Push({request, std::move(http), std::move(respond)});
        if (http.method != "POST")
            return respond({404, "This server has no such page. Close it to go on playing.", "text/plain"});
        // The client hashes the key followed by the body; the same hash is computed here and
        // compared.
        if (!IsEqualSecret(engine::Sha512(settings.key + http.body), http.signature)) {
            // Anybody can send these, as fast as he likes.
            if (unsignedLines.Take("", {20, 60}, Now()))
                engine::LogWarning("{0}: the signature is wrong",
                                   request ? request->path : "an unknown request");
            return respond({403, RefusalResponse(Access::Client, {}).body});
        }
        // The hash includes the signature of the request, which ties the response to it. The
        // signature is copied here because http itself is moved into the queue below.
        auto respondSigned = [this, signature = http.signature,
                              respond = std::move(respond)](HttpResponse response) {
            response.signature = engine::Sha512(settings.key + signature + response.body);
            respond(std::move(response));
        };
        // An unknown path is refused only after the signature has matched, so this refusal is
        // signed like other responses.
        if (!request) return respondSigned(RefusalResponse(Access::Client, {}));
        requests.Push({request, std::move(http), std::move(respondSigned)});
    }

    void Process(std::vector<PendingRequest>& batch) {
        {
            const std::scoped_lock lock(mutex);
            // The backup precedes the test for damage, so damage known by then leads to a
            // reopening before the batch is processed.
            if (processor) processor->BackUp(Now());
            if (!processor || processor->HasDamagedDatabase()) Reopen();
            if (!processor) {
                std::ranges::for_each(batch, Fail);
                return;
            }
            processor->Process(batch, Now());
        }
        // Outside the lock, since PassOn may call KeepsWaiting, which locks the same mutex; a
        // std::mutex can't be locked twice by one thread.
        for (PendingRequest& pending : batch) {
            try {
                PassOn(pending);
            } catch (...) {
                engine::LogCurrentException("responding to a request");
                Fail(pending);
            }
        }
    }

    /// Like a new start, which mends the database.
    void Reopen() {
        processor.reset();  // first, since closing the file changes it
        try {
            // While its disk is gone, a new file would make everybody a newcomer.
            if (!engine::FileExists(settings.file))
                throw engine::Error(settings.file + " is missing; only a restart makes a new one");
            // If this throws, the processor stays null: Process fails the whole batch and tries to
            // reopen with the next one.
            processor = std::make_unique<RequestProcessor>(settings.file, catalogue, Now());
        } catch (...) {
            engine::LogCurrentException("opening the database again");
        }
    }

    /// Sends the response, or hands the request to the worker that does its deferred work.
    void PassOn(PendingRequest& pending) {
        // Each of the two workers has its own limit. With 16 requests waiting in its queue, the
        // next one fails at once instead of queueing.
        auto& deferred = pending.workKind == WorkKind::Cpu ? cpuWork : networkWork;
        if (pending.response && processor->fault == Fault::LostResponses)
            pending.respond({502, "The response was lost.", "text/plain"});
        else if (pending.response && processor->fault == Fault::LateResponse && KeepsWaiting(pending))
            return;
        else if (pending.response)
            pending.respond(std::move(*pending.response));
        else if (deferred.QueueLength() < kMaxDeferred)
            deferred.Push(std::move(pending));
        else
            Fail(pending);
    }

    /// Whether this is the one response that comes late.
    bool KeepsWaiting(PendingRequest& pending) {
        // Moves the request away only when it returns true. With one already held back it returns
        // false and leaves the request intact, so PassOn goes on to send its response normally.
        const std::scoped_lock lock(mutex);
        if (late) return false;
        late.emplace(std::move(pending));
        return true;
    }
    void SendLateResponse() {
        const std::scoped_lock lock(mutex);
        if (late) late->respond(std::move(*late->response));
        late.reset();
    }

    // The result is stored before the request is queued again, because the push moves it. An
    // exception fails only its own request, and the rest of the batch goes on.
    void DoDeferredWork(std::vector<PendingRequest>& batch) {
        for (PendingRequest& pending : batch) {
            try {
                pending.workResult = pending.work();
                requests.Push(std::move(pending));
            } catch (...) {
                engine::LogCurrentException("doing the deferred work of a request");
                Fail(pending);
            }
        }
    }

    static void Fail(const PendingRequest& pending) {
        pending.respond(RefusalResponse(pending.request->access, {Http::Error::InternalServerError}));
    }
};

GameServer::GameServer(Settings settings) : core(std::make_unique<Core>(std::move(settings))) {}
// Defined here, where Core is complete, because unique_ptr needs the whole type to delete it.
GameServer::~GameServer() = default;

int GameServer::Port() const {
    return core->listener.Port();
}

std::string GameServer::Url() const {
    return engine::Format("http://{0}:{1}", core->settings.address, Port());
}

void GameServer::Run(const std::function<void(Call&)>& work) {
    // Waits for the batch in progress and holds up the next. The work must not call Run or Inject
    // of this server, which would lock the mutex a second time.
    const std::scoped_lock lock(core->mutex);
    core->processor->Run(work, core->Now());
}

void GameServer::Inject(Fault fault) {
    {
        const std::scoped_lock lock(core->mutex);
        core->processor->fault = fault;
    }
    // Called after the block has released the mutex, since it takes the lock itself. A response
    // held back goes out with any new fault, even another LateResponse.
    core->SendLateResponse();
}
