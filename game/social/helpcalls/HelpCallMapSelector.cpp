#include "game/social/helpcalls/HelpCallMapSelector.h"

ENGINE_MEMBERS(HelpCallMapSelector, PlayerCountMapSelector) {}
