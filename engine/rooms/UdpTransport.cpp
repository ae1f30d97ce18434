#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <cstring>
#include <enet/enet.h>
#include <enet/time.h>
#include <functional>
#include <ifaddrs.h>
#include <map>
#include <mutex>
#include <netinet/in.h>
#include <random>
#include <set>
#include <sys/socket.h>
#include <thread>
#include <vector>

#include "engine/base/Format.h"
#include "engine/base/Object.h"
#include "engine/rooms/Transport.h"

namespace engine {
namespace {

using Bytes = std::span<const std::byte>;

constexpr int kMaxPeers = 2000;
constexpr int kTimeout = 3500;  // milliseconds without a datagram until a peer counts as gone
constexpr int kSocketBuffer = 4 * 1024 * 1024;
// Per Poll, so that a flood of invalid datagrams can't block the caller.
constexpr int kMaxRetries = 256;
constexpr std::size_t kMaxPacket = 1024 * 1024;              // that a server accepts; it may send longer ones
constexpr std::size_t kMaxUnacknowledged = 2 * 1024 * 1024;  // bytes that a server has sent to one peer
constexpr std::size_t kFreePlaces = 500;  // that a server keeps, by dropping peers that aren't admitted

std::atomic<double> testTime = -1;
std::function<void(std::vector<std::byte>&)> changePacket;

// By itself the library follows the wall clock, and loses every connection when somebody sets that.
void SetLibraryTime() {
    const double test = testTime;
    const std::chrono::duration<double> sinceBoot = std::chrono::steady_clock::now().time_since_epoch();
    const double seconds = test >= 0 ? test : sinceBoot.count();
    enet_time_set(static_cast<enet_uint32>(static_cast<std::int64_t>(seconds * 1000) + 1000));
}

void StartLibrary() {
    [[maybe_unused]] static const int started = enet_initialize();
}

class UdpTransport final : public Transport {
public:
    UdpTransport(const ENetAddress* address, int maxPeers) {
        StartLibrary();
        SetLibraryTime();
        host = enet_host_create(address, maxPeers, 2, 0, 0);
        if (!host) {
            const char* const reason = std::strerror(errno);
            if (!address) throw Error(Format("no connection can be opened: {0}", reason));
            char ip[16] = {};
            enet_address_get_host_ip(address, ip, sizeof(ip));
            throw Error(Format("can't listen at {0}:{1}: {2}", ip, address->port, reason));
        }
        // The checksum includes the connection's id, which only its two ends know, so nobody else can forge a datagram. By
        // default the library derives that id from the time.
        host->checksum = enet_crc32;
        host->randomSeed = std::random_device()();
        peers.resize(host->peerCount);
        isServer = address != nullptr;
        if (address) {
            host->maximumPacketSize = kMaxPacket;
            host->maximumWaitingData = 4 * kMaxPacket;
        }
        enet_socket_set_option(host->socket, ENET_SOCKOPT_RCVBUF, kSocketBuffer);
        enet_socket_set_option(host->socket, ENET_SOCKOPT_SNDBUF, kSocketBuffer);
    }
    ~UdpTransport() override {
        keepAlive = {};
        SetLibraryTime();
        if (packet) enet_packet_destroy(packet);
        enet_host_flush(host);  // including the disconnects queued by Close
        for (std::size_t i = 0; i < host->peerCount; ++i)
            enet_peer_disconnect_now(&host->peers[i], lastReason);
        enet_host_destroy(host);
    }

    void Connect(const std::string& name, int port, double backgroundSeconds) {
        address = std::make_shared<Target>();
        address->resolved.port = static_cast<enet_uint16>(port);
        if (enet_address_set_host_ip(&address->resolved, name.c_str()) == 0) {
            address->state = Target::Known;
        } else {  // the DNS lookup must not block a frame
            std::thread([name, address = address] {
                const bool known = enet_address_set_host(&address->resolved, name.c_str()) == 0;
                address->state = known ? Target::Known : Target::Unknown;
            }).detach();
        }
        if (testTime < 0 && backgroundSeconds > 0)
            keepAlive = std::jthread(
                [this, backgroundSeconds](std::stop_token stop) { KeepAlive(stop, backgroundSeconds); });
    }

