/*
 * Runs a text box that keeps what is on screen apart from what counts as committed. A change of
 * the text arrives in `onText`, which tells typing from the program's own changes by the flag that
 * `replaceText` sets, and lets the validator undo a key. Typed text stays `modified` until
 * `commit`, `commitOnEnter` or `commitAsTyped` takes it over, or until Escape or `setText`
 * replaces it. The slots of the signals may destroy the edit, so methods settle their state first,
 * and check a guard before they go on.
 */
#include "widgets/inputs/text_edit.h"

#include <algorithm>
#include <string>
#include <utility>

#include "framework/base/translate.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/inputs/refreshing_forms.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/windows/app.h"
#include "widgets/windows/themed_border.h"
#include "widgets/windows/typing_pause.h"
#include "widgets/windows/unread_text.h"

namespace qwx {

namespace {

/// Gives the focus to the edit after a click on its frame, as the toolkit only handles clicks on the text
/// itself.
void takeFrameClick(TextEdit& edit, int x) {
    // A click in the text of a focused edit is left alone, as the toolkit has placed the cursor.
    // With a width of 100, a click at 5 or 95 counts as beside the text, and moves the cursor to
    // the start or the end.
    constexpr int besideText = 8;
    const int width = edit.GetSize().x;
    const bool isBeside = std::min(x, width - x) <= besideText;
    if (!edit.CanAcceptFocus() || (edit.HasFocus() && !isBeside)) return;
    edit.SetFocus();
    edit.SetInsertionPoint(x < width / 2 ? 0 : edit.GetLastPosition());
}

/// Removes tabs and line ends from a single line. Texts that are pasted from a table may have them.
void keepOneLine(TextEdit& edit) {
    if (edit.IsMultiLine() || edit.text().find_first_of(L"\t\r\n") == wxString::npos) return;
    // Line ends at the end are dropped first, so that "12\r\n" becomes "12" and not "12 ". Then
    // "\r\n" is replaced before the single characters, or it would leave two spaces.
    wxString line = edit.text();
    while (!line.empty() && wxString(L"\t\r\n").Contains(line.Last())) line.RemoveLast();
    line.Replace(L"\r\n", L" ");
    for (const wchar_t* const end : {L"\t", L"\r", L"\n"}) line.Replace(end, L" ");
    const long position = edit.GetInsertionPoint();
    // `ChangeValue` sends no text event, so `onText`, which calls this, isn't entered again.
    edit.ChangeValue(line);
    edit.SetInsertionPoint(std::min(position, edit.GetLastPosition()));
}

/// The selection before the last key in any edit.
struct {
    // All edits share this record, so `edit` tells whose selection it is. Null means that no key
    // has been pressed since an edit got the focus.
    const TextEdit* edit = nullptr;
    long start = 0;
    long end = 0;
} selectionBeforeKey;

/// Returns the selection before the last key. If the key has opened the edit in a table, the whole text
/// counts as selected.
std::pair<long, long> selectionBefore(const TextEdit& edit) {
    // The toolkit's `SetSelection` takes -1 for both ends as the whole text, so `takeBack` can
    // pass this pair on as it is.
    if (selectionBeforeKey.edit != &edit) return {-1, -1};
    return {selectionBeforeKey.start, selectionBeforeKey.end};
}

} // namespace

TextEdit::TextEdit(wxWindow* parent, const quor::String& text, long style)
    : CommittingEdit(parent, wxID_ANY, text, wxDefaultPosition, wxDefaultSize,
                     themedBorderStyle(style) | wxTE_PROCESS_ENTER, wxDefaultValidator, L"text"),
      committedText(text),
      lastValidText(text) {
    InvalidateBestSize(); // the toolkit's constructor couldn't call `DoGetSizeFromTextSize`
    Bind(wxEVT_LEFT_DOWN, [this](wxMouseEvent& event) {
        event.Skip();
        // Posted, so that the toolkit handles the click first and doesn't move the cursor
        // afterwards.
        if (!IsMultiLine())
            App::postToMainThread(this, [this, x = event.GetX()] { takeFrameClick(*this, x); });
    });
    Bind(wxEVT_TEXT, &TextEdit::onText, this);
    Bind(wxEVT_TEXT_ENTER, [this](wxCommandEvent& event) {
        if (IsMultiLine()) { // Enter starts a new line
            // The toolkit still gets the event and inserts the line end, but the parent windows
            // don't see an Enter.
            event.StopPropagation();
            return event.Skip();
        }
        const quor::Guard self(this);
        // Must be read before the commit, which clears `modified`. The parent's handler finds it
        // in the event.
        event.SetInt(isUnfinished());
        // In a table, a text that can't be committed yet may be kept as it is. Enter then ends
        // here, with no commit and no event for the parent.
        if (isUnfinished() && !completeText() && tableAround(*this) && keepUnreadText(*this)) return;
        const bool accepted = isAccepted([this] { commitOnEnter(); });
        if (accepted && self.isAlive()) GetParent()->ProcessWindowEvent(event); // a dialog may end here
    });
    Bind(EVT_TOOL_TIP_QUERY, [this](QwxToolTipQueryEvent& event) {
        event.Skip();
        const quor::String shown = GetValue();
        const int width = MeasureDc(GetFont()).GetTextExtent(shown).x;
        // The tool tip shows the text only if the field is too narrow for it. A password is left
        // out, as the tip would reveal it.
        if (!IsMultiLine() && !HasFlag(wxTE_PASSWORD) && GetSizeFromTextSize(width).x > GetSize().x)
            event.cutText = shown;
    });
    Bind(wxEVT_UPDATE_UI, [this](wxUpdateUIEvent& event) {
        event.Skip();
        // Asked again at each update, so a changed unit appears without a call from the owner.
        gtk::setEndText(*this, endText ? endText().toUtf8() : std::string());
    });
    // A selection recorded before an earlier visit to the edit must not be restored in this one.
    focusGained.connect(this, [] { selectionBeforeKey.edit = nullptr; });
    Bind(wxEVT_KEY_DOWN, &TextEdit::onKeyDown, this);
    // Up and Down end here. The toolkit would move the focus to the control above or below.
    Bind(wxEVT_CHAR, [this](wxKeyEvent& event) {
        const int key = event.GetKeyCode();
        const bool isUp = key == WXK_UP || key == WXK_NUMPAD_UP;
        const bool isDown = key == WXK_DOWN || key == WXK_NUMPAD_DOWN;
        if (IsMultiLine() || (!isUp && !isDown)) return event.Skip();
        if (AbstractGrid* const table = tableAround(*this))
            goToNextRow(*table, isUp ? -1 : 1, table->editedCell().column);
    });
    for (const auto& type : {wxEVT_LEFT_UP, wxEVT_LEFT_DCLICK, wxEVT_MIDDLE_UP, wxEVT_MOTION})
        Bind(type, &TextEdit::onMouse, this);
    // Without a border, the toolkit's frame would still be visible for a moment.
    if (HasFlag(wxBORDER_NONE) && !IsMultiLine()) gtk::setStyleSheet(*this, "entry { transition: none; }");
}

wxSize TextEdit::DoGetSizeFromTextSize(int width, int height) const {
    const wxSize size = CommittingEdit::DoGetSizeFromTextSize(width, height);
    // Edits with several lines or without a border keep the toolkit's height, and the others get
    // the common one.
    return IsMultiLine() || HasFlag(wxBORDER_NONE) ? size : wxSize(size.x, fieldHeight());
}

void TextEdit::setText(const quor::String& text) {
    // The form repeats a value that the edit already knows, so the user can type on. Another value
    // does replace the typed text.
    if (isRefreshingForm && modified && HasFocus() && text == committedText) return;
    endMultiple();
    // Replaces an invalid text by the last committed text. While a form is updated, that text may belong to
    // another item.
    const auto shown = readable(text).value_or(isRefreshingForm ? quor::String() : committedText);
    const quor::Guard self(this);
    modified = false; // the typed text has been taken or replaced
    // If "5" was typed and "5 mm" committed, setting "5 mm" again leaves "5" on the screen.
    // Another text replaces it, unless the typing goes on.
    asTyped = asTyped && (doesTypingGoOn() || shown == committedText);
    if (!asTyped) replaceText(shown);
    // Set after `replaceText`, because `onText` compares with the old committed text to decide
    // whether to emit `valueChanged`.
    if (self.isAlive()) committedText = asTyped ? shown : this->text();
}

/// Returns the text in a form that the validator accepts, or nothing.
std::optional<quor::String> TextEdit::readable(const quor::String& text) const {
    const auto isGood = [&](const quor::String& each) {
        return !validator || validator->validate(each) == ValidationState::Acceptable;
    };
    // Without a validator every text is good, so the lines below run only with one.
    if (isGood(text)) return text;
    const auto fixed = validator->fixup(text);
    return isGood(fixed) ? std::optional(fixed) : std::nullopt;
}

/// Returns what would be committed while the user types on, or nothing.
std::optional<quor::String> TextEdit::completeText() const {
    const auto read = readable(text());
    return read && (!isComplete || isComplete(*read)) ? read : std::nullopt;
}

void TextEdit::replaceText(const quor::String& newText) {
    if (newText == text()) return;
    const quor::Guard self(this);
    const long position = HasFocus() ? GetInsertionPoint() : 0;
    // `onText` clears the flag when it handles the event. It is cleared again below, or the next
    // key would pass for a change by the program if no event came.
    settingText = true;
    // The base class is named because this class's own `SetValue` calls `setText`, which would
    // lead back here.
    wxTextCtrl::SetValue(newText);
    if (!self.isAlive()) return;
    settingText = false;
    if (position > 0) SetInsertionPoint(std::min(position, GetLastPosition())); // the user may type on there
}

void TextEdit::setMultiple() {
    setMultiple(quor::translate("{Multiple}"));
}

void TextEdit::setMultiple(const quor::String& hint) {
    if (isRefreshingForm && modified && HasFocus() && multiple) return;
    // Taken before the edit is emptied. `startingText` returns the text hidden earlier if the hint
    // is already shown, so a second call doesn't lose it.
    hiddenText = startingText();
    // Cleared before the text is replaced, so that `onText` takes the empty text as the committed
    // one.
    modified = asTyped = false;
    replaceText({});
    SetHint(hint);
    multiple = true;
}

void TextEdit::clearMultiple() {
    endMultiple();
    replaceText({});
}

void TextEdit::endMultiple() {
    if (std::exchange(multiple, false)) SetHint({});
}

void TextEdit::selectAllIfFocused() {
    if (HasFocus()) SelectAll();
}

void TextEdit::setValidator(quor::RCPtr<Validator> newValidator) {
    validator = std::move(newValidator);
    // The present text may not suit the new validator, so it is corrected or replaced at once.
    fixText();
}

void TextEdit::setVerticalAlignment(int alignment) {
    if (std::exchange(verticalAlignment, alignment) == alignment) return;
    placeText();
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        placeText();
    });
}

