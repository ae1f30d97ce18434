// An editable text field.
#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"

namespace engine {

ENGINE_ENUM(InputKind, Any, Integer, Decimal, LettersAndDigits, Password)
ENGINE_ENUM(KeyboardState, Hidden, Visible, Done, Cancelled)

/// Shows its text in a child label, and takes keyboard input while it has the focus.
class InputField : public Selectable, public PointerClickHandler, public DragHandler {
    ENGINE_CLASS(InputField)
public:
    ActionList<std::string> onValueChanged;
    /// The player is done: by the Return key, or by leaving the field.
    ActionList<std::string> onEndEdit;
    ActionList<std::string> onSubmit;  // by the Return key only

    const std::string& GetText() const { return text; }
    /// Truncates to the limit, and raises onValueChanged on a change.
    /// The caret goes to its end, and Escape returns to it.
    void SetText(std::string_view value);
    /// In UTF-16 units or, with `limitsBytes`, in bytes of UTF-8; 0 for none.
    int CharacterLimit() const { return characterLimit; }
    void SetCharacterLimit(int limit);
    bool isReadOnly = false;
    /// Escape ends the writing, but doesn't restore the text from before.
    bool keepsTextOnEscape = false;
    void SetKind(InputKind value) { kind = value; }
    /// The label for the text, and what shows while there is none.
    void SetParts(TextGraphic* label, Graphic* placeholder);

    /// The field that has the keyboard; null for none.
    static InputField* Focused();
    /// Takes the keyboard, or gives it back.
    void Activate() { Pointer::SetFocus(&GetObject()); }
    void Deactivate();
    bool IsWriting() const { return isWriting; }
    /// Of the on-screen keyboard, or of the real one in its place. Done stays until the field is used again.
    KeyboardState Keyboard() const { return keyboard; }

    /// Caret positions lie between characters; start and end are equal without a selection.
    int Caret() const { return caret; }
    int SelectionStart() const { return std::min(caret, anchor); }
    int SelectionEnd() const { return std::max(caret, anchor); }
    void Select(int from, int to);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnFocusGained() override;
    void OnFocusLost() override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;
    void ShowState(SelectableState state, bool instant) override;

private:
    friend class TextCursor;
    /// What counts for the limit.
    int LengthOf(std::u16string_view value) const;
    /// Returns whether that is a change.
    bool Set(std::u16string value, int newCaret, bool notify);
    void Show();
    void ShowCaret();
    void Insert(std::u16string_view inserted);
    /// Writes down what the input method is still composing.
    void InsertComposition();
    void EraseSelection();
    void PressKey(Key key, KeyModifiers modifiers);
    /// With Control: select all, copy, cut, paste.
    void PressShortcut(Key key);
    void MoveCaret(int to, bool selects);
    int CaretIndexAt(Vector2 screen) const;
    /// Whether the character may stand at that place of the text.
    bool Accepts(char16_t character, std::u16string_view text, std::size_t at) const;

    std::string text;
    std::u16string units;
    int characterLimit = 0;
    bool limitsBytes = false;
    InputKind kind = InputKind::Any;
    bool multiLine = false;
    Handle<TextGraphic> label;
    Handle<Graphic> placeholder;
    Handle<Graphic> cursor;

    bool isWriting = false;
    std::string composed;  // by the input method, and shown at the caret
    KeyboardState keyboard = KeyboardState::Hidden;
    int caret = 0, anchor = 0;
    std::u16string textBefore;  // Escape restores it
    float scrollOffset = 0;     // of the label, to keep the caret of a long text in view
    float blink = 0;            // phase, 0..1
};

}  // namespace engine
