// The regions of the room service, and their latency.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Transport;

struct Region {
    static constexpr int kNoPing = 9999;

    std::string code;  // "eu"
    std::string host;
    int port = 0;
    int ping = kNoPing;  // milliseconds, when it was last measured
};

class RegionList {
public:
    /// From the setting "room_servers": "eu=play.example.org:5055, asia=..."; without it a server on this
    /// machine.
    RegionList();
    ~RegionList();

    /// Those that are pinged and connected to; may be changed.
    std::vector<std::shared_ptr<Region>> enabled;

    /// Measures all enabled ones; the results come within two seconds.
    void PingAll();
    bool IsPinging() const;
    /// The enabled one with the lowest ping, or with that code; null when there is none.
    std::shared_ptr<Region> Nearest() const;
    std::shared_ptr<Region> Find(std::string_view code) const;

private:
    friend class RoomClient;
    struct Probe;
    void CollectPings(double now);

    std::vector<Probe> probes;
};

}  // namespace engine
