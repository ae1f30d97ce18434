/*
 * Builds the battle record of one vehicle from its hangar parameters, turns it into bytes and
 * back, and answers questions about its values. One list of fields drives both directions: the
 * writer appends each field to a buffer, and the reader takes them from the payload at a running
 * index. The speed in units per second is not sent but derived from `speed`, so it is computed
 * after construction and again after reading.
 */
#include "game/vehicle/TankData.h"

#include "engine/base/Math.h"
#include "engine/base/Text.h"
#include "game/model/GameData.h"
#include "game/model/SharedRules.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/RealtimeBytes.h"

using namespace engine;

namespace {

using Bytes = std::vector<std::byte>;

// The fields that are sent, in their order.
template <class Data, class Visit>
void VisitFields(Data& data, Visit visit) {
    // Writer and reader both walk this list, so adding, dropping or moving a line changes both
    // sides alike. A client with a different list would misread everything after the first
    // difference.
    visit(data.playerId);
    visit(data.playerLevel);
    visit(data.playerName);
    visit(data.country);
    visit(data.maxArmor);
    visit(data.armor);
    visit(data.attack);
    visit(data.rocketAttack);
    visit(data.speed);
    visit(data.rof);
    visit(data.ircmRof);
    visit(data.newbie);
    visit(data.socialPlatform);
    visit(data.regeneration);
    visit(data.shield);
    visit(data.takenDamageRatio);
    visit(data.socialUID);
    visit(data.patternId);
    visit(data.teamId);
    visit(data.decalId);
    visit(data.hideMyFlag);
    visit(data.profileId);
    visit(data.vip);
    visit(data.clanName);
}

struct Writer {
    void operator()(int number) const { RealtimeBytes::Put(bytes, number); }
    void operator()(float number) const { RealtimeBytes::Put(bytes, number); }
    // Sent as the int 1 or 0; the reader takes any number but 1 for false.
    void operator()(bool flag) const { RealtimeBytes::Put(bytes, int{flag}); }
    void operator()(SocialPlatform platform) const { RealtimeBytes::Put(bytes, platform); }
    void operator()(const std::string& text) const {
        // The length counts bytes, not characters: "Ann" goes out as the number 3 and then three
        // bytes.
        RealtimeBytes::Put(bytes, static_cast<int>(text.size()));
        const auto raw = std::as_bytes(std::span(text));
        bytes.insert(bytes.end(), raw.begin(), raw.end());
    }
    // A reference, because VisitFields takes its visitor by value and the copy must still append
    // to the caller's buffer.
    Bytes& bytes;
};

struct Reader {
    void operator()(int& number) const { number = RealtimeBytes::Take<int>(bytes, index); }
    void operator()(float& number) const { number = RealtimeBytes::Take<float>(bytes, index); }
    void operator()(bool& flag) const { flag = RealtimeBytes::Take<int>(bytes, index) == 1; }
    void operator()(SocialPlatform& platform) const {
        platform = RealtimeBytes::Take<SocialPlatform>(bytes, index);
        // Any number can arrive in this field, so one without a name is rejected here before the
        // record is used.
        if (NameOf(platform).empty())
            throw Error(Format("social network {0} is unknown", static_cast<int>(platform)));
    }
    void operator()(std::string& text) const {
        text = CollectionExtensions::StringFromRealtimeBytes(bytes, index);
    }
    std::span<const std::byte> bytes;
    // Shared with Deserialize, which needs the final position after the last field has been read.
    std::size_t& index;
};

}  // namespace

// Fractions of armour and damage are cut off: 120.9 becomes 120. `armor` copies `maxArmor`, which
// works because the class declares `maxArmor` first, and members are initialised in that order.
TankData::TankData(std::string playerName, int playerLevel, std::string country, bool newbie,
                   SocialPlatform socialPlatform, std::string socialUID,
                   const VehicleInfo::Parameters& hangarParameters, int patternId, int decalId, int teamId,
                   bool hideMyFlag, int profileId, bool vip, std::string clanName, int regeneration,
                   int shield, float takenDamageRatio)
    : playerName(std::move(playerName)),
      playerLevel(playerLevel),
      newbie(newbie),
      socialPlatform(socialPlatform),
      socialUID(std::move(socialUID)),
      country(std::move(country)),
      patternId(patternId),
      decalId(decalId),
      maxArmor(TruncateToInt(hangarParameters[VehicleInfo::VehicleParameter::Armor])),
      armor(maxArmor),
      attack(TruncateToInt(hangarParameters[VehicleInfo::VehicleParameter::Damage])),
      rocketAttack(TruncateToInt(hangarParameters[VehicleInfo::VehicleParameter::RocketDamage])),
      speed(hangarParameters[VehicleInfo::VehicleParameter::Speed]),
      rof(hangarParameters[VehicleInfo::VehicleParameter::RoF]),
      ircmRof(hangarParameters[VehicleInfo::VehicleParameter::IRCMRoF]),
      teamId(teamId),
      hideMyFlag(hideMyFlag),
      profileId(profileId),
      vip(vip),
      clanName(std::move(clanName)),
      regeneration(regeneration),
      takenDamageRatio(takenDamageRatio),
      shield(shield) {
    RecalcMaxSpeed();
}

void TankData::RecalcMaxSpeed() {
    maxSpeed = speed / GameData::speedRatio;
}

bool TankData::IsNameAllowed(std::string_view playerName) {
    // The limit is on characters rather than bytes, so a name in a multi-byte script isn't cut
    // short by its encoding.
    return CountCharacters(playerName) <= SharedRules::kMaxNameLength && IsPlainText(playerName);
}

float TankData::GetParameterForCalc(VehicleEffect::ParameterType parameter) const {
    using enum VehicleEffect::ParameterType;
    switch (parameter) {
        case Armor:
        case MaxArmor:
            // Both cases give the maximum, so the result doesn't fall as the vehicle takes damage.
            return static_cast<float>(maxArmor);
        case Attack:
            return static_cast<float>(attack);
        case Speed:
            return speed;
        case RoF:
            return rof;
        case Regeneration:
            return static_cast<float>(regeneration);
        case RocketAttack:
            return static_cast<float>(rocketAttack);
        case IRCMRoF:
            return ircmRof;
        case TakenDamageRatio:
            return takenDamageRatio;
        case Shield:
            return static_cast<float>(shield);
        default:
            // A parameter without a case counts as 0 in the formula instead of raising an error.
            return 0;
    }
}

float TankData::NewbieRatio(float ratioAtFirstLevel) const {
    if (!newbie) return 1;
    // Guards the division below; without buffed levels a newcomer keeps the full first-level
    // ratio.
    if (GameData::lastLevelWithBuff <= 0) return ratioAtFirstLevel;
    // With a ratio of 0.5 and 10 buffed levels, level 1 gives 0.5, level 6 gives 0.75, and level
    // 11 reaches 1.
    const float gained =
        static_cast<float>(playerLevel - 1) / static_cast<float>(GameData::lastLevelWithBuff);
    return Lerp(ratioAtFirstLevel, 1, gained);
}

Bytes TankData::Serialize(const TankData& record) {
    Bytes bytes;
    VisitFields(record, Writer{bytes});
    return bytes;
}
std::shared_ptr<TankData> TankData::Deserialize(std::span<const std::byte> bytes) {
    auto record = std::make_shared<TankData>();
    std::size_t index = 0;
    VisitFields(*record, Reader{bytes, index});
    RealtimeBytes::CheckEnd(bytes, index);
    // `maxSpeed` isn't in the payload and would otherwise stay 0.
    record->RecalcMaxSpeed();
    return record;
}
