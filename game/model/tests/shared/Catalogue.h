// What a small game server would answer: the tests' catalogue and a player who owns a part of it.
#pragma once

// The options that LoadOptions reads, and the source of many numbers in the tests, so a change
// here has to be followed there. Vehicle 1 starts with armor 100, and its levels give 10, 25 or 45
// in all, not one after the other. Patterns and decals add a share of the base: 0.1 makes 10.
// inventionTime is in minutes and speedupPrices is what skipping the whole wait costs, so 10
// minutes cost 5. Vehicle 1 has no steps for its cannon, which therefore counts as fully upgraded.
// Lists may be empty, and vehicles may leave out most of their fields.
inline constexpr const char* kOptions = R"({
    "GameData": {
        "gameModes": {"Deathmatch": true, "Team": true},
        "battleRoomLifetime": 10,
        "newbie": {"battleCountWithBuff": 5, "givenDamageRatio": 2, "takenDamageRatio": 0.5},
        "PricesMultipliers": {"isEnabled": true, "groups": [
            {"multiplier": 1, "minExperience": 0, "maxExperience": 913},
            {"multiplier": 2, "minExperience": 914, "maxExperience": 4000000000}]}
    },
    "HangarController": {"refuellingTime": 60},
    "SocialSettings": {},
    "DailyBattleBonus": {"days": []},
    "BonusItems": {"fuel": 12, "items": [], "crew": {"crewId": 0, "decorations": []},
                   "tank": {"tankId": 6, "camouflageId": 5, "decalId": 0, "decorations": []}},
    "BotSettings": {"isBotsEnabled": true, "minBotCount": 3, "maxBotCount": 5,
                    "fighterBot": {"camouflages": [{"id": 5, "chance": 30}], "maxTurretRotation": 90}},
    "TanksData": {
        "consumables": [], "kits": [],
        "tanks": [
            {"id": 1, "tankName": "Small One", "position": 3, "tankGroup": 1, "baseArmor": 100, "baseDamage": 10,
             "baseSpeed": 5, "baseROF": 6,
             "armorUpgrades": [{"primaryGain": 10}, {"primaryGain": 25, "secondaryGain": 7}, {"primaryGain": 45}],
             "engineUpgrades": [{"primaryGain": 1}]},
            {"id": 6, "tankName": "Extra", "position": 1, "tankGroup": 2, "availabilityLevel": 5, "tankType": "7",
             "baseArmor": 200},
            {"id": 15, "tankName": "Lesson", "position": 3, "tankType": "heavy", "hidden": 1,
             "engineUpgrades": [{}, {}, {}], "tracksUpgrades": [{}, {}]}
        ],
        "modules": [{
            "speedupPrices": [5, 20, 50], "inventionTime": [10, 60, 240],
            "cannonInfo": {"type": "Cannon", "primaryParameter": "Damage", "secondaryParameter": "None",
                           "priceRatio": 1.5, "prices": [0, 333, 2500]},
            "reloaderInfo": {"type": "Reloader", "primaryParameter": "RoF", "secondaryParameter": "IRCMRoF"},
            "armorInfo": {"type": "armor", "primaryParameter": "Armor", "secondaryParameter": "None"},
            "engineInfo": {"type": "Engine", "primaryParameter": "Speed", "secondaryParameter": "None"},
            "tracksInfo": {"type": "Tracks", "primaryParameter": "Speed", "secondaryParameter": "None"}
        }],
        "patterns": [
            {"id": 5, "lifetime": 24, "armorGain": 0.1, "pricesToGroups": [{"currency": "Gold", "value": "7"}]},
            {"id": 8, "lifetime": 48, "armorGain": 0.2},
            {"id": 11, "damageGain": 0.05}, {"id": 1}, {"id": 2}, {"id": 3}, {"id": 4}, {"id": 6}, {"id": 7}
        ],
        "decals": [{"id": 3, "position": 2, "lifetime": 24, "armorGain": 0.01}, {"id": 4, "position": 1}],
        "nonConsumables": [{"id": 1, "name": "air_turn", "prefabName": "", "interceptionProbability": 0,
                            "flightDistance": 0, "flightSpeed": 0, "captureTime": 0, "reloadTime": 8}]
    },
    "WheelOfFortune": {"sectors": [{"type": "money", "money": {"currency": "Gold", "value": 1},
                                     "sector": 1, "backColor": "Gold"}], "attempts": 2},
    "MatchmakerSettings": {"rules": [{}], "specialCountries": ["RU", "Ua"]},
    "TournamentAwards": {"endTime": 4000000000},
    "Chat": {},
    "DonateCatalog": [], "Kits": {"kitsAfterBattleShowingRate": 1000},
    "ProfileInfo": {},
    "Maps": [
        {"mapId": 1000, "isEnabled": true, "mapLevel": 1, "tutorMap": false, "fuelRequired": 1},
        {"mapId": 1401, "isEnabled": true, "mapLevel": 1, "tutorMap": false, "fuelRequired": 1},
        {"mapId": 1402, "isEnabled": true, "mapLevel": 3, "tutorMap": true, "fuelRequired": 2},
        {"mapId": 1403, "isEnabled": false, "mapLevel": 1, "tutorMap": false, "fuelRequired": 1}
    ],
    "ClanSettings": {"maxMembers": 20}
})";

