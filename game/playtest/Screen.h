// What a player sees of the interface.
//
// A selector names visible elements:
//
//     Buy              an object of that name
//     Shop/Buy         one that has an ancestor "Shop"
//     "To battle"      a label with exactly that text; "*battle*" may have more around it
//     @lblBattle       a label with the text of that localization key
//     Row#3/Buy        the third match, counted in the order of the tree
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"

namespace engine {
class SceneObject;
}

namespace playtest {

/// Rows that a list has scrolled out of view count as visible.
std::vector<engine::SceneObject*> FindElements(std::string_view selector);
/// The texts of the element and of what is visible below it, without markup and with a blank between them.
std::string TextOf(const engine::SceneObject& element);
/// Why a tap on its centre would not reach it; empty when it would.
std::string WhyNotTappable(engine::SceneObject& element);
/// The part of the screen in which the masks above the element let it show.
engine::Rect ClipRectOf(const engine::SceneObject& element);

/// Text that overflows its box, images without a sprite, controls off the screen, and on touch devices controls that are
/// too close to each other, a line each.
std::vector<std::string> FindLayoutFaults();
/// The visible controls and texts as an indented tree, to write selectors from.
std::string DescribeScreen();

/// Whether `text` fits a pattern in which a leading or trailing "*" stands for anything.
bool Matches(std::string_view text, std::string_view pattern);

}  // namespace playtest
