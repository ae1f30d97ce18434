/*
 * Answers questions about the interface from the live object tree and keeps nothing between calls.
 * Searches and layout checks start from VisibleElements, which walks down from the root canvases
 * and skips whole branches that IsShown rejects. FindElements narrows that list with each step of
 * a selector, and WhyNotTappable tests one element with the pointer's own hit test.
 * FindLayoutFaults collects a message for each objection. DescribeScreen walks the tree itself but
 * by the same rule of visibility, so it prints only elements that selectors search too.
 */
#include "game/playtest/Screen.h"

#include "engine/interface/Canvas.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/Label.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/Selectable.h"
#include "game/model/GameData.h"
#include "game/ui/localization/Localizer.h"

using namespace engine;

namespace playtest {
namespace {

// An opacity must be above this to count, so something that has faded almost to nothing is already
// treated as gone.
constexpr float kMinOpacity = 0.02f;

// Looks at the object's own scale, canvas and group, not at those of its ancestors. Callers
// therefore have to walk from the top and stop at the first object that fails. A disabled canvas
// hides its object, while a disabled group merely loses its say.
bool IsShown(const SceneObject& object) {
    const auto* canvas = object.Get<Canvas>();
    const auto* group = object.Get<UIGroup>();
    return object.IsActiveInTree() && object.LocalScale().x != 0 && object.LocalScale().y != 0 &&
           (!canvas || (canvas->IsEnabled() && canvas->IsOnScreen())) &&
           (!group || !group->IsEnabled() || group->Opacity() > kMinOpacity);
}

// Parents come before their children, and siblings in their order. Ordinals in selectors and the
// checks that compare an element with earlier ones depend on this order.
void CollectVisible(SceneObject& object, std::vector<SceneObject*>& visible) {
    if (!IsShown(object)) return;
    visible.push_back(&object);
    for (SceneObject* child : object.Children())
        CollectVisible(*child, visible);
}

std::vector<SceneObject*> VisibleElements() {
    std::vector<SceneObject*> visible;
    for (Canvas* canvas : World::Current().FindAll<Canvas>()) {
        // Nested canvases are reached through their root; starting from them as well would list
        // their elements twice.
        if (canvas->IsRoot()) CollectVisible(canvas->GetObject(), visible);
    }
    return visible;
}

// An object can be visible while its graphic is switched off or transparent. Null covers that case
// and a missing component alike, so callers need a single test.
template <class T>
T* Drawn(const SceneObject& object) {
    T* graphic = object.Get<T>();
    return graphic && graphic->IsRunning() && graphic->Opacity() > kMinOpacity ? graphic : nullptr;
}

std::string OwnText(const SceneObject& object) {
    auto* label = Drawn<TextGraphic>(object);
    // The text comes from the layout and not from GetText(), so it is what has been laid out for
    // display.
    return label ? ToUtf8(label->GetLayout().Text()) : "";
}

/// The steps of a selector; a "/" inside of quotes belongs to the text.
std::vector<std::string_view> StepsOf(std::string_view selector) {
    std::vector<std::string_view> steps;
    bool isQuoted = false;
    std::size_t begin = 0;
    for (std::size_t i = 0; i < selector.size(); ++i) {
        // Quotes only switch the meaning of the slash and stay in the step, where Fits needs them:
        // Shop/"1/2" gives Shop and "1/2".
        if (selector[i] == '"') isQuoted = !isQuoted;
        if (selector[i] != '/' || isQuoted) continue;
        steps.push_back(selector.substr(begin, i - begin));
        begin = i + 1;
    }
    // The last step is added even when it is empty, so there is at least one. FindElements relies
    // on that when it dereferences its result.
    steps.push_back(selector.substr(begin));
    return steps;
}

/// Whether it is the translated text, whatever the game has filled in for its values ("%%0").
bool IsTextOf(std::string_view key, std::string_view text) {
    const std::string translation = Localizer::GetText(key);
    std::string_view rest = translation;
    std::size_t value = rest.find("%%");
    // Without a placeholder the texts must be equal; the looser comparison below is only for
    // filled-in values.
    if (value == rest.npos) return text == rest;
    if (!text.starts_with(rest.substr(0, value))) return false;
    while (value != rest.npos) {
        // Three characters are the two percent signs and a one-digit number. With "Level %%0 of
        // %%1" and "Level 5 of 9", the first round leaves " of %%1", finds " of " and cuts the
        // text to " of 9". The second leaves nothing to look for, and the text fits.
        rest.remove_prefix(value + 3);
        value = rest.find("%%");
        const std::size_t start = text.find(rest.substr(0, value));
        if (start == text.npos) return false;
        text.remove_prefix(start);
    }
    // The search above stops at the first occurrence, but the value may contain the tail as well.
    // For "%%0!" and "a!b!" it stops at the first "!", and only this test ties the tail to the
    // end.
    return text.ends_with(rest);
}

bool Fits(const SceneObject& object, std::string_view step) {
    if (step.size() >= 2 && step.starts_with('"')) {
        const std::string text = OwnText(object);
        // A label without text never fits, so the pattern "*" in quotes finds only labels that say
        // something.
        return !text.empty() && Matches(text, step.substr(1, step.size() - 2));
    }
    // A step with neither quotes nor @ is a pattern for the object's name, and works for objects
    // without a label too.
    if (!step.starts_with('@')) return Matches(object.Name(), step);
    const auto* label = Drawn<TextGraphic>(object);
    return label && !label->GetText().empty() && IsTextOf(step.substr(1), label->GetText());
}

Rect ScreenRect() {
    const Vector2 size = InterfaceLoop::ScreenSize();
    return {0, 0, size.x, size.y};
}

bool Overflows(TextGraphic& label) {
    const Rect box = label.GetRect().LocalRect();
    return std::ranges::any_of(label.GetLayout().Lines(), [&](const TextLayout::Line& line) {
        // A quarter of the line's height is let through above and below. In a box from 0 to 20, a
        // line from -3 to 21 is 24 high and has a slack of 6, so it passes.
        const float slack = (line.top - line.bottom) / 4;  // a line is higher than its letters
        return line.width > box.width + 2 || line.top > box.Max().y + slack || line.bottom < box.y - slack;
    });
}

/// Why a player could not read it; empty when he can.
std::string WhyIllegible(TextGraphic& label) {
    constexpr float kMinFontSize = 13;
    for (const TextLayout::Glyph& glyph : label.GetLayout().Glyphs()) {
        // Fonts reserve glyph 0 for characters that they lack.
        if (glyph.glyph == 0) return "has a character that no font has";
        if (glyph.size < kMinFontSize) return Format("has shrunk to size {0:F0}", glyph.size);
    }
    return "";
}

/// The part of the screen that its letters cover, roughly.
Rect InkRect(TextGraphic& label) {
    const Rect box = label.GetRect().LocalRect(), onScreen = label.GetRect().ScreenRect();
    // The bounds start inside out, so the first line replaces all four of them.
    Vector2 low{INFINITY, INFINITY}, high = -low;
    for (const TextLayout::Line& line : label.GetLayout().Lines()) {
        low = {std::min(low.x, line.left), std::min(low.y, line.baseline)};
        high = {std::max(high.x, line.left + line.width),
                std::max(high.y, Lerp(line.baseline, line.top, 0.7f))};
    }
    // Without lines the bounds are still infinite, and without a width the scale would divide by
    // zero, so both cases end here with an empty rectangle.
    if (label.GetText().empty() || box.width <= 0) return {};
    // Turns the label's units into those of the screen. If a box 100 wide covers 50 on the screen,
    // the scale is 0.5, and ink that starts 20 from the box's left edge lands 10 from it.
    const float scale = onScreen.width / box.width;
    const Rect ink{onScreen.x + (low.x - box.x) * scale, onScreen.y + (low.y - box.y) * scale,
                   (high.x - low.x) * scale, (high.y - low.y) * scale};
    // Text that a mask has cut away can't collide with anything.
    return Intersection(ink, ClipRectOf(label.GetObject()));
}

/// Texts of one parent, or of neighbouring widgets, that are printed over each other. Farther relatives may be
/// layers: a pop-up and what it covers.
void FindOverlappingTexts(const std::vector<SceneObject*>& elements, std::vector<std::string>& faults) {
    const auto isNear = [](const SceneObject& a, const SceneObject& b) {
        // The second half holds when b is a sibling of a's parent, such as a caption next to a
        // button with a label. It works in one direction only, which is why the caller asks both
        // ways.
        return a.Parent() == b.Parent() || a.Parent()->Parent() == b.Parent();
    };
    std::vector<std::pair<const SceneObject*, Rect>> earlier;
    for (const SceneObject* object : elements) {
        auto* label = Drawn<TextGraphic>(*object);
        if (!label) continue;
        const Rect ink = InkRect(*label);
        for (const auto& [other, otherInk] : earlier) {
            const Rect both = Intersection(ink, otherInk);
            if (ink == otherInk) continue;  // one title for two states
            if (both.width > 2 && both.height > 2 && (isNear(*object, *other) || isNear(*other, *object)))
                faults.push_back(
                    Format("the text of {0} overlaps that of {1}", object->Path(), other->Name()));
        }
        // Added after the comparisons, so each pair is tested once and no label meets itself.
        earlier.emplace_back(object, ink);
    }
}

/// Buttons of one group between which a fingertip could not choose.
void FindCrowdedControls(const std::vector<SceneObject*>& elements, std::vector<std::string>& faults) {
    // The distance is measured between centres. For a fingertip of 60, anything under 40 is too
    // close.
    const float minDistance = Pointer::FingerSize() * 2 / 3;
    const SceneObject* previous = nullptr;
    for (const SceneObject* object : elements) {
        const auto* control = object->Get<Selectable>();
        if (!control || control->look == SelectableLook::None) continue;
        if (previous && previous->Parent() == object->Parent() &&
            Distance(UIRect::Of(*previous)->ScreenRect().Center(),
                     UIRect::Of(*object)->ScreenRect().Center()) < minDistance)
            faults.push_back(
                Format("{0} is too close to {1} for a finger", object->Path(), previous->Name()));
        // Each control is compared only with the one just before it in tree order, and only if
        // both have the same parent.
        previous = object;
    }
}

bool IsOffScreen(const SceneObject& control) {
    const UIRect* rect = UIRect::Of(control);
    // Under a mask, lying outside the screen is normal for rows that can be scrolled into view.
    if (!rect || control.GetInParents<Mask>()) return false;
    const Rect whole = rect->ScreenRect(), shown = Intersection(whole, ScreenRect());
    const bool isBackdrop = whole.width >= ScreenRect().width;
    // Two units may be missing: a button 100 wide that begins at -2 still shows 98 and passes,
    // while at -3 it is reported. Anything as wide as the screen counts as a backdrop and may
    // stick out.
    return !isBackdrop && (shown.width < whole.width - 2 || shown.height < whole.height - 2);
}

/// The row's list asks its LayoutElement for the height, and ignores the "size" that a screen may give it.
bool IsHigherThanItsRow(const SceneObject& object) {
    const SceneObject* const row = object.Parent();
    const auto* const list = row && row->Parent() ? row->Parent()->Get<VerticalLayout>() : nullptr;
    const auto* const element = row ? row->Get<LayoutElement>() : nullptr;
    // Applies only to a direct child of a row whose list is enabled and sets heights. A row that
    // ignores the layout keeps its own height and is left out.
    return list && list->IsEnabled() && list->controlsHeight && !(element && element->ignoresLayout) &&
           UIRect::Of(object)->Height() > UIRect::Of(*row)->Height() + 2;
}

void Describe(SceneObject& object, int depth, std::string& lines) {
    if (!IsShown(object)) return;
    const std::size_t before = lines.size();
    const std::string text = OwnText(object);
    const auto* control = object.Get<Selectable>();
    lines += std::string(depth, ' ') + object.Name();
    if (control)
        lines += Format(" [{0}{1}]", control->GetClass().name, control->IsUsable() ? "" : ", disabled");
    if (!text.empty()) lines += " \"" + text + "\"";
    lines += '\n';
    const std::size_t after = lines.size();
    for (SceneObject* child : object.Children())
        Describe(*child, depth + 1, lines);
    // The line is written before the children are known, so it has to be taken back when nothing
    // follows it. Empty containers inside each other vanish from the innermost outwards, while a
    // container with a button below it stays, as a possible step for a selector.
    if (!control && text.empty() && lines.size() == after) lines.resize(before);  // only decoration
}

}  // namespace

// A lone "*" is used up as the leading one and leaves an empty pattern, which every text ends
// with. An asterisk in the middle is an ordinary character.
bool Matches(std::string_view text, std::string_view pattern) {
    const bool anyStart = pattern.starts_with('*');
    if (anyStart) pattern.remove_prefix(1);
    const bool anyEnd = pattern.ends_with('*');
    if (anyEnd) pattern.remove_suffix(1);
    if (anyStart && anyEnd) return text.find(pattern) != text.npos;
    return anyStart ? text.ends_with(pattern) : anyEnd ? text.starts_with(pattern) : text == pattern;
}

std::vector<SceneObject*> FindElements(std::string_view selector) {
    const std::vector<SceneObject*> visible = VisibleElements();
    // Unset means that no step has been taken and the whole screen is open. An empty list means
    // that a step found nothing, and then no later step can find anything.
    std::optional<std::vector<SceneObject*>> scopes;
    for (std::string_view step : StepsOf(selector)) {
        const std::size_t mark = step.rfind('#');
        const auto ordinal = mark == step.npos ? std::nullopt : ParseInteger(step.substr(mark + 1));
        // The "#" is cut off only when a number follows, so a name that merely contains one stays
        // whole.
        if (ordinal) step = step.substr(0, mark);

        std::vector<SceneObject*> found;
        for (SceneObject* object : visible) {
            const auto holdsIt = [&](const SceneObject* scope) { return object->IsDescendantOf(*scope); };
            if ((!scopes || std::ranges::any_of(*scopes, holdsIt)) && Fits(*object, step))
                found.push_back(object);
        }
        // Ordinals start at 1 and count all matches of the step together, not separately for each
        // scope. In Row#3/Buy the third row becomes the only scope for Buy; with just two rows the
        // whole search ends empty.
        if (ordinal && (*ordinal < 1 || *ordinal > std::ssize(found))) return {};
        scopes = ordinal ? std::vector{found[*ordinal - 1]} : found;
    }
    return *scopes;
}

std::string TextOf(const SceneObject& element) {
    std::string text = OwnText(element);
    for (const SceneObject* child : element.Children()) {
        const std::string more = IsShown(*child) ? TextOf(*child) : "";
        // The blank goes in only between two texts that both exist, so silent children leave no
        // gaps.
        text += (text.empty() || more.empty() ? "" : " ") + more;
    }
    return text;
}

Rect ClipRectOf(const SceneObject& element) {
    Rect clip = ScreenRect();
    // Starts at the parent, because an element's own mask cuts its children and not itself.
    for (const SceneObject* above = element.Parent(); above; above = above->Parent()) {
        if (above->Get<Mask>()) clip = Intersection(clip, UIRect::Of(*above)->ScreenRect());
    }
    return clip;
}

std::string WhyNotTappable(SceneObject& element) {
    const UIRect* rect = UIRect::Of(element);
    if (!rect) return "it has no rectangle";
    const Vector2 center = rect->ScreenRect().Center();
    // Comes before the hit test, so that a row scrolled out of its list is reported as out of view
    // and not as covered.
    if (!ClipRectOf(element).Contains(center)) return "it is out of view";
    const std::vector<SceneObject*> hits = Pointer::HitsAt(center);
    if (hits.empty()) return "it takes no taps";

    // A label on a button stands for the button.
    const SceneObject* receiver = Pointer::FindHandler<PointerClickHandler>(&element);
    // Some elements react to the press alone and have no click handler.
    if (!receiver) receiver = Pointer::FindHandler<PointerDownHandler>(&element);
    // The first hit must lie within the receiver, or within the element itself if nothing above it
    // handles taps. A button's own icon in front of its label is therefore no obstacle.
    if (!hits.front()->IsDescendantOf(receiver ? *receiver : element))
        return "it is covered by " + hits.front()->Path();
    const auto* control = hits.front()->GetInParents<Selectable>();
    if (control && !control->IsUsable()) return "it is disabled";
    const auto* button = dynamic_cast<const Button*>(control);
    // The button itself decides whether it would take a press at this point now, so the answer can
    // change with time.
    return button && !button->Takes(Pointer::PressBegan(center)) ? "it takes a press for a double click" : "";
}

std::vector<std::string> FindLayoutFaults() {
    std::vector<std::string> faults;
    for (const SceneObject* object : VisibleElements()) {
        if (auto* label = Drawn<TextGraphic>(*object); label && Overflows(*label))
            faults.push_back(Format("the text \"{0}\" overflows {1}", label->GetText(), object->Path()));
        if (auto* label = Drawn<TextGraphic>(*object); label && !WhyIllegible(*label).empty())
            faults.push_back(Format("the text \"{0}\" of {1} {2}", label->GetText(), object->Path(),
                                    WhyIllegible(*label)));
        // Nothing is meant to be a blank white box.
        const auto* image = Drawn<UIImage>(*object);
        const auto* mask = object->Get<Mask>();
        // Only an image left at its defaults is reported; a colour, a material or a sprite shows
        // intent. The image of a mask that doesn't show it is never seen and may stay blank.
        if (image && !image->GetSprite() && !image->GetMaterial() && image->GetColor() == Color() &&
            image->Tint() == Color() && (!mask || mask->showsImage))
            faults.push_back(object->Path() + " has no sprite");
        if ((Drawn<TextGraphic>(*object) || object->Get<Selectable>()) && IsHigherThanItsRow(*object))
            faults.push_back(object->Path() +
                             " is higher than its row, whose \"LayoutElement\" sets the height");
        if (object->Get<Selectable>() && IsOffScreen(*object))
            faults.push_back(object->Path() + " is off the screen");
    }
    // These two checks compare elements with each other, so they need the whole list and run after
    // the loop.
    FindOverlappingTexts(VisibleElements(), faults);
    if (GameData::IsMobilePlatform()) FindCrowdedControls(VisibleElements(), faults);
    return faults;
}

std::string DescribeScreen() {
    std::string lines;
    for (Canvas* canvas : World::Current().FindAll<Canvas>()) {
        if (canvas->IsRoot()) Describe(canvas->GetObject(), 0, lines);
    }
    return lines;
}

}  // namespace playtest
