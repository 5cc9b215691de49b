#pragma once

#include <map>

#include <wx/control.h>

// Replaces a narrow literal in the toolkit's header by a wide one, which the program requires.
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

/// The purposes of the editor's colours. Each has a light and a dark variant.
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

enum class CallTipPlace {
    BelowCaret,   ///< always below the caret's line
    BelowPosition ///< below the line of the given position
};

/// Edits a script. It has the colours of the theme, a list of suggestions, and call tips. Positions are byte
/// offsets in the UTF-8 text.
///
/// Ctrl+Z and Ctrl+Y undo and redo what was typed since the last commit. If there is nothing, the keys run
/// the program's commands. As Tab indents, Ctrl+Tab goes to the next control.
class CodeEditor : public wxStyledTextCtrl, public TypedText, public quor::GuardedObject {
  public:
    explicit CodeEditor(wxWindow* parent);

    const quor::Signal<> textChanged;
    const quor::Signal<> focusLost;
    /// Emitted after the user has changed the text: when he leaves the editor, or before a command runs.
    const quor::Signal<> editFinished;

    /// Shows a text that doesn't count as typed by the user.
    void showText(const quor::String& text);
    bool isUnfinished() const override { return !GetReadOnly() && GetModify() && CanUndo(); }
    void finish() override;
    void takeBack() override;

    /// The suggestions that `startSuggestions` offers. Call `insertSuggestion` when the user accepts one.
    AutoCompleteHandler suggestions{this};

    /// Sets the colour of a style that the text's lexer uses.
    void setStyleColour(int style, EditorColour colour);

    /// Offers suggestions for the word from `start` to the caret. The list follows the typed text.
    void startSuggestions(int start);
    /// Replaces the word for which suggestions are shown.
    void insertSuggestion(const quor::String& text);

    /// Shows a call tip, which replaces the last one. Its left edge is at the given position.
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
    unsigned keptAtChange = 0; ///< `keptTypings()` at the last change of the text
};

/// Makes Tab indent by four blanks, and adds a margin in which clicks fold the text.
void setUpFolding(wxStyledTextCtrl& text);

} // namespace qwx
