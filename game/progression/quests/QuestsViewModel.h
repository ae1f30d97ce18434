// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The quests as their window shows them.
class QuestsViewModel {};
