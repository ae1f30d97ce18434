/*
 * Converts the record of a team's country and size between three forms: the object, an entry in
 * the room's property and a sequence of bytes for peers. Serialize and Deserialize mirror each
 * other, so the order of fields and their byte orders have to change in both together.
 */
#include "game/battle/matchmaking/RoomCountryInfo.h"

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/util/RealtimeBytes.h"

using engine::Error;
using engine::Format;
using namespace RealtimeBytes;

namespace Matchmaking {
namespace {

using Letters = std::array<char, 2>;  // always sent, zeros behind a shorter name

}  // namespace

std::string RoomCountryInfo::ToString() const {
    return Format("RoomCountryInfo (country='{0}', players={1})", countryName, players);
}

std::optional<RoomCountryInfo::Teams> RoomCountryInfo::ReadTeams(const engine::Value& roomProperties) {
    const engine::Value& list = roomProperties[Vequor::Constants::RealtimePropertyKey::COUNTRY_INFO];
    // Both records must be present; one alone counts as malformed.
    if (!list[0].HoldsObject<RoomCountryInfo>() || !list[1].HoldsObject<RoomCountryInfo>())
        return std::nullopt;
    // These are copies, so callers can edit the teams and must write them back through ToValue.
    return Teams{*list[0].AsObject<RoomCountryInfo>(), *list[1].AsObject<RoomCountryInfo>()};
}
engine::Value RoomCountryInfo::ToValue(const Teams& teams) {
    return engine::Value::List(
        {std::make_shared<RoomCountryInfo>(teams[0]), std::make_shared<RoomCountryInfo>(teams[1])});
}

std::vector<std::byte> RoomCountryInfo::Serialize(const RoomCountryInfo& record) {
    const std::string& name = record.countryName;
    Letters letters{};
    // This has to come before the copy, which would otherwise run past the two letters.
    if (name.size() > letters.size()) throw Error(Format("'{0}' is no country's code", name));
    std::copy(name.begin(), name.end(), letters.begin());
    // Peers have the length alone in the other byte order.
    std::vector<std::byte> bytes;
    Put(bytes, record.players);
    Put(bytes, static_cast<int>(name.size()), std::endian::little);
    Put(bytes, letters, std::endian::little);
    return bytes;
}
std::shared_ptr<RoomCountryInfo> RoomCountryInfo::Deserialize(std::span<const std::byte> bytes) {
    std::size_t index = 0;
    const int players = Take<int>(bytes, index);
    const auto length = Take<std::uint32_t>(bytes, index, std::endian::little);
    const auto letters = Take<Letters>(bytes, index, std::endian::little);
    CheckEnd(bytes, index);
    // The length is read as unsigned, so a negative one from a peer becomes huge and is refused
    // here, before it is used to read the letters.
    if (length > letters.size()) throw Error(Format("a country's code can't have {0} bytes", length));
    // Only the stated length is taken, so padding zeros don't enter the name; length 0 gives an
    // unnamed team.
    const std::string name(letters.data(), length);
    if (engine::FindInvalidUtf8(name) != name.npos) throw Error("a country's code is no UTF-8");
    return std::make_shared<RoomCountryInfo>(name, players);
}

}  // namespace Matchmaking