    bool Poll(Event& event) override {
        const std::lock_guard lock(mutex);
        SetLibraryTime();
        lastCall = std::chrono::steady_clock::now();
        if (address && !ConnectToAddress()) {
            if (address->state != Target::Unknown) return false;
            address.reset();
            event = {Event::Closed};
            return true;
        }
        if (packet) enet_packet_destroy(std::exchange(packet, nullptr));
        if (!evicted.empty()) {
            event = {Event::Closed, evicted.back()};
            evicted.pop_back();
            return true;
        }

        ENetEvent polled;
        for (int retries = 0; enet_host_service(host, &polled, 0) <= 0; ++retries) {
            if (retries == kMaxRetries || !SkipInvalidDatagrams()) return PollTimeout(event);
        }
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
        std::vector<std::byte> changed;
        if (changePacket && !isServer) {
            changed.assign(bytes.begin(), bytes.end());
            changePacket(changed);
            bytes = changed;
        }
        const bool isReliable = channel == Channel::Reliable;
        ENetPacket* sent =
            enet_packet_create(bytes.data(), bytes.size(), isReliable ? ENET_PACKET_FLAG_RELIABLE : 0);
        peers[peer].unacknowledged += bytes.size();
        sent->userData = &peers[peer].unacknowledged;
        sent->freeCallback = [](ENetPacket* freed) {
            *static_cast<std::size_t*>(freed->userData) -= freed->dataLength;
        };
        const std::size_t receiveLimit = host->maximumPacketSize;
        host->maximumPacketSize = std::max(receiveLimit, bytes.size());  // it counts for sending too
        if (enet_peer_send(&host->peers[peer], isReliable ? 0 : 1, sent) != 0) enet_packet_destroy(sent);
        host->maximumPacketSize = receiveLimit;
    }

    void Flush() override {
        const std::lock_guard lock(mutex);
        SetLibraryTime();
        for (std::size_t i = 0; i < peers.size(); ++i) {
            LimitBackOff(host->peers[i]);
            if (isServer && peers[i].unacknowledged > kMaxUnacknowledged) Evict(i);
        }
        if (isServer) KeepPlacesFree();
        enet_host_flush(host);
    }

    void Close(int peer, int reason) override {
        const std::lock_guard lock(mutex);
        lastReason = reason;
        enet_peer_disconnect_later(&host->peers[peer], reason);
    }

    void Admit(int peer) override {
        const std::lock_guard lock(mutex);
        peers[peer].connection = host->peers[peer].connectID;
        peers[peer].isAdmitted = true;
    }

    std::uint32_t Address(int peer) const override { return host->peers[peer].address.host; }
    /// Whether it has no peers, and their ends have been reported.
    bool IsUnused() const {
        return evicted.empty() &&
               std::all_of(host->peers, host->peers + host->peerCount,
                           [](const ENetPeer& peer) { return peer.state == ENET_PEER_STATE_DISCONNECTED; });
    }

    int Port() const override {
        ENetAddress own;
        return enet_socket_get_address(host->socket, &own) == 0 ? own.port : 0;
    }

private:
    struct Target {
        enum State { Resolving, Known, Unknown };
        std::atomic<State> state = Resolving;
        ENetAddress resolved;
    };

    struct Peer {
        std::size_t unacknowledged = 0;  // bytes
        enet_uint32 connection = 0;      // the library's id; a later connection may get the same peer
        long order = 0;                  // in which it connected
        bool isAdmitted = false;
        enet_uint32 received = 0, lastReceived = 0;  // bytes, and when they last grew
    };

    // By default the library drops unreliable packets when the round-trip time rises.
    static void DisableThrottling(ENetPeer* peer) {
        enet_peer_throttle_configure(peer, ENET_PEER_PACKET_THROTTLE_INTERVAL,
                                     ENET_PEER_PACKET_THROTTLE_SCALE, 0);
    }

    // The library doubles the wait before each retransmission. A packet that is lost four times would hold up all later ones
    // for eight seconds at 200 ms, and our few bytes never are what congests a line.
    void LimitBackOff(ENetPeer& peer) const {
        if (peer.state != ENET_PEER_STATE_CONNECTED || enet_list_empty(&peer.sentReliableCommands)) return;
        const enet_uint32 longest = peer.roundTripTime + 4 * peer.roundTripTimeVariance;
        for (auto* node = enet_list_begin(&peer.sentReliableCommands);
             node != enet_list_end(&peer.sentReliableCommands); node = enet_list_next(node)) {
            auto& command = *reinterpret_cast<ENetOutgoingCommand*>(node);
            command.roundTripTimeout = std::min(command.roundTripTimeout, longest);
        }
        peer.nextTimeout = host->serviceTime;  // checks them at the next call
    }