// The stored player whom LoadAll reads after the options. He is at the first point of level 2 and
// owns vehicle 1 with armor level 2 and camouflage 5, which gives armor 135. Some entries are
// there to be dropped on loading: the award that is a number, the consumable without a count and
// the decal without an end. It has no revision, so after LoadAll alone SaveSoon sends nothing
// until an Update brings one. Tests that need another player parse this text anew and change the
// tree, so the text itself stays the same for all.
inline constexpr const char* kProfile = R"({
    "playerId": 77,
    "timestamp": 1234,
    "data": {
        "Gold": 50, "Silver": 700, "NickName": "Red Fox", "Experience": 500, "Fuel": 7.5, "MaxFuel": 10,
        "LastVisit": 1, "CurrentTank": 1, "EULA": true, "League": "Silver", "LastLevelUpAward": 2,
        "Tanks": {"1": {"tankId": 1, "awaitedModule": "Cannon", "moduleReadyTime": 5, "camouflageId": 5, "decalId": 9,
                        "battlesCount": 3, "ownedCamouflages": [{"id": 5, "lifetime": 24, "deathTime": 9000000000}],
                        "ownedDecals": [{"id": 3, "lifetime": 24}],
                        "moduleLevels": {"Cannon": 0, "reloader": 0, "Armor": 2, "Engine": 0, "Tracks": 0}}},
        "CompletedTutorials": {"battle": true, "name": true, "shop": false, "bank": true},
        "AvatarOption": "ShowNothing", "ControlOption": 1, "GameMode": 2, "LanguageIndex": 3,
        "OverallBattleStatisticsJson": "{\"BattlesCount\": 4}",
        "Kits": {"Newbie": {"vip": {}, "old": {}}, "Unknown": {}},
        "KitsAwards": [{"itemId": "vip", "price": {"currency": "Gold", "value": 5}}, 3],
        "Consumables": {"a": {"id": 1, "count": 2, "deathTime": 0}, "b": {"id": 2}, "c": {"id": 3, "count": 0, "deathTime": 0}},
        "SuperWeaponsInventoryPanelItems": [], "WheelOfFortune": {"attempts": 3},
        "SocialActivity": ["joined", "Joined"], "DoubleExpTanks": [1], "VequorOffers": {"x": {"status": "installed"}},
        "IsGoldDiscountLimitReached": false, "IsSilverDiscountLimitReached": false, "IsVipDiscountLimitReached": false,
        "ClanInfo": {"name": "Foxes"}, "Ads": {"platform": "Other"}
    }
})";
