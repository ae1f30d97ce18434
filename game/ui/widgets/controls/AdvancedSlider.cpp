/*
 * Registers AddValue as an operation, so that content can call it.
 */
#include "game/ui/widgets/controls/AdvancedSlider.h"

ENGINE_MEMBERS(AdvancedSlider, engine::Slider) {
    members.Operation("AddValue", &AdvancedSlider::AddValue);
}
