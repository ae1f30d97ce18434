// A bad connection, for tests.
#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "engine/base/Random.h"

namespace engine {

/// Stands between clients and a server on this machine: clients connect to its port. What it carries gets
/// late, lost or out of order as a test wants it.
class TestLine {
public:
    explicit TestLine(int serverPort);
    ~TestLine();
    int Port() const { return port; }

    double delay = 0;  // seconds in each direction
    double jitter =
        0;  // up to so many more, for each datagram another number, so that they overtake each other
    double loss = 0;  // the share of datagrams that vanish; with 1 the line is dead

    /// Carries what is due. `now` are seconds of the test's clock.
    void Carry(double now);

private:
    struct Route;  // of one client
    struct Datagram {
        double due;
        Route* route;
        bool toServer;
        std::vector<std::byte> bytes;
    };
    Route& RouteOf(const void* address);
    void Take(int socket, Route* route, double now);

    int serverPort, port = 0, clientSide = -1;
    std::vector<std::unique_ptr<Route>> routes;
    std::vector<Datagram> underway;
    Random random{1};
};

}  // namespace engine
