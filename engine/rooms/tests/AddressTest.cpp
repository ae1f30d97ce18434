/*
 * Checks that a server listening on all addresses answers from the one that was asked. A forked
 * child sets up a loopback with two addresses in its own network namespace, sends a raw connection
 * request from the first to the second and looks at where the reply comes from. It reports by exit
 * code: 0 is success, 2 means that the machine doesn't allow the setup, and 3 to 5 name the step
 * that failed.
 */
#include <arpa/inet.h>
#include <cstring>
#include <gtest/gtest.h>
#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/rooms/Transport.h"

namespace engine {
namespace {

/// Runs in a child process with a loopback of its own, which has two addresses of one network.
[[noreturn]] void AskTheSecondAddress() {
    const auto require = [](bool isTrue, int failure) { isTrue ? void() : std::_Exit(failure); };
    // The new user namespace gives the child the rights to configure its network without being
    // root.
    require(unshare(CLONE_NEWUSER | CLONE_NEWNET) == 0, 2);
    const int control = socket(AF_INET, SOCK_DGRAM, 0);
    ifreq request{};
    for (const auto& [name, address] : {std::pair("lo", "10.0.0.1"), {"lo:1", "10.0.0.2"}}) {
        std::strcpy(request.ifr_name, name);
        auto& own = reinterpret_cast<sockaddr_in&>(request.ifr_addr);
        own.sin_family = AF_INET;
        inet_pton(AF_INET, address, &own.sin_addr);
        require(ioctl(control, SIOCSIFADDR, &request) == 0, 2);
        // The flags share a union with the address, so they may be written only after the address
        // was handed over.
        request.ifr_flags = IFF_UP;
        require(ioctl(control, SIOCSIFFLAGS, &request) == 0, 2);
    }
    SetTransportTime(-1);
    const std::unique_ptr<Transport> server = ListenUdp("0.0.0.0", 0);
    // The library's first datagram, sent from the other address. Its own client would ask from the address that it asks, and
    // be answered from there by luck.
    constexpr unsigned char kConnect[] = {
        0x8f, 0xff, 0x00, 0x01, 0x05, 0x43, 0x46, 0xcc, 0x82, 0xff, 0x00, 0x01, 0x00, 0x00,
        0xff, 0xff, 0x00, 0x00, 0x05, 0x78, 0x00, 0x01, 0x00, 0x00, 0x00, 0x00, 0x00, 0x02,
        0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x13, 0x88, 0x00, 0x00,
        0x00, 0x02, 0x00, 0x00, 0x00, 0x02, 0x39, 0x30, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00};
    sockaddr_in host{AF_INET, 0, {inet_addr("10.0.0.1")}, {}}, from{};
    require(bind(control, reinterpret_cast<const sockaddr*>(&host), sizeof(host)) == 0, 3);
    host = {AF_INET, htons(static_cast<std::uint16_t>(server->Port())), {inet_addr("10.0.0.2")}, {}};
    sendto(control, kConnect, sizeof(kConnect), 0, reinterpret_cast<const sockaddr*>(&host), sizeof(host));
    Transport::Event event;
    // Gives the server a tenth of a second, since the receive below doesn't wait.
    for (int i = 0; i < 100; ++i) {
        server->Poll(event);
        server->Flush();
        usleep(1000);
    }
    char answer[100];
    socklen_t size = sizeof(from);
    require(recvfrom(control, answer, sizeof(answer), MSG_DONTWAIT, reinterpret_cast<sockaddr*>(&from),
                     &size) > 0,
            4);
    require(from.sin_addr.s_addr == host.sin_addr.s_addr, 5);
    std::_Exit(0);
}

TEST(Addresses, AServerAnswersFromTheAddressThatWasAsked) {
    const pid_t child = fork();
    if (child == 0) AskTheSecondAddress();
    int status = 0;
    waitpid(child, &status, 0);
    if (WEXITSTATUS(status) == 2) GTEST_SKIP() << "this machine allows no network namespaces";
    // The whole status is compared, so a child that was killed by a signal fails too.
    EXPECT_EQ(status, 0);
}

}  // namespace
}  // namespace engine
