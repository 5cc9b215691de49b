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

/// The program's text box. It tells the user's changes from the program's, and commits the user's text at one
/// moment: on Enter, or when the edit loses the focus, is validated, closed or ended by `Destroy`. Escape
/// takes the text back that was committed last. In an edit with several lines, Enter begins a new one.
///
/// A command such as Save commits it too, and the user may be in the middle of a word or a number. So the
/// text stays as it is typed, whatever its owner shows for it, until the user leaves it.
///
/// A slot that wants to end the edit calls `destroyLater`: when a key has caused the signal, the toolkit
/// still needs the edit. Once it is gone, the signals that would follow aren't emitted.
class TextEdit : public CommittingEdit<wxTextCtrl> {
  public:
    explicit TextEdit(wxWindow* parent, const quor::String& text = {}, long style = 0);

    /// The user has finished: always on Enter, otherwise only after a change.
    const quor::Signal<const quor::String&> committed;
    /// The text is another one than the last committed: after `committed`, and when the program sets it.
    const quor::Signal<const quor::String&> valueChanged;
    /// The user changes the text.
    const quor::Signal<const quor::String&> edited;
    /// The text changes, whoever does it. Comes before `edited` and `valueChanged`.
    const quor::Signal<const quor::String&> textChanged;
    /// Comes before `committed`.
    const quor::Signal<const quor::String&> enterPressed;
    const quor::Signal<> escapePressed;
    /// Both come a little later than the key or the mouse that caused them. Lengths are the old and the new.
    const quor::Signal<> selectionChanged;
    const quor::Signal<int, int> lengthChanged;

    /// Whether a text says something already. One that doesn't isn't committed by a command.
    std::function<bool(const quor::String& text)> isComplete;
    /// What stands in grey at the end of the field, such as a unit. It may change at any time.
    std::function<quor::String()> endText;

    quor::String text() const { return GetValue(); }
    /// Shows the text, or what the validator makes of it. One that it can't accept is replaced by the text
    /// committed last.
    virtual void setText(const quor::String& text);
    void SetValue(const wxString& text) override { setText(text); }
    /// Drops what the user has typed since the last commit.
    void revert();

    bool isUnfinished() const override { return modified && text() != committedText; }
    void takeBack() override;

    /// For a selection of things that differ: "{Multiple}" in grey until there is a text. Left so, it commits
    /// nothing.
    void setMultiple();
    /// The same with another text in grey.
    void setMultiple(const quor::String& hint);
    /// Empties the edit and takes "{Multiple}" away.
    void clearMultiple();
    bool showsMultiple() const { return multiple && text().empty(); }
    /// What a step, a drag or a dialog starts from: the text, or the one whose place "{Multiple}" has taken.
    quor::String startingText() const { return showsMultiple() ? hiddenText : text(); }

    /// For texts that the program shows. To select takes away what the user has marked in other programs, so
    /// a box without the focus waits until it gets it.
    void selectAllIfFocused();

    /// Null accepts every text.
    void setValidator(quor::RCPtr<Validator> validator);

    /// Where the text of a single line stands in a higher edit: `wxALIGN_TOP`, `wxALIGN_BOTTOM` or, unless
    /// told otherwise, `wxALIGN_CENTRE_VERTICAL`.
    void setVerticalAlignment(int alignment);
    /// Hides what is typed.
    void setPassword(bool hidden);

  protected:
    /// What the text stands for, also while the user may type on.
    const quor::String& takenText() const { return committedText; }
    void focusParent();
    virtual void commitOnEnter();

    /// The toolkit makes a field lower the larger its texts are.
    wxSize DoGetSizeFromTextSize(int width, int height) const override;

  private:
    std::optional<quor::String> readable(const quor::String& text) const;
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
    bool modified = false; // by the user, since the last commit
    bool asTyped = false;  // shows what was typed for the committed text
    bool multiple = false;
    int verticalAlignment = wxALIGN_CENTRE_VERTICAL;
    long selectionStart = -1; // both -1 without a selection
    long selectionEnd = -1;
    int lastLength = -1;
    std::pair<long, long> selectionBeforeTyping;
};

} // namespace qwx
