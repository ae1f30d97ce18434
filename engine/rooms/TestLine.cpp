/*
 * Relays datagrams between clients and a server on the loopback interface, holding each until it
 * is due or dropping it at random. Clients share one socket here, while each has a Route with its
 * own socket towards the server, so the server sees separate peers and its answers reach the right
 * client. Relaying happens within Forward: ReceiveFrom drains the sockets into inFlight, then what
 * is due is sent.
 */
#include "engine/rooms/TestLine.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/base/Object.h"

namespace engine {
namespace {

sockaddr_in Loopback(int port) {
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
}

int OpenSocket() {
    const int made = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    // Port 0 lets the system pick a free port, which the constructor reads back with getsockname.
    const sockaddr_in any = Loopback(0);
    if (made < 0 || bind(made, reinterpret_cast<const sockaddr*>(&any), sizeof(any)) != 0)
        throw Error("a test line can't be opened");
    return made;
}

void SendTo(const sockaddr_in& target, int from, const std::vector<std::byte>& bytes) {
    sendto(from, bytes.data(), bytes.size(), 0, reinterpret_cast<const sockaddr*>(&target), sizeof(target));
}

}  // namespace

struct TestLine::Route {
    sockaddr_in client;
    int serverSide = OpenSocket();
    ~Route() { close(serverSide); }
};

TestLine::TestLine(int serverPort) : serverPort(serverPort), clientSide(OpenSocket()) {
    sockaddr_in own;
    socklen_t size = sizeof(own);
    getsockname(clientSide, reinterpret_cast<sockaddr*>(&own), &size);
    port = ntohs(own.sin_port);
}
TestLine::~TestLine() {
    close(clientSide);
}

TestLine::Route& TestLine::RouteOf(const void* address) {
    const auto& client = *static_cast<const sockaddr_in*>(address);
    for (const auto& route : routes) {
        if (route->client.sin_port == client.sin_port) return *route;
    }
    // Datagrams in flight point to their routes, so each route has its own allocation, which stays
    // put when the vector grows.
    routes.push_back(std::make_unique<Route>());
    routes.back()->client = client;
    return *routes.back();
}

// A null `route` means that clients sent the datagrams, and the sender's address finds the route.
void TestLine::ReceiveFrom(int socket, Route* route, double now) {
    std::byte buffer[4096];
    sockaddr_in from;
    for (;;) {
        socklen_t addressSize = sizeof(from);
        const ssize_t size =
            recvfrom(socket, buffer, sizeof(buffer), 0, reinterpret_cast<sockaddr*>(&from), &addressSize);
        if (size < 0) return;
        if (!route) bytesToServer += static_cast<std::size_t>(size);
        if (random.Fraction() < loss) continue;
        // With delay 0.05, jitter 0.02 and a random fraction of 0.5, it is due at now + 0.06.
        inFlight.push_back({now + delay + jitter * random.Fraction(),
                            route ? route : &RouteOf(&from),
                            route == nullptr,
                            {buffer, buffer + size}});
    }
}

// Bypasses delay, loss and the byte count. Throws std::out_of_range while there is no route.
void TestLine::Forge(const std::vector<std::byte>& datagram) const {
    SendTo(Loopback(serverPort), routes.at(0)->serverSide, datagram);
}

void TestLine::Forward(double now) {
    ReceiveFrom(clientSide, nullptr, now);
    for (std::size_t i = 0; i < routes.size(); ++i)
        ReceiveFrom(routes[i]->serverSide, routes[i].get(), now);
    std::erase_if(inFlight, [&](const Datagram& datagram) {
        // Without delay and jitter, a datagram leaves in the call that received it.
        if (datagram.due > now) return false;
        if (datagram.toServer)
            SendTo(Loopback(serverPort), datagram.route->serverSide, datagram.bytes);
        else
            SendTo(datagram.route->client, clientSide, datagram.bytes);
        return true;
    });
}

}  // namespace engine