    void Evict(std::size_t peer) {
        enet_peer_disconnect_now(&host->peers[peer], 0);
        evicted.push_back(static_cast<int>(peer));
    }

    // Drops peers that were never admitted, so that a flood of connections locks nobody out: always the oldest one of the
    // address that has the most.
    void KeepPlacesFree() {
        std::size_t free = 0;
        for (std::size_t i = 0; i < peers.size(); ++i) {
            const ENetPeer& peer = host->peers[i];
            if (peer.state == ENET_PEER_STATE_DISCONNECTED) ++free;
            if (std::exchange(peers[i].connection, peer.connectID) == peer.connectID) continue;
            peers[i].isAdmitted = false;
            peers[i].order = ++connectionCount;
        }
        if (free >= kFreePlaces) return;

        std::map<enet_uint32, std::vector<std::size_t>> strangers;  // by address
        for (std::size_t i = 0; i < peers.size(); ++i) {
            if (host->peers[i].state != ENET_PEER_STATE_DISCONNECTED && !peers[i].isAdmitted)
                strangers[host->peers[i].address.host].push_back(i);
        }
        for (auto& [address, list] : strangers)
            std::ranges::sort(list, std::greater(), [&](std::size_t i) { return peers[i].order; });
        for (; free < kFreePlaces; ++free) {
            const auto most = std::ranges::max_element(strangers, {},
                                                       [](const auto& entry) { return entry.second.size(); });
            if (most == strangers.end() || most->second.empty()) return;
            Evict(most->second.back());
            most->second.pop_back();
        }
    }

    // The library stops receiving at an empty or oversized datagram, and after a few hundred that yield no event. Drops
    // such datagrams from the head of the socket's queue, and returns whether more are waiting.
    bool SkipInvalidDatagrams() const {
        for (int skipped = 0; skipped < kMaxRetries; ++skipped) {
            char first;
            const ssize_t size = recv(host->socket, &first, 1, MSG_PEEK | MSG_TRUNC | MSG_DONTWAIT);
            if (size < 0) return false;
            if (size > 0 && size <= ENET_PROTOCOL_MAXIMUM_MTU) return true;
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
            // The library only notes when the last acknowledgement came, and many of those get lost. It also sets a peer's
            // total back to 0 each second, so that a client with a frame a second might always find the same one.
            const enet_uint32 total = isServer ? peer.incomingDataTotal : host->totalReceivedData;
            if (std::exchange(peers[i].received, total) != total || !isOpen)
                peers[i].lastReceived = host->serviceTime;
            if (ENET_TIME_DIFFERENCE(host->serviceTime, peers[i].lastReceived) < kTimeout) continue;
            enet_peer_reset(&peer);
            event = {Event::Closed, static_cast<int>(i)};
            return true;
        }
        return false;
    }

    // Whether connecting has started; until then the name is being resolved.
    bool ConnectToAddress() {
        if (address->state != Target::Known) return false;
        enet_host_connect(host, &address->resolved, 2, 0);
        peers[0].lastReceived = enet_time_get();
        address.reset();
        return true;
    }

    void KeepAlive(const std::stop_token& stop, double seconds) {
        using namespace std::chrono_literals;
        std::unique_lock lock(mutex);
        while (!wake.wait_for(lock, stop, 100ms, [&] { return stop.stop_requested(); })) {
            const std::chrono::duration<double> silence = std::chrono::steady_clock::now() - lastCall;
            if (silence < 200ms || silence.count() > seconds) continue;
            SetLibraryTime();
            enet_host_service(host, nullptr, 0);
        }
    }

