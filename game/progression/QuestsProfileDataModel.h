#pragma once

/// How far the player is with his quests.
class QuestsProfileDataModel {};
