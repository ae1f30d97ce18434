// A network conditioner, for tests.
#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "engine/base/Random.h"

namespace engine {

/// A UDP proxy between clients and a local server: clients connect to its port. It adds latency, jitter and
/// packet loss.
class TestLine {
public:
    explicit TestLine(int serverPort);
    ~TestLine();
    int Port() const { return port; }

    double delay = 0;   // seconds in each direction
    double jitter = 0;  // max random extra delay, which reorders datagrams
    double loss = 0;    // the fraction of datagrams that are dropped

    /// Forwards the datagrams that are due. `now` is in seconds of the test's clock.
    void Forward(double now);

    /// Sends the server a datagram that seems to come from the first client.
    void Forge(const std::vector<std::byte>& datagram) const;

    /// What clients have sent so far, lost or not, without the IP and UDP headers.
    std::size_t bytesToServer = 0;

private:
    struct Route;  // of one client
    struct Datagram {
        double due;
        Route* route;
        bool toServer;
        std::vector<std::byte> bytes;
    };
    Route& RouteOf(const void* address);
    void ReceiveFrom(int socket, Route* route, double now);

    int serverPort, port = 0, clientSide = -1;
    std::vector<std::unique_ptr<Route>> routes;
    std::vector<Datagram> inFlight;
    Random random{1};
};

}  // namespace engine
