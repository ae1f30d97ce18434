#pragma once

#include "game/model/Price.h"

class JsonPrefs;

/// The result of the last battle, as computed by the game server. Money and experience come in a regular and a VIP
/// variant; the player gets one of them.
struct BattleResult {
    /// Nothing changes when the response has no result.
    void Load(const JsonPrefs& response);

    /// Hits per hundred shots, rounded. More hits than shots give more than 100.
    int Accuracy() const { return Percentage(hits, shoots); }
    int AccuracySaclos() const { return Percentage(hitsSaclos, shootsSaclos); }

    bool isPending = false;  // the game server couldn't be reached; it will still pay
    int place = 100;
    bool isProperBattleEnd = false, isEnoughPlayers = false;
    VQ::Price award;
    int gold = 0, silverBase = 0, silverVIP = 0, experienceBase = 0, experienceVIP = 0, fuel = 0;
    int speedBoosters = 0, reloadBoosters = 0, attackBoosters = 0, heals = 0, mines = 0, missiles = 0;
    int shoots = 0, shootsSaclos = 0, shootsIrcm = 0, hits = 0, hitsSaclos = 0;
    int takenHits = 0, takenHitsSaclos = 0;
    int givenDamage = 0, givenDamageSaclos = 0, takenDamage = 0, takenDamageSaclos = 0;
    int frags = 0, deaths = 0, maxKillsInARow = 0;
    float mileage = 0;
    bool isBattleAsVip = false, isDoubleExp = false, isNewbie = false;

private:
    static int Percentage(int hits, int shots);
};
