#pragma once

#include <map>

#include <wx/control.h>

// The toolkit's header makes a text of a narrow literal, which the program forbids: here it takes a wide one.
#pragma push_macro("WXDLLIMPEXP_DATA_STC")
#undef WXDLLIMPEXP_DATA_STC
#define WXDLLIMPEXP_DATA_STC(type) const wchar_t
#define wxSTCNameStr styledTextName
#include <wx/stc/stc.h>
#undef wxSTCNameStr
#pragma pop_macro("WXDLLIMPEXP_DATA_STC")

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/grid/auto_complete_handler.h"
#include "widgets/windows/typed_text.h"

namespace qwx {

class TransientWindow;

/// What the colours of the editor are for. Each has a light and a dark variant.
enum class EditorColour {
    Background,
    Margin,
    Text,
    QuotedName,
    String,
    Unit,
    Number,
    UnknownName,
    Operator,
    Comment,
    Function,
    Constant,
    Variable,
    Error,
    Guide,
    Inactive,
    Hint,
    Selection,
    SelectedText
};

/// Where a call tip stands.
enum class CallTipPlace {
    BelowCaret,   ///< below the line with the caret, which it follows
    BelowPosition ///< below the line of its position
};

/// Edits a script: with the colours of the theme, a list of suggestions and call tips. Positions are those of
/// the text in UTF-8.
///
/// Ctrl+Z undoes what was typed since the last commit step by step, and Ctrl+Y brings it back unless a
/// command has run since: both keys are those of the commands otherwise. Tab indents, so Ctrl+Tab leads to
/// the next control.
class CodeEditor : public wxStyledTextCtrl, public TypedText, public quor::GuardedObject {
  public:
    explicit CodeEditor(wxWindow* parent);

    const quor::Signal<> textChanged;
    const quor::Signal<> focusLost;
    /// The user has changed the text and left the editor, or a command is about to run. Comes after
    /// `focusLost`.
    const quor::Signal<> editFinished;

    /// For texts that the program shows, in which nothing is unfinished.
    void showText(const quor::String& text);
    bool isUnfinished() const override { return !GetReadOnly() && GetModify() && CanUndo(); }
    void finish() override;
    void takeBack() override;

    /// What the editor suggests once `startSuggestions` has opened the list. Whoever gives it a model inserts
    /// what the user accepts.
    AutoCompleteHandler suggestions{this};

    /// The colour of a style that the text's lexer uses.
    void setStyleColour(int style, EditorColour colour);

    /// Offers suggestions for the word that begins at the position and ends at the caret. The list follows
    /// what is typed, and closes when the caret goes before the word.
    void startSuggestions(int start);
    /// Puts the text in place of that word, and the caret behind it.
    void insertSuggestion(const quor::String& text);

    /// Shows a text that begins at the place of a position, instead of the one that is shown.
    void showCallTip(const quor::String& text, int position, CallTipPlace place = CallTipPlace::BelowCaret);
    void hideCallTip();
    bool isCallTipShown() const;

  private:
    void showBorder(bool focused);
    void applyColours();
    wxPoint callTipPlace(int position, int line) const;
    void updateSuggestions();
    void onKeyDown(wxKeyEvent& event);
    void onChange(wxStyledTextEvent& event);
    void onUpdateUI(wxStyledTextEvent& event);
    void onKillFocus(wxFocusEvent& event);

    std::map<int, EditorColour> styleColours;
    int suggestionStart = 0;
    wxRect suggestionAnchor; // on the screen
    quor::GuardedPtr<TransientWindow> callTip;
    quor::String callTipText;
    bool callTipFollowsCaret = false;
    int lastCaret = 0;
    unsigned keptAtChange = 0; ///< keptTypings() when the text has last changed
};

/// How all source texts are indented and folded: four blanks, and a margin that folds what is clicked.
void setUpFolding(wxStyledTextCtrl& text);

} // namespace qwx
