// One allocation after the other fails in the server's threads while a client buys.
#include <atomic>
#include <cstdlib>
#include <new>
#include <thread>

#include "servers/game/Secret.h"
#include "servers/game/tests/GameServerTest.h"
#include "servers/game/tests/RawConnection.h"
#include "servers/game/tests/RevisionOf.h"

namespace {

// Set while the program is initialised, which happens in the thread that later runs the tests.
const std::thread::id testThread = std::this_thread::get_id();
// Below zero nothing fails. With 2, two allocations of other threads succeed and the third fails,
// which also brings the counter back to -1.
std::atomic<int> allocationsLeft = -1;  // before the one that fails

void* Allocate(std::size_t size) {
    // The thread is checked before the counter goes down, so the test's own allocations neither
    // fail nor count.
    if (allocationsLeft >= 0 && std::this_thread::get_id() != testThread && allocationsLeft-- == 0)
        throw std::bad_alloc();
    // At least one byte, because malloc may return null for none, which would look like a failure.
    if (void* memory = std::malloc(std::max<std::size_t>(size, 1))) return memory;
    throw std::bad_alloc();
}

}  // namespace

// This form reports failure by null, and it is neither counted nor made to fail.
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    return std::malloc(std::max<std::size_t>(size, 1));
}
void* operator new(std::size_t size) {
    return Allocate(size);
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}

TEST(Memory, AFailedAllocationEndsNoMoreThanOneRequest) {
    const engine::TemporaryFolder folder;
    GameServer server(
        {.file = folder.Path() + "/players.db", .catalogue = TrainedCatalogue(folder.Path()), .key = "key"});
    constexpr std::int64_t kSilver = 1'000'000;
    std::int64_t player = 0;
    server.Run([&](Call& call) {
        player = Player::Create(call);
        call.PlayerById(player).Set("Silver", kSilver);
        // The session is stored under the hash of its token, while the requests below send the
        // token itself.
        call.database.Run("INSERT INTO sessions (name, player, device, begun) VALUES (?, ?, '', 0)",
                          {HashSecret("token"), player});
    });

    // The web client would allocate in a thread of its own.
    std::string revision = "1", last;
    const auto buy = [&](int number) {
        const std::string body =
            engine::Format("consumableId=2&token=token&number={0}&revision={1}", number, revision);
        RawConnection connection(server.Port());
        // Without this limit, a response that never comes would block the test for good.
        const timeval timeout{1, 0};  // a lost response
        setsockopt(connection.Socket(), SOL_SOCKET, SO_RCVTIMEO, &timeout, sizeof(timeout));
        connection.Send(
            engine::Format("POST /shop/buyConsumable HTTP/1.1\r\nX-SIGNATURE: {0}\r\nContent-Length: {1}\r\n"
                           "Connection: close\r\n\r\n{2}",
                           engine::Sha512("key" + body), body.size(), body));
        std::string response;
        for (std::string part; !(part = connection.Receive()).empty();)
            response += part;
        last = response;
        const bool isBought = response.ends_with("\"status\":1}");
        // The next request must name the current revision, so it moves on only with a purchase
        // that was confirmed.
        if (isBought) revision = RevisionOf(response);
        return isBought;
    };
    constexpr int kFailures = 400;
    int bought = 0, refused = 0;
    for (int i = 0; i < kFailures; ++i) {
        allocationsLeft = i;
        // Each purchase has a number of its own: round 3 uses 6 and 7.
        refused += !buy(2 * i);
        // A request with fewer allocations than i leaves the counter running, and the next
        // purchase would be hit.
        allocationsLeft = -1;
        ASSERT_TRUE(buy(2 * i + 1)) << last << "after the failure of allocation " << i;
        ++bought;
    }
    // Proves that the failures did reach some requests.
    EXPECT_GT(refused, 0);
    server.Run([&](Call& call) {
        const Player& buyer = call.PlayerById(player);
        const std::int64_t packs = buyer["Consumables"]["2"]["count"].ToLong() / 3;
        // There may be more packs than confirmed purchases, since one can succeed and lose only
        // its response. Goods and silver must still agree, at 360 for each pack of three.
        EXPECT_GE(packs, bought);
        EXPECT_EQ(kSilver - buyer["Silver"].ToLong(), packs * 360);
    });
}
