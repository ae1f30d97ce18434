/*
 * Connects two transports within one process through a pair of shared queues. What one end sends
 * is appended to the queue that the other end polls, so packets arrive complete and in order. No
 * lock guards the queues, so both ends belong on one thread.
 */
#include <deque>

#include "engine/rooms/Transport.h"

namespace engine {
namespace {

class InMemoryTransport final : public Transport {
public:
    struct Packet {
        Event::Kind kind;
        std::vector<std::byte> bytes;
        int reason;
    };
    using Queue = std::shared_ptr<std::deque<Packet>>;

    InMemoryTransport(Queue in, Queue out) : in(std::move(in)), out(std::move(out)) {
        // The parameter `in` has been moved from, hence `this->in`.
        this->in->push_back({Event::Opened, {}, 0});
    }

    bool Poll(Event& event) override {
        if (in->empty()) return false;
        // The member keeps the bytes alive after the pop, until the next Poll.
        current = std::move(in->front());
        in->pop_front();
        event = {current.kind, 0, current.bytes, current.reason};
        return true;
    }
    void Send(int, std::span<const std::byte> packet, Channel) override {
        out->push_back({Event::Received, {packet.begin(), packet.end()}, 0});
    }
    void Flush() override {}
    void Close(int, int reason) override {
        out->push_back({Event::Closed, {}, reason});
        // Both ends learn of it, each after the packets already queued for it.
        in->push_back({Event::Closed, {}, reason});
    }

private:
    Queue in, out;
    Packet current;
};

}  // namespace

std::pair<std::unique_ptr<Transport>, std::unique_ptr<Transport>> ConnectInMemory() {
    const auto up = std::make_shared<std::deque<InMemoryTransport::Packet>>();
    const auto down = std::make_shared<std::deque<InMemoryTransport::Packet>>();
    return {std::make_unique<InMemoryTransport>(up, down), std::make_unique<InMemoryTransport>(down, up)};
}

}  // namespace engine
