#pragma once

/// The quests as their window shows them.
class QuestsViewModel {};
