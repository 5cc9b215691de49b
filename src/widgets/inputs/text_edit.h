#pragma once

#include <functional>
#include <optional>
#include <utility>

#include <wx/textctrl.h>

#include "framework/base/rc_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/inputs/committing_edit.h"
#include "widgets/inputs/validator.h"

namespace qwx {

/// The program's text box. The user's text is committed on Enter, and when the edit loses the focus, is
/// validated or closed. Escape restores the last committed text. In an edit with several lines, Enter starts
/// a new line.
///
/// Commands such as Save also commit the text while the user is typing. The edit then shows the text as it
/// was typed until the user leaves the edit.
///
/// A slot that wants to destroy the edit must call `destroyLater`, as the toolkit may still need the edit.
class TextEdit : public CommittingEdit<wxTextCtrl> {
  public:
    explicit TextEdit(wxWindow* parent, const quor::String& text = {}, long style = 0);

    /// Emitted when the user has finished: always after Enter, otherwise only if the text has changed.
    const quor::Signal<const quor::String&> committed;
    /// Emitted when the text has changed: after `committed`, and when the program sets another text.
    const quor::Signal<const quor::String&> valueChanged;
    /// Emitted whenever the user changes the text.
    const quor::Signal<const quor::String&> edited;
    /// Emitted whenever the text changes, by the user or the program.
    const quor::Signal<const quor::String&> textChanged;
    /// Emitted before `committed`.
    const quor::Signal<const quor::String&> enterPressed;
    const quor::Signal<> escapePressed;
    const quor::Signal<> selectionChanged;
    /// Passes the old and the new length.
    const quor::Signal<int, int> lengthChanged;

    /// Returns false for a text that isn't complete yet. Commands don't commit such a text.
    std::function<bool(const quor::String& text)> isComplete;
    /// Returns the text that is shown in grey at the end of the field, such as a unit. It may change at any
    /// time.
    std::function<quor::String()> endText;

    quor::String text() const { return GetValue(); }
    /// Shows the text, which the validator may correct. If that fails, shows the last committed text.
    virtual void setText(const quor::String& text);
    void SetValue(const wxString& text) override { setText(text); }
    /// Restores the last committed text.
    void revert();

    bool isUnfinished() const override { return modified && text() != committedText; }
    void takeBack() override;

    /// Shows "{Multiple}" in grey until there is a text. Call it if the selected objects have different
    /// values.
    void setMultiple();
    /// Does the same with another text in grey.
    void setMultiple(const quor::String& hint);
    /// Empties the edit, and removes "{Multiple}".
    void clearMultiple();
    bool showsMultiple() const { return multiple && text().empty(); }
    /// Returns the present text, or the text that "{Multiple}" has replaced.
    quor::String startingText() const { return showsMultiple() ? hiddenText : text(); }

    /// Selects the text if the edit has the focus. Without the focus, selecting would remove the selection in
    /// another program.
    void selectAllIfFocused();

    /// Sets the validator. Null accepts every text.
    void setValidator(quor::RCPtr<Validator> validator);

    /// Sets where a single line is placed in a higher edit: `wxALIGN_TOP`, `wxALIGN_BOTTOM` or
    /// `wxALIGN_CENTRE_VERTICAL`, which is the default.
    void setVerticalAlignment(int alignment);
    /// Decides whether the typed text is hidden.
    void setPassword(bool hidden);

  protected:
    /// Returns the last committed text. The edit may show another form of it.
    const quor::String& takenText() const { return committedText; }
    void focusParent();
    virtual void commitOnEnter();

    /// Gives all fields the same height. The toolkit's own height is too low for large texts.
    wxSize DoGetSizeFromTextSize(int width, int height) const override;

  private:
    std::optional<quor::String> readable(const quor::String& text) const;
    std::optional<quor::String> completeText() const;
    void replaceText(const quor::String& text);
    void takeBackInvalidKey();
    void fixText();
    void commit() override;
    void commitAsTyped();
    void tellCommitted(const quor::String& newText);
    void endMultiple();
    void updateSelectionState();
    void placeText();

    void onText(wxCommandEvent& event);
    void onKeyDown(wxKeyEvent& event);
    void onMouse(wxMouseEvent& event);

    quor::RCPtr<Validator> validator;
    quor::String committedText;
    quor::String lastValidText;
    quor::String hiddenText;
    bool settingText = false;
    bool modified = false; // true if the user has changed the text since the last commit
    bool asTyped = false;  // true while the typed form of the committed text is shown
    bool multiple = false;
    int verticalAlignment = wxALIGN_CENTRE_VERTICAL;
    long selectionStart = -1; // both are -1 without a selection
    long selectionEnd = -1;
    int lastLength = -1;
    std::pair<long, long> selectionBeforeTyping;
};

} // namespace qwx
