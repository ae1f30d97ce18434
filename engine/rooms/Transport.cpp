/*
 * Carries packets over UDP with ENet, or through a pair of queues within the process, behind one
 * interface. Over UDP, Send only queues, and the datagrams leave at Flush or when the host is next
 * serviced. Poll hands out one event a call: it first settles a pending connect, then services the
 * host, and looks for silent peers only when that yields nothing. A client may also have a
 * background thread that services the same host, so Poll, Send, Flush and Close take a mutex.
 */
#include "engine/rooms/Transport.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <enet/enet.h>
#include <enet/time.h>
#include <mutex>
#include <sys/socket.h>
#include <thread>
#include <vector>

#include "engine/base/Object.h"

namespace engine {
namespace {

using Bytes = std::span<const std::byte>;

constexpr int kMaxPeers = 2000;
constexpr int kTimeout = 3500;  // milliseconds without a datagram until a peer counts as gone
constexpr int kSocketBuffer = 4 * 1024 * 1024;
// Per Poll, so that a flood of invalid datagrams can't block the caller.
constexpr int kMaxRetries = 256;
constexpr std::size_t kMaxPacket = 1024 * 1024;  // that a server accepts; it may send longer ones

// Negative means the real clock. Atomic because the background threads read it too.
std::atomic<double> testTime = -1;

// By itself the library follows the wall clock, and loses every connection when somebody sets that.
void SetLibraryTime() {
    const double test = testTime;
    const std::chrono::duration<double> sinceBoot = std::chrono::steady_clock::now().time_since_epoch();
    const double seconds = test >= 0 ? test : sinceBoot.count();
    // Going through 64 bits makes large times wrap around at 2^32 milliseconds; converting such a
    // double directly would be undefined. A test time of 0 becomes 1000, since PollTimeout takes a
    // receive time of 0 for "nothing yet".
    enet_time_set(static_cast<enet_uint32>(static_cast<std::int64_t>(seconds * 1000) + 1000));
}

void StartLibrary() {
    // A local static is initialized once, even when several threads get here together.
    [[maybe_unused]] static const int started = enet_initialize();
}

class UdpTransport final : public Transport {
public:
    UdpTransport(const ENetAddress* address, int maxPeers) {
        StartLibrary();
        SetLibraryTime();
        // Two channels, 0 for reliable and 1 for unreliable packets, as in Send, and no bandwidth
        // limits.
        host = enet_host_create(address, maxPeers, 2, 0, 0);
        if (!host) throw Error("no connection can be opened" + (address ? " at this port" : std::string()));
        if (address) {
            host->maximumPacketSize = kMaxPacket;
            host->maximumWaitingData = 4 * kMaxPacket;
        }
        enet_socket_set_option(host->socket, ENET_SOCKOPT_RCVBUF, kSocketBuffer);
        enet_socket_set_option(host->socket, ENET_SOCKOPT_SNDBUF, kSocketBuffer);
    }
    ~UdpTransport() override {
        // Stops and joins the thread. This has to come first, because the rest uses the host
        // without the lock.
        keepAlive = {};
        SetLibraryTime();
        if (packet) enet_packet_destroy(packet);
        enet_host_flush(host);  // including the disconnects queued by Close
        for (std::size_t i = 0; i < host->peerCount; ++i)
            enet_peer_disconnect_now(&host->peers[i], lastReason);
        enet_host_destroy(host);
    }

    void Connect(const std::string& name, int port, double backgroundSeconds) {
        // Shared with the lookup thread, which is detached and may outlive this transport.
        address = std::make_shared<Address>();
        address->resolved.port = static_cast<enet_uint16>(port);
        if (enet_address_set_host_ip(&address->resolved, name.c_str()) == 0) {
            address->state = Address::Known;
        } else {  // the DNS lookup must not block a frame
            std::thread([name, address = address] {
                const bool known = enet_address_set_host(&address->resolved, name.c_str()) == 0;
                // Set after the address is written: ConnectToAddress reads that only once it sees
                // Known.
                address->state = known ? Address::Known : Address::Unknown;
            }).detach();
        }
        // No thread on a test clock, as KeepAlive measures silence in real time.
        if (testTime < 0 && backgroundSeconds > 0)
            keepAlive = std::jthread(
                [this, backgroundSeconds](std::stop_token stop) { KeepAlive(stop, backgroundSeconds); });
    }