// Moves the text by padding, as the toolkit centres it in the remaining room.
void TextEdit::placeText() {
    if (IsMultiLine()) return;
    // In an edit 40 pixels high with characters of 16, the room is 24. `wxALIGN_BOTTOM` puts all
    // 24 above the text, `wxALIGN_TOP` puts them below, and centring needs no padding.
    const int room = std::max(GetSize().y - GetCharHeight(), 0);
    const int above = verticalAlignment == wxALIGN_BOTTOM ? room : 0;
    const int below = verticalAlignment == wxALIGN_TOP ? room : 0;
    gtk::setStyleSheet(*this, "entry { transition: none; padding-top: " + std::to_string(above) +
                                  "px; padding-bottom: " + std::to_string(below) + "px; }");
}

void TextEdit::setPassword(bool hidden) {
    if (HasFlag(wxTE_PASSWORD) != hidden) ToggleWindowStyle(wxTE_PASSWORD);
}

void TextEdit::focusParent() {
    auto* target = GetParent() ? GetParent() : wxTheApp->GetTopWindow();
    if (target) target->SetFocus();
}

void TextEdit::onText(wxCommandEvent&) {
    const quor::Guard self(this);
    const bool typed = !std::exchange(settingText, false);
    // Runs before the validator, which could otherwise refuse a pasted number because of its line
    // end.
    if (typed) keepOneLine(*this);
    if (typed) takeBackInvalidKey();
    const auto newText = text();
    lastValidText = newText;
    // Must be compared before `committedText` is overwritten below.
    const bool differs = newText != committedText;
    if (typed) {
        // Only the first change since the last commit records the selection, so `takeBack` returns
        // to the state before all the typing.
        if (!modified) selectionBeforeTyping = selectionBefore(*this);
        modified = true;
        asTyped = false;
    } else if (!modified) {
        committedText = newText;
    }
    textChanged.emit(newText);
    if (!self.isAlive()) return;
    if (typed) {
        edited.emit(newText);
    } else if (differs) {
        valueChanged.emit(newText);
    }
}

