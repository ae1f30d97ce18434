/*
 * Edits a text held twice: as UTF-16 units, in which caret and anchor count, and as the UTF-8
 * string that listeners and the label receive. Keys, typed characters, pastes and finished
 * compositions go through Insert, which filters and measures them, and then through Set, which
 * stores both forms, refreshes the label and notifies. Gaining the focus starts the writing and
 * losing it ends it, so the keys that finish an edit just record the outcome and give the focus
 * away. The caret and selection are drawn by a separate graphic that reads the field's state and
 * the label's layout.
 */
#include "engine/interface/InputField.h"

#include <algorithm>
#include <unicode/ubrk.h>
#include <unicode/utf16.h>

#include "engine/scene/World.h"

ENGINE_MEMBERS(engine::InputField, engine::Selectable) {
    members.Field("text", &InputField::text);
    members.Field("characterLimit", &InputField::characterLimit);
    members.Field("limitsBytes", &InputField::limitsBytes);
    members.Field("kind", &InputField::kind);
    members.Field("multiLine", &InputField::multiLine);
    members.Field("isReadOnly", &InputField::isReadOnly);
    members.Field("keepsTextOnEscape", &InputField::keepsTextOnEscape);
    members.Field("label", &InputField::label);
    members.Field("placeholder", &InputField::placeholder);
    members.Event("onValueChanged", &InputField::onValueChanged);
    members.Event("onEndEdit", &InputField::onEndEdit);
    members.Event("onSubmit", &InputField::onSubmit);
    members.Property("Text", &InputField::GetText, &InputField::SetText);
}

namespace engine {

/// The caret and the selection, drawn beneath the text.
class TextCursor : public Graphic {
    ENGINE_CLASS(TextCursor)
public:
    Handle<InputField> field;

protected:
    void Draw(ShapeMesh& mesh) override {
        // Caret and anchor keep their values after the writing ends, so this check is what hides
        // the selection then.
        if (!field || !field->label || !field->isWriting) return;
        const TextLayout& layout = field->label->GetLayout();
        const int from = field->SelectionStart(), to = field->SelectionEnd();
        const Color32 selectionColor = ToColor32(GetColor() * Color{1, 1, 1, 0.4f});
        for (const TextLayout::Line& line : layout.Lines()) {
            if (from == to || line.end < from || line.begin > to) continue;
            const float left = layout.CaretRect(std::max(from, line.begin)).x;
            const float right = to > line.end ? line.left + line.width : layout.CaretRect(to).x;
            mesh.AddPlainQuad({left, line.bottom, right - left, line.top - line.bottom}, selectionColor);
        }
        // The caret shows in the first half of the phase. The selection is already in the mesh by
        // now, so it does not blink.
        if (field->blink > 0.5f) return;
        const Rect box = layout.CaretRect(field->caret);
        // A caret 28 high is 2 wide; below a height of 21 the minimum of 1.5 applies.
        const float width = std::max(1.5f, box.height / 14);
        mesh.AddPlainQuad({box.x - width / 2, box.y, width, box.height}, ToColor32(GetColor()));
    }
};

}  // namespace engine

ENGINE_MEMBERS(engine::TextCursor, engine::Graphic) {}

