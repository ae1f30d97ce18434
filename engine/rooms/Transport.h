// Packet transport between clients and server.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace engine {

/// One end of connections: a server has many peers, a client one with the number 0. Packets arrive whole, or
/// not at all.
class Transport {
public:
    enum class Channel {
        Reliable,    // and ordered
        Unreliable,  // and sequenced: older packets than the last received are dropped
    };
    struct Event {
        enum Kind { Opened, Received, Closed } kind = Opened;
        int peer = 0;
        std::span<const std::byte> packet = {};  // until the next call of Poll
        int reason = 0;                          // what the other side gave to Close; 0 after silence
    };
    /// An unreliable packet should not be longer, or it is fragmented and sent reliably.
    static constexpr std::size_t kMaxUnfragmented = 1200;

    virtual ~Transport() = default;
    /// Polls the next event; false when there is none.
    virtual bool Poll(Event& event) = 0;
    virtual void Send(int peer, std::span<const std::byte> packet, Channel channel) = 0;
    /// Transmits the queued packets.
    virtual void Flush() = 0;
    /// Ends a connection once all that was sent has arrived. `reason` is above 0.
    virtual void Close(int peer, int reason) = 0;
    /// For a server: this peer is authenticated. When places get scarce, the others are dropped.
    virtual void Admit(int /*peer*/) {}
    /// For a server: a number for the machine that this peer is on.
    virtual std::uint32_t Address(int /*peer*/) const { return 0; }
    /// Where a server listens.
    virtual int Port() const { return 0; }
};

/// Listens at an address of this machine ("0.0.0.0" for all) and a port; 0 takes a free one. Throws when
/// the socket can't be bound. A peer that leaves too much unacknowledged is disconnected.
std::unique_ptr<Transport> ListenUdp(const std::string& address, int port);
/// Begins to connect; Opened or Closed follows. Also while nobody calls Poll (a scene loads, the application
/// is in the background) the connection is kept, for at most so many seconds.
std::unique_ptr<Transport> ConnectUdp(const std::string& host, int port, double backgroundSeconds);
/// A server and a client endpoint in this process, already connected.
std::pair<std::unique_ptr<Transport>, std::unique_ptr<Transport>> ConnectInMemory();

/// For tests: this is the time for all connections, which no longer follow the real clock.
void SetTransportTime(double seconds);
/// For tests: changes each packet that a client of this process sends. Null ends that.
void SetPacketChanger(std::function<void(std::vector<std::byte>& packet)> change);

}  // namespace engine
