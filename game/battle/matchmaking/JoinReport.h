#pragma once

class IProfile;

/// Tells the analytics services that the player enters a battle on that map.
void ReportJoinBattle(const IProfile& profile, int mapId);
/// The same without the second analytics service, which gets no reports of platoon rooms.
void LogJoinBattle(const IProfile& profile, int mapId);