    bool Poll(Event& event) override {
        const std::lock_guard lock(mutex);
        SetLibraryTime();
        lastCall = std::chrono::steady_clock::now();
        // While the name is being resolved there are no events. A failed lookup gives a single
        // Closed with peer 0 and reason 0.
        if (address && !ConnectToAddress()) {
            if (address->state != Address::Unknown) return false;
            address.reset();
            event = {Event::Closed};
            return true;
        }
        if (packet) enet_packet_destroy(std::exchange(packet, nullptr));

        ENetEvent polled;
        // No event can also mean that an invalid datagram blocks the queue. As long as others wait
        // behind it, the host is serviced again; otherwise it's time to look for silent peers.
        for (int retries = 0; enet_host_service(host, &polled, 0) <= 0; ++retries) {
            if (retries == kMaxRetries || !SkipInvalidDatagrams()) return PollTimeout(event);
        }
        // Peers are numbered by their place in the library's array, which Send and Close index
        // again.
        const int peer = static_cast<int>(polled.peer - host->peers);
        switch (polled.type) {
            case ENET_EVENT_TYPE_CONNECT:
                DisableThrottling(polled.peer);
                event = {Event::Opened, peer};
                return true;
            case ENET_EVENT_TYPE_RECEIVE:
                packet = polled.packet;
                event = {Event::Received, peer, std::as_bytes(std::span(packet->data, packet->dataLength))};
                return true;
            default:
                event = {Event::Closed, peer, {}, static_cast<int>(polled.data)};
                return true;
        }
    }

    void Send(int peer, Bytes bytes, Channel channel) override {
        const std::lock_guard lock(mutex);
        const bool isReliable = channel == Channel::Reliable;
        ENetPacket* sent =
            enet_packet_create(bytes.data(), bytes.size(), isReliable ? ENET_PACKET_FLAG_RELIABLE : 0);
        // A server accepts 1 MiB; to send 3 MiB it raises the limit to that for this one call. The
        // lock keeps the background thread from receiving meanwhile.
        const std::size_t receiveLimit = host->maximumPacketSize;
        host->maximumPacketSize = std::max(receiveLimit, bytes.size());  // it counts for sending too
        // On failure the packet still belongs to the caller, so it is freed here and silently
        // dropped.
        if (enet_peer_send(&host->peers[peer], isReliable ? 0 : 1, sent) != 0) enet_packet_destroy(sent);
        host->maximumPacketSize = receiveLimit;
    }

    void Flush() override {
        const std::lock_guard lock(mutex);
        SetLibraryTime();
        enet_host_flush(host);
    }

    void Close(int peer, int reason) override {
        const std::lock_guard lock(mutex);
        // The destructor gives this reason to peers that are still connected, whichever peer it
        // was meant for.
        lastReason = reason;
        enet_peer_disconnect_later(&host->peers[peer], reason);
    }

    int Port() const override {
        ENetAddress own;
        return enet_socket_get_address(host->socket, &own) == 0 ? own.port : 0;
    }

private:
    struct Address {
        enum State { Resolving, Known, Unknown };
        std::atomic<State> state = Resolving;
        ENetAddress resolved;
    };

    // By default the library drops unreliable packets when the round-trip time rises.
    static void DisableThrottling(ENetPeer* peer) {
        enet_peer_throttle_configure(peer, ENET_PEER_PACKET_THROTTLE_INTERVAL,
                                     ENET_PEER_PACKET_THROTTLE_SCALE, 0);
    }

    // The library stops receiving at an empty or oversized datagram, and after a few hundred that yield no event. Drops
    // such datagrams from the head of the socket's queue, and returns whether more are waiting.
    bool SkipInvalidDatagrams() const {
        for (int skipped = 0; skipped < kMaxRetries; ++skipped) {
            char first;
            // Peeking leaves the datagram in the queue, and MSG_TRUNC returns its real length, not
            // the one byte copied.
            const ssize_t size = recv(host->socket, &first, 1, MSG_PEEK | MSG_TRUNC | MSG_DONTWAIT);
            if (size < 0) return false;
            if (size > 0 && size <= ENET_PROTOCOL_MAXIMUM_MTU) return true;
            // Reading one byte discards the whole datagram.
            recv(host->socket, &first, 1, MSG_DONTWAIT);
        }
        return true;
    }