void TextEdit::takeBackInvalidKey() {
    const auto typedText = text();
    // An intermediate text stays, as the user may complete it.
    if (!validator || validator->validate(typedText) != ValidationState::Invalid) return;
    const long position = GetInsertionPoint();
    ChangeValue(lastValidText);
    const auto& [edit, start, end] = selectionBeforeKey;
    // If the key has replaced selected text, that text is selected again. Otherwise the cursor
    // stays near the place of the key.
    if (edit == this && start != end) return SetSelection(start, end);
    SetInsertionPoint(std::min(position, GetLastPosition()));
}

void TextEdit::fixText() {
    // The empty text stands for several values here, and must not be validated or replaced.
    if (showsMultiple()) return;
    const auto read = readable(text());
    if (modified && !read) noteUnreadText(*this, text());
    // An unreadable text never equals the present one, so it goes on to be replaced by the
    // committed text.
    if (read == text()) return;
    const quor::Guard self(this);
    const long position = GetInsertionPoint();
    replaceText(read.value_or(committedText));
    if (self.isAlive()) SetInsertionPoint(std::min(position, GetLastPosition()));
}

void TextEdit::commit() {
    // True if the edit has lost the focus only for a while, to a dialog or another program.
    const bool isInterrupted = !HasFocus() && gtk::holdsFocus(*this);
    if (isInterrupted || (doesTypingGoOn() && HasFocus())) {
        const TypingPause pause(true);
        return commitAsTyped();
    }
    // The text was already committed by `commitAsTyped`, and typing would have cleared `asTyped`.
    // Only the committed form remains to be shown.
    if (std::exchange(asTyped, false)) return replaceText(committedText);
    const quor::Guard self(this);
    fixText();
    if (!self.isAlive()) return;
    const auto newText = text();
    const bool differs = std::exchange(committedText, newText) != newText;
    lastValidText = newText;
    if (!newText.empty()) endMultiple();
    // `modified` is cleared even if the text is the same as before, so it must come first in the
    // condition.
    if (std::exchange(modified, false) && differs) tellCommitted(newText);
}

