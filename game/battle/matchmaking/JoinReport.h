#pragma once

class IProfile;

/// Tells the analytics services that the player enters a battle on that map.
void ReportJoinBattle(const IProfile& profile, int mapId);
