/*
 * Turns a comma-separated setting into regions and measures the latency to them over UDP. PingAll
 * opens a connection to each enabled region, and CollectPings, called again and again with the
 * current time, polls these until they have opened, closed or timed out. The results land in the
 * shared Region objects, where Nearest compares them.
 */
#include "engine/rooms/Regions.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/rooms/Transport.h"
#include "engine/system/Settings.h"

namespace engine {
namespace {

constexpr double kPingTimeout = 2;  // seconds

// The last colon separates host and port, so "a=::1:5055" gives the host "::1". Ports outside 1 to
// 65535 are refused, and null tells the constructor to leave the entry out.
std::shared_ptr<Region> ReadRegion(std::string_view text) {
    const std::vector<std::string_view> parts = Split(text, '=');
    if (parts.size() == 2) {
        const std::size_t colon = parts[1].rfind(':');
        if (colon != std::string_view::npos) {
            const auto port = ParseInteger(parts[1].substr(colon + 1));
            if (port && *port > 0 && *port < 65536) {
                return std::make_shared<Region>(Region{std::string(Trim(parts[0])),
                                                       std::string(Trim(parts[1].substr(0, colon))),
                                                       static_cast<int>(*port)});
            }
        }
    }
    LogError("The setting room_servers has {0}, which is not a region like eu=example.org:5055", text);
    return nullptr;
}

}  // namespace

struct RegionList::Probe {
    std::shared_ptr<Region> region;
    std::unique_ptr<Transport> transport;
    double sentAt = 0;  // 0: not sent yet
};

RegionList::RegionList() {
    const std::string text = Setting("room_servers", "local=127.0.0.1:5055");
    for (const std::string_view part : Split(text, ',')) {
        if (auto region = ReadRegion(part)) enabled.push_back(std::move(region));
    }
}
// Defined here because destroying the probes needs the complete Probe, which the header only
// declares.
RegionList::~RegionList() = default;

bool RegionList::IsPinging() const {
    return !probes.empty();
}

void RegionList::PingAll() {
    if (IsPinging()) return;
    for (const auto& region : enabled)
        probes.push_back({region, ConnectUdp(region->host, region->port, 0)});
}

void RegionList::CollectPings(double now) {
    std::erase_if(probes, [now](Probe& probe) {
        // The clock starts at the first poll, since PingAll knows no time. An answer found 0.05
        // seconds later gives a ping of 50.
        if (probe.sentAt == 0) probe.sentAt = now;
        const double passed = now - probe.sentAt;
        Transport::Event event;
        if (!probe.transport->Poll(event)) {
            if (passed < kPingTimeout) return false;
            // A timeout counts as a closed connection: both give kNoPing, which Nearest ranks
            // behind lower pings.
            event.kind = Transport::Event::Closed;
        }
        const bool hasAnswered = event.kind == Transport::Event::Opened;
        probe.region->ping = hasAnswered ? static_cast<int>(passed * 1000) : Region::kNoPing;
        return true;
    });
}

std::shared_ptr<Region> RegionList::Nearest() const {
    const auto nearest =
        std::ranges::min_element(enabled, {}, [](const auto& region) { return region->ping; });
    return nearest == enabled.end() ? nullptr : *nearest;
}
std::shared_ptr<Region> RegionList::Find(std::string_view code) const {
    const auto found = std::ranges::find(enabled, code, [](const auto& region) { return region->code; });
    return found == enabled.end() ? nullptr : *found;
}

}  // namespace engine
