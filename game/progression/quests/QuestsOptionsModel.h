// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Which quests there are.
class QuestsOptionsModel {};