    // A fixed timeout: the library's own one backs off exponentially.
    bool PollTimeout(Event& event) {
        for (std::size_t i = 0; i < host->peerCount; ++i) {
            ENetPeer& peer = host->peers[i];
            const bool isOpen =
                peer.state == ENET_PEER_STATE_CONNECTED || peer.state == ENET_PEER_STATE_CONNECTING;
            // Before anything has arrived, silence counts from the start of connecting: begun at
            // 10000, an attempt is given up at 13500.
            const enet_uint32 lastReceived = peer.lastReceiveTime ? peer.lastReceiveTime : connectStartedAt;
            if (!isOpen || ENET_TIME_DIFFERENCE(host->serviceTime, lastReceived) < kTimeout) continue;
            // A reset raises no event, so Closed is made here. Other silent peers follow at later
            // calls.
            enet_peer_reset(&peer);
            event = {Event::Closed, static_cast<int>(i)};
            return true;
        }
        return false;
    }

    // Whether connecting has started; until then the name is being resolved.
    bool ConnectToAddress() {
        if (address->state != Address::Known) return false;
        enet_host_connect(host, &address->resolved, 2, 0);
        connectStartedAt = enet_time_get();
        address.reset();
        return true;
    }

    void KeepAlive(const std::stop_token& stop, double seconds) {
        using namespace std::chrono_literals;
        std::unique_lock lock(mutex);
        // The mutex is free during the wait and held in the body. Only a request to stop ends the
        // loop.
        while (!wake.wait_for(lock, stop, 100ms, [&] { return stop.stop_requested(); })) {
            const std::chrono::duration<double> silence = std::chrono::steady_clock::now() - lastCall;
            // Below 200 ms the caller is still polling. Beyond the limit the connection is left to
            // time out, but a new Poll starts the count again.
            if (silence < 200ms || silence.count() > seconds) continue;
            SetLibraryTime();
            // Without an event to fill, the library sends and receives but keeps what happened for
            // the next Poll.
            enet_host_service(host, nullptr, 0);
        }
    }

    ENetHost* host = nullptr;
    ENetPacket* packet = nullptr;      // whose bytes the caller reads
    std::shared_ptr<Address> address;  // until connecting starts
    enet_uint32 connectStartedAt = 0;
    int lastReason = 1;
    std::mutex mutex;  // the library is not thread-safe
    std::chrono::steady_clock::time_point lastCall = std::chrono::steady_clock::now();
    std::condition_variable_any wake;
    std::jthread keepAlive;
};

// The queues have no lock, so both ends belong on one thread.
class InMemoryTransport final : public Transport {
public:
    struct Packet {
        Event::Kind kind;
        std::vector<std::byte> bytes;
        int reason;
    };
    using Queue = std::shared_ptr<std::deque<Packet>>;

    InMemoryTransport(Queue in, Queue out) : in(std::move(in)), out(std::move(out)) {
        // The parameter of the same name has been moved from and is null, hence "this".
        this->in->push_back({Event::Opened, {}, 0});
    }

    bool Poll(Event& event) override {
        if (in->empty()) return false;
        // Kept in a member because the event's span points into its bytes.
        current = std::move(in->front());
        in->pop_front();
        event = {current.kind, 0, current.bytes, current.reason};
        return true;
    }
    void Send(int, Bytes packet, Channel) override {
        out->push_back({Event::Received, {packet.begin(), packet.end()}, 0});
    }
    void Flush() override {}
    void Close(int, int reason) override {
        // Queued behind earlier packets, so each side still reads those before its Closed.
        out->push_back({Event::Closed, {}, reason});
        in->push_back({Event::Closed, {}, reason});
    }

private:
    Queue in, out;
    Packet current;
};

}  // namespace

std::unique_ptr<Transport> ListenUdp(const std::string& name, int port) {
    ENetAddress address;
    address.port = static_cast<enet_uint16>(port);
    if (enet_address_set_host_ip(&address, name.c_str()) != 0)
        throw Error(name + " is not an IPv4 address like 127.0.0.1");
    return std::make_unique<UdpTransport>(&address, kMaxPeers);
}

std::unique_ptr<Transport> ConnectUdp(const std::string& host, int port, double backgroundSeconds) {
    auto transport = std::make_unique<UdpTransport>(nullptr, 1);
    transport->Connect(host, port, backgroundSeconds);
    return transport;
}

std::pair<std::unique_ptr<Transport>, std::unique_ptr<Transport>> ConnectInMemory() {
    const auto up = std::make_shared<std::deque<InMemoryTransport::Packet>>();
    const auto down = std::make_shared<std::deque<InMemoryTransport::Packet>>();
    // Crosswise: what the second end sends goes into "up", which the first one polls.
    return {std::make_unique<InMemoryTransport>(up, down), std::make_unique<InMemoryTransport>(down, up)};
}

// A negative time returns to the real clock.
void SetTransportTime(double seconds) {
    testTime = seconds;
}

}  // namespace engine
