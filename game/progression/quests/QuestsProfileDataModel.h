// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// How far the player is with his quests.
class QuestsProfileDataModel {};