    ENetHost* host = nullptr;
    ENetPacket* packet = nullptr;     // whose bytes the caller reads
    std::shared_ptr<Target> address;  // until connecting starts
    int lastReason = 1;
    bool isServer = false;
    std::vector<Peer> peers;   // like the library's
    std::vector<int> evicted;  // whose end has not been reported yet
    long connectionCount = 0;
    std::mutex mutex;  // the library is not thread-safe
    std::chrono::steady_clock::time_point lastCall = std::chrono::steady_clock::now();
    std::condition_variable_any wake;
    std::jthread keepAlive;
};

/// A server at all addresses of this machine, with a socket for each. A common one would send every response from the first
/// address, and a client ignores what doesn't come from the address that it asked.
class UdpTransports final : public Transport {
public:
    explicit UdpTransports(int port) : port(port) { FollowAddresses(); }

    bool Poll(Event& event) override {
        for (; polled < ends.size(); ++polled) {
            if (!ends[polled].transport || !ends[polled].transport->Poll(event)) continue;
            event.peer += static_cast<int>(polled) * kMaxPeers;
            return true;
        }
        polled = 0;
        return false;
    }
    void Send(int peer, Bytes packet, Channel channel) override {
        EndOf(peer).Send(peer % kMaxPeers, packet, channel);
    }
    void Flush() override {
        try {
            if (++flushes % kFlushesPerSearch == 0) FollowAddresses();
        } catch (const Error&) {  // another program has the port there: perhaps not for long
        }
        for (const End& end : ends) {
            if (end.transport) end.transport->Flush();
        }
    }
    void Close(int peer, int reason) override { EndOf(peer).Close(peer % kMaxPeers, reason); }
    void Admit(int peer) override { EndOf(peer).Admit(peer % kMaxPeers); }
    std::uint32_t Address(int peer) const override { return EndOf(peer).Address(peer % kMaxPeers); }
    int Port() const override { return port; }

private:
    struct End {
        enet_uint32 address;
        std::unique_ptr<UdpTransport> transport;  // null once this machine has lost the address
    };
    static constexpr int kFlushesPerSearch = 250;  // a Wi-Fi may come up later

    UdpTransport& EndOf(int peer) const {
        return *ends[static_cast<std::size_t>(peer / kMaxPeers)].transport;
    }
    void FollowAddresses() {
        ifaddrs* found = nullptr;
        if (getifaddrs(&found) != 0) throw Error("this machine's addresses can't be read");
        const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> list(found, freeifaddrs);
        std::set<enet_uint32> current;
        for (const ifaddrs* entry = list.get(); entry; entry = entry->ifa_next) {
            if (entry->ifa_addr && entry->ifa_addr->sa_family == AF_INET)
                current.insert(reinterpret_cast<const sockaddr_in*>(entry->ifa_addr)->sin_addr.s_addr);
        }
        for (End& end : ends) {
            if (end.transport && !current.contains(end.address) && end.transport->IsUnused())
                end.transport.reset();
            if (end.transport) current.erase(end.address);
        }
        for (const enet_uint32 host : current) {
            const ENetAddress address{host, static_cast<enet_uint16>(port)};
            auto transport = std::make_unique<UdpTransport>(&address, kMaxPeers);
            if (port == 0) port = transport->Port();
            const auto free = std::ranges::find_if(ends, [](const End& end) { return !end.transport; });
            (free == ends.end() ? ends.emplace_back() : *free) = {host, std::move(transport)};
        }
    }

    int port;
    std::vector<End> ends;
    std::size_t polled = 0;
    long flushes = 0;
};

}  // namespace

std::unique_ptr<Transport> ListenUdp(const std::string& name, int port) {
    ENetAddress address;
    address.port = static_cast<enet_uint16>(port);
    if (enet_address_set_host_ip(&address, name.c_str()) != 0)
        throw Error(name + " is not an IPv4 address like 127.0.0.1");
    if (address.host == ENET_HOST_ANY) return std::make_unique<UdpTransports>(port);
    return std::make_unique<UdpTransport>(&address, kMaxPeers);
}

std::unique_ptr<Transport> ConnectUdp(const std::string& host, int port, double backgroundSeconds) {
    auto transport = std::make_unique<UdpTransport>(nullptr, 1);
    transport->Connect(host, port, backgroundSeconds);
    return transport;
}

void SetTransportTime(double seconds) {
    testTime = seconds;
}

void SetPacketChanger(std::function<void(std::vector<std::byte>&)> change) {
    changePacket = std::move(change);
}

}  // namespace engine