namespace engine {
namespace {

/// The next or previous grapheme cluster boundary.
int GraphemeBoundary(const std::u16string& text, int at, bool forward) {
    // Opened once and shared by all fields; the text is set anew on each call, so nothing carries
    // over from the last one.
    static UBreakIterator* breaks = [] {
        UErrorCode error = U_ZERO_ERROR;
        return ubrk_open(UBRK_CHARACTER, "en", nullptr, 0, &error);
    }();
    UErrorCode error = U_ZERO_ERROR;
    ubrk_setText(breaks, text.data(), std::int32_t(text.size()), &error);
    const int found = forward ? ubrk_following(breaks, at) : ubrk_preceding(breaks, at);
    // At either end of the text there is no further boundary, and the caret stays at that end.
    // Elsewhere a letter and its combining accent, two units, are passed in one step.
    return found == UBRK_DONE ? (forward ? int(text.size()) : 0) : found;
}

/// The start of the next or previous word.
int WordBoundary(const std::u16string& text, int at, bool forward) {
    const auto isBlank = [&](int i) { return text[std::size_t(i)] == u' '; };
    // In "ab  cd", going forward from 0 passes the word and then the blanks, giving 4. Going back
    // from 4 passes the blanks and then the word, giving 0. Tabs and line breaks count as parts of
    // words.
    if (forward) {
        while (at < int(text.size()) && !isBlank(at))
            ++at;
        while (at < int(text.size()) && isBlank(at))
            ++at;
    } else {
        while (at > 0 && isBlank(at - 1))
            --at;
        while (at > 0 && !isBlank(at - 1))
            --at;
    }
    return at;
}

}  // namespace

void InputField::SetParts(TextGraphic* newLabel, Graphic* newPlaceholder) {
    label = newLabel;
    placeholder = newPlaceholder;
    // Enabling again applies the wrapping to the new label and shows the text in it.
    if (IsRunning()) OnEnable();
}

void InputField::SetCharacterLimit(int limit) {
    characterLimit = limit;
    // Storing the same text again cuts it to the new limit, and listeners hear of it if something
    // was cut.
    Set(units, caret, true);
}

int InputField::LengthOf(std::u16string_view value) const {
    if (!limitsBytes) return int(value.size());
    int bytes = 0;
    for (const char16_t c : value)
        bytes += c < 0x80 ? 1 : c < 0x800 || U16_IS_SURROGATE(c) ? 2 : 3;
    return bytes;
}

void InputField::SetText(std::string_view value) {
    std::u16string written = ToUtf16(value);
    // Measured before the move, as the order in which the arguments are evaluated is not fixed.
    const int end = int(written.size());
    if (Set(std::move(written), end, true)) textBefore = units;
}

bool InputField::Set(std::u16string value, int newCaret, bool notify) {
    if (characterLimit > 0 && LengthOf(value) > characterLimit) {
        // With a limit of 4 bytes, a letter and an emoji take 5. Removing the second half leaves
        // 3, which fits, and the check below then removes the lone first half.
        while (LengthOf(value) > characterLimit)
            value.pop_back();
        // Don't split a surrogate pair.
        if (!value.empty() && U16_IS_LEAD(value.back())) value.pop_back();
    }
    // Caret and selection stay untouched here, which is why Insert places the caret itself
    // afterwards.
    if (value == units) return false;
    units = std::move(value);
    text = ToUtf8(units);
    // The text may have been cut to less than the wanted position.
    caret = anchor = std::min(newCaret, int(units.size()));
    Show();
    // Comes last, so that listeners find text, caret and label already up to date.
    if (notify) onValueChanged(text);
    return true;
}

void InputField::Show() {
    if (label)
        label->SetText(kind == InputKind::Password ? ToUtf8(std::u16string(units.size(), u'•')) : text);
    // The composition is spliced into the label alone; units and text stay without it until
    // InsertComposition. For a password it is not shown, since it would be readable.
    composed = isWriting ? Devices::Get().Composition() : "";
    if (label && !composed.empty() && kind != InputKind::Password) {
        std::u16string shown = units;
        shown.insert(std::size_t(caret), ToUtf16(composed));
        label->SetText(ToUtf8(shown));
    }
    if (placeholder) placeholder->SetEnabled(units.empty() && composed.empty());
    ShowCaret();
}

void InputField::ShowCaret() {
    // Restarts the blinking, so the caret is visible right after an edit or a move.
    blink = 0;
    if (cursor) cursor->MarkChanged();
    if (!label || multiLine || (!isWriting && scrollOffset == 0)) return;
    // A text longer than the field moves so that its caret is seen, and afterwards its start.
    UIRect& rect = label->GetRect();
    const UIRect* view = rect.Parent();
    if (!view) return;
    const TextLayout& layout = label->GetLayout();
    const Rect viewRect = view->LocalRect();
    const float right = viewRect.x + viewRect.width - 3;
    // The label's place without its present scroll, so the positions below do not depend on the
    // last result.
    const float start = label->GetObject().LocalPosition().x - scrollOffset;
    const auto [left, end] =
        std::minmax({start + layout.CaretRect(0).x, start + layout.CaretRect(int(units.size())).x});
    const float at = start + layout.CaretRect(caret).x;
    float wanted = 0;
    if (isWriting) {
        // Scrolls no further than needed to bring the caret inside. With left 0, right 97 and a
        // text ending at 150, a caret at the end gives -53. Moving it to 40 then gives -40, which
        // puts it at the left edge.
        wanted = std::max(std::min(scrollOffset, right - at), left - at);
        // Keeps a shortened text from staying scrolled away: once it fits, the lower bound is 0
        // and so is the result.
        wanted = Clamp(wanted, std::min(0.0f, right - end), 0);
    }
    if (wanted == scrollOffset) return;
    rect.SetAnchoredPosition(rect.AnchoredPosition() + Vector2{wanted - scrollOffset, 0});
    scrollOffset = wanted;
    // The cursor draws with the label's layout coordinates, so both must move together.
    if (cursor) cursor->GetRect().SetAnchoredPosition(rect.AnchoredPosition());
}

void InputField::OnEnable() {
    Selectable::OnEnable();
    // The UTF-8 string is what the member list exposes, so the editing form is derived from it
    // here.
    units = ToUtf16(text);
    if (label) {
        // The cursor lies beneath the label with the same rectangle, so they share their coordinates.
        if (!cursor) {
            UIRect& from = label->GetRect();
            UIRect& box = UIRect::Create("Cursor", *from.Parent());
            box.SetPivot(from.Pivot());
            box.SetAnchors(from.AnchorMin(), from.AnchorMax());
            box.SetSizeDelta(from.SizeDelta());
            box.SetAnchoredPosition(from.AnchoredPosition());
            box.GetObject().SetSiblingIndex(from.GetObject().SiblingIndex());
            TextCursor& created = box.GetObject().Add<TextCursor>();
            created.field = this;
            // Presses pass through to what lies beneath.
            created.SetAcceptsPointer(false);
            created.SetColor(label->GetColor());
            cursor = created;
        }
        label->SetWrap(multiLine);
        label->SetCanBeCulled(false);  // a long text scrolls far out of its place, and its end is seen then
        cursor->SetCanBeCulled(false);
    }
    Show();
}

void InputField::OnDisable() {
    Deactivate();
    // Clears without raising onValueChanged.
    if (kind == InputKind::Password) Set({}, 0, false);  // a password does not outlive its window
    Selectable::OnDisable();
}

void InputField::ShowState(SelectableState state, bool instant) {
    Selectable::ShowState(state, instant);
    if (state == SelectableState::Disabled) Deactivate();
}

InputField* InputField::Focused() {
    const SceneObject* focused = Pointer::Focused();
    return focused ? focused->Get<InputField>() : nullptr;
}

void InputField::Deactivate() {
    // Checked first, so that closing one field does not take the focus from another.
    if (Pointer::Focused() == &GetObject()) Pointer::SetFocus(nullptr);
}

void InputField::OnFocusGained() {
    if (!IsUsable()) return Pointer::SetFocus(nullptr);
    isWriting = true;
    keyboard = KeyboardState::Visible;
    textBefore = units;
    // A press with the pointer moves the caret to its own place after this.
    caret = anchor = int(units.size());
    Devices::Get().windowRequests.textEntry = true;
    Devices::Get().windowRequests.textRect = UIRect::Of(GetObject())->ScreenRect();
    Show();
    UpdateState();
}

void InputField::OnFocusLost() {
    // Comes before the flag is cleared, as the text is still being written. A listener may end the
    // writing during this call; the exchange below then returns early, and onEndEdit is not raised
    // twice.
    if (isWriting) InsertComposition();
    if (!std::exchange(isWriting, false)) return;
    // Done and Cancelled, set by PressKey before it gives up the focus, are left standing.
    if (keyboard == KeyboardState::Visible) keyboard = KeyboardState::Hidden;
    Devices::Get().windowRequests.textEntry = false;
    Show();
    UpdateState();
    onEndEdit(text);
}

void InputField::OnFrame() {
    if (!isWriting) return;
    const Devices& devices = Devices::Get();
    // A copy, because handling a key can run listeners while the loop is under way.
    const std::vector<Typed> input(devices.TypedInput().begin(), devices.TypedInput().end());
    for (const Typed& typed : input) {
        // An earlier key of the same frame, such as Return, may have ended the writing; the rest
        // is then dropped.
        if (!isWriting) return;
        if (typed.key != Key::None)
            PressKey(typed.key, typed.modifiers);
        else if (!Has(typed.modifiers, KeyModifiers::Control))
            Insert(ToUtf16(typed.text));
    }
    if (composed != devices.Composition()) Show();
    const float was = blink;
    // Unscaled, so the caret also blinks while the game's time stands still. The mesh is rebuilt
    // just when the phase crosses into the other half, not every frame.
    blink += World::Current().UnscaledDeltaTime();
    if (blink > 1) blink -= 1;
    if (cursor && (was > 0.5f) != (blink > 0.5f)) cursor->MarkChanged();
}

bool InputField::Accepts(char16_t c, std::u16string_view value, std::size_t at) const {
    const bool isDigit = c >= u'0' && c <= u'9';
    switch (kind) {
        case InputKind::Integer:
        case InputKind::Decimal:
            // Nothing may go before a leading minus: at the start of "-5", both a digit and a
            // second minus are refused.
            if (at == 0 && value.starts_with(u'-')) return false;
            return isDigit || (c == u'-' && at == 0) ||
                   (c == u'.' && kind == InputKind::Decimal && value.find(u'.') == value.npos);
        case InputKind::LettersAndDigits:
            return isDigit || (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z');
        case InputKind::Any:
        case InputKind::Password:
            break;
    }
    return c >= u' ' || (c == u'\n' && multiLine) || c == u'\t';
}

void InputField::Insert(std::u16string_view inserted) {
    if (isReadOnly) return;
    std::u16string value = units;
    std::size_t at = std::size_t(SelectionStart());
    // The selection goes first, so its characters count neither for the limit nor for a second
    // decimal point.
    value.erase(at, std::size_t(SelectionEnd()) - at);
    // What does not fit is left out of the new part, not cut off the end of the old one.
    int length = LengthOf(value);
    for (const char16_t c : inserted) {
        // Refused characters are skipped and the rest still goes in: "12a3" becomes "123" in an
        // integer field.
        if (!Accepts(c, value, at)) continue;
        length += LengthOf({&c, 1});
        // Stops at the first character that does not fit, even if a later, shorter one would. With
        // a limit of 5 bytes and "abc" present, inserting "€x" adds nothing.
        if (characterLimit > 0 && length > characterLimit) break;
        value.insert(at++, 1, c);
    }
    if (at > 0 && U16_IS_LEAD(value[at - 1])) value.erase(--at, 1);  // half of a surrogate pair
    Set(std::move(value), int(at), true);
    // Needed when the text came out unchanged, as Set leaves the caret alone then. The size is
    // read again because a listener may have replaced the text.
    caret = anchor = std::min(int(at), int(units.size()));
    ShowCaret();
}

void InputField::InsertComposition() {
    if (const std::string taken = Devices::Get().TakeComposition(); !taken.empty()) Insert(ToUtf16(taken));
}

void InputField::EraseSelection() {
    // Inserting nothing replaces the selection by nothing, and brings the read-only check and the
    // notification with it.
    Insert({});
}

void InputField::MoveCaret(int to, bool selects) {
    caret = std::clamp(to, 0, int(units.size()));
    // Otherwise the anchor stays, and the selection spans from it to the caret, in either
    // direction.
    if (!selects) anchor = caret;
    ShowCaret();
}

void InputField::Select(int from, int to) {
    anchor = std::clamp(from, 0, int(units.size()));
    MoveCaret(to, true);
}

void InputField::PressKey(Key key, KeyModifiers modifiers) {
    const bool selects = Has(modifiers, KeyModifiers::Shift);
    const bool command = Has(modifiers, KeyModifiers::Control);
    const auto step = [&](bool forward) {
        // Without Shift, an arrow key collapses the selection to its edge: with 2..6 selected,
        // Left gives 2 and Right gives 6.
        if (caret != anchor && !selects) return forward ? SelectionEnd() : SelectionStart();
        return command ? WordBoundary(units, caret, forward) : GraphemeBoundary(units, caret, forward);
    };
    const auto line = [&](float direction) {
        const Rect box = label ? label->GetLayout().CaretRect(caret) : Rect{};
        // Aims one line height from the caret's middle, with y growing upwards. For a caret box at
        // y 100 and 20 high, up looks at 130 and down at 90.
        return label ? label->GetLayout().CaretIndexNear({box.x, box.y + box.height * (0.5f + direction)})
                     : caret;
    };
    switch (key) {
        case Key::Left:
            return MoveCaret(step(false), selects);
        case Key::Right:
            return MoveCaret(step(true), selects);
        case Key::Up:
        case Key::Down:  // in a single line they are left to the list beside it
            if (multiLine) MoveCaret(line(key == Key::Up ? 1 : -1), selects);
            return;
        case Key::Home:
            return MoveCaret(0, selects);
        case Key::End:
            return MoveCaret(int(units.size()), selects);
        case Key::Backspace:
        case Key::Delete:
            // Must precede the next step, which would otherwise leave a selection behind in a
            // read-only field.
            if (isReadOnly) return;
            // Without a selection, one is made over the neighbouring character or, with Control,
            // up to the word boundary.
            if (caret == anchor) anchor = step(key == Key::Delete);
            return EraseSelection();
        case Key::Escape:
        case Key::Back:
            keyboard = KeyboardState::Cancelled;
            if (!keepsTextOnEscape) {
                // Thrown away, or OnFocusLost would write it into the restored text.
                Devices::Get().TakeComposition();
                Set(textBefore, int(textBefore.size()), true);
            }
            return Deactivate();
        case Key::Return:
        case Key::KeypadEnter:
            if (multiLine) return Insert(u"\n");
            // Written down first, so that onSubmit receives the complete text.
            InsertComposition();
            keyboard = KeyboardState::Done;
            onSubmit(text);
            return Deactivate();
        default:
            if (command) PressShortcut(key);
    }
}

void InputField::PressShortcut(Key key) {
    const auto copy = [&] {
        if (kind == InputKind::Password || caret == anchor) return;
        const std::size_t from = std::size_t(SelectionStart());
        Devices::Get().Copy(
            ToUtf8(std::u16string_view(units).substr(from, std::size_t(SelectionEnd()) - from)));
    };
    const std::string& letter = Devices::Get().Character(key);
    if (letter == "A") Select(0, int(units.size()));
    if (letter == "C" || letter == "X") copy();
    // A read-only field just copies, since Insert refuses the erasing.
    if (letter == "X") EraseSelection();
    if (letter == "V") {
        std::string pasted = Devices::Get().ReadClipboard();
        if (!multiLine) {
            // For a text of nothing but line breaks the search gives npos, and adding 1 wraps to
            // 0, which erases it all. Otherwise "a\nb\r\n" ends up as "a b".
            pasted.erase(pasted.find_last_not_of("\r\n") + 1);
            pasted = ReplaceAll(pasted, "\n", " ");
        }
        Insert(ToUtf16(pasted));
    }
}

int InputField::CaretIndexAt(Vector2 screen) const {
    return label ? label->GetLayout().CaretIndexNear(label->GetRect().FromScreen(screen)) : 0;
}

void InputField::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (!IsUsable()) return;
    if (event.id != Devices::kMouseTouch) ++Devices::Get().windowRequests.textStarts;
    // The composition belongs at the old caret, so it is inserted before the press moves it.
    if (isWriting) InsertComposition();
    // Must come before MoveCaret, as gaining the focus puts the caret at the end of the text.
    Activate();
    MoveCaret(CaretIndexAt(event.position), Has(Devices::Get().Modifiers(), KeyModifiers::Shift));
}
void InputField::OnPointerClick(PointerEvent&) {}  // keeps the click from bubbling up
void InputField::OnDrag(PointerEvent& event) {
    // The anchor stays where the press put it, so dragging selects from there.
    if (isWriting) MoveCaret(CaretIndexAt(event.position), true);
}

}  // namespace engine