void TextEdit::commitAsTyped() {
    // An incomplete text stays `modified`, so a later commit can still take it.
    const auto read = modified ? completeText() : std::nullopt;
    if (!read) return;
    modified = false;
    // The screen keeps the typed form. If the validator turns "5" into "5 mm", `committedText` is
    // "5 mm" while the edit shows "5".
    asTyped = true;
    if (!read->empty()) endMultiple();
    if (std::exchange(committedText, *read) != *read) tellCommitted(*read);
}

void TextEdit::tellCommitted(const quor::String& newText) {
    const quor::Guard self(this);
    committed.emit(newText);
    if (self.isAlive()) valueChanged.emit(newText);
}

void TextEdit::commitOnEnter() {
    const quor::Guard self(this);
    fixText();
    if (!self.isAlive()) return;
    // With "{Multiple}" still shown, Enter emits `enterPressed` but not `committed`, so the
    // differing values aren't overwritten.
    const bool commits = !showsMultiple();
    // Cleared before the focus moves, as losing the focus commits the edit, and the same text
    // would be told twice.
    modified = asTyped = false;
    const auto newText = text();
    const bool differs = std::exchange(committedText, newText) != newText;
    lastValidText = newText;
    if (commits) endMultiple();
    focusParent();
    if (self.isAlive()) enterPressed.emit(newText);
    if (self.isAlive() && commits) committed.emit(newText);
    if (self.isAlive() && differs) valueChanged.emit(newText);
}

