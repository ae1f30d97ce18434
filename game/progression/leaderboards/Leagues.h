#pragma once

#include <optional>
#include <vector>

#include "engine/base/Members.h"
#include "game/model/Price.h"
#include "game/model/records/League.h"
#include "game/ports/ILeagues.h"

class IProfile;

struct LeagueCupColor {
    ENGINE_RECORD(LeagueCupColor)
    League league = League::None;
    engine::Color color;
};

/// The leagues of the options, and whether an award for reaching one waits. The server decides who is in which.
class Leagues : public ILeagues {
public:
    struct Settings {
        ENGINE_RECORD(Settings)
        std::optional<engine::Color> ColorOf(League league) const;

        std::vector<LeagueCupColor> colors;
    };

    struct LeagueModel {
        explicit LeagueModel(const engine::Value& dict);

        ::League League = ::League::None;
        std::uint64_t MinExperience = 0, MaxExperience = 0;
        std::optional<VQ::Price> Award;
    };

    inline static bool Enabled = false;
    static std::vector<LeagueModel> PlayerLeagues, ClanLeagues;
    /// In the player's language.
    static std::string NameOf(League league);

    explicit Leagues(IProfile& profile) : profile(profile) {}
    void Load(const engine::Value& options) override;

    /// Only without a clan.
    bool PlayerLeagueAwardAvailable() const;
    /// Only for the clan's commander.
    bool ClanLeagueAwardAvailable() const;
    bool AnyLeagueAwardAvailable() const { return AvailableAward().has_value(); }
    std::optional<VQ::Price> AvailableAward() const;
    /// The league whose award comes next: that of the clan, for its members.
    League CurrentPlayerOrClanLeague() const;
    /// The league in which he competes on the boards of an area; on "clans" it is his clan's.
    League LeagueOn(std::string_view area) const;

private:
    IProfile& profile;
};
