#pragma once

/// The daily quests.
class QuestModel {};
