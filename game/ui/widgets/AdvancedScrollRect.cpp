/*
 * Registers the scroll view type without members of its own.
 */
#include "game/ui/widgets/AdvancedScrollRect.h"

ENGINE_MEMBERS(VQ::UI::AdvancedScrollRect, engine::ScrollView) {}
