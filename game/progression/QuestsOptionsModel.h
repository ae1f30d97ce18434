#pragma once

/// Which quests there are.
class QuestsOptionsModel {};