void TextEdit::revert() {
    const quor::Guard self(this);
    // The text equals the committed one again, so `onText` emits `textChanged` but not
    // `valueChanged`.
    replaceText(committedText);
    if (self.isAlive()) modified = asTyped = false;
}

void TextEdit::takeBack() {
    const quor::Guard self(this);
    revert();
    if (self.isAlive()) SetSelection(selectionBeforeTyping.first, selectionBeforeTyping.second);
}

void TextEdit::onKeyDown(wxKeyEvent& event) {
    // The key hasn't changed the text yet, so this is the selection that `takeBackInvalidKey` and
    // `onText` need.
    selectionBeforeKey.edit = this;
    GetSelection(&selectionBeforeKey.start, &selectionBeforeKey.end);
    if (event.GetKeyCode() != WXK_ESCAPE) {
        event.Skip();
        App::postToMainThread(this, [this] { updateSelectionState(); });
        return;
    }
    const quor::Guard self(this);
    // Read before the text is restored, which ends the unfinished state.
    const bool isUsed = isUnfinished();
    if (isUsed)
        takeBack();
    else
        revert();
    if (!self.isAlive()) return;
    focusParent();
    if (self.isAlive()) escapePressed.emit();
    // An Escape that has undone typing is used up. One without anything to undo goes on to other
    // handlers, such as a dialog's.
    event.Skip(self.isAlive() && !isUsed);
}

void TextEdit::onMouse(wxMouseEvent& event) {
    event.Skip();
    // The toolkit would select only a part of a number, without its sign or its fraction.
    if (event.LeftDClick() && dynamic_cast<NumberValidator*>(validator.get()))
        App::postToMainThread(this, [this] { SelectAll(); });
    // Moving without a pressed button can't change the selection, but dragging can.
    if (event.Moving()) return;
    App::postToMainThread(this, [this] { updateSelectionState(); });
}

void TextEdit::updateSelectionState() {
    const quor::Guard self(this);
    long start = -1, end = -1;
    GetSelection(&start, &end);
    // A mere cursor counts as no selection, so moving it doesn't emit `selectionChanged`.
    if (start == end) start = end = -1;
    if (start != selectionStart || end != selectionEnd) {
        selectionStart = start;
        selectionEnd = end;
        selectionChanged.emit();
        if (!self.isAlive()) return;
    }
    const int length = GetLastPosition();
    // Stored before the signal, so that a nested call doesn't report the same change. As
    // `lastLength` starts at -1, the first call reports a change from -1.
    const int oldLength = std::exchange(lastLength, length);
    if (length != oldLength) lengthChanged.emit(oldLength, length);
}

} // namespace qwx
