#pragma once

#include <wx/richtext/richtextctrl.h>

#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/inputs/committing_edit.h"

namespace qwx {

/// A text box for texts of several lines, whose parts may have styles. It commits what the user has changed
/// when it loses the focus, is validated, closed or destroyed, as `TextEdit` does.
class RichTextEdit : public CommittingEdit<wxRichTextCtrl> {
  public:
    explicit RichTextEdit(wxWindow* parent, const quor::String& text = {}, long style = wxRE_MULTILINE);

    /// The user changes the text.
    const quor::Signal<const quor::String&> edited;
    /// The user has finished with a changed text.
    const quor::Signal<const quor::String&> committed;

    quor::String text() const { return GetValue(); }
    void setText(const quor::String& text);
    void SetValue(const wxString& text) override { setText(text); }
    /// For a selection of texts that differ: "{Multiple}" in grey until there is a text. Left so, it commits
    /// nothing.
    void setMultiple();
    void Clear() override;

    bool isUnfinished() const override { return IsEditable() && modified && text() != committedText; }
    void takeBack() override;

    void scrollToEnd();
    bool isEndVisible() const;

  protected:
    void PaintAboveContent(wxDC& dc) override;

  private:
    bool showsMultiple() const { return multiple && IsEmpty(); }
    void takeColours();
    void commit() override;
    void onText(wxCommandEvent& event);

    quor::String committedText;
    bool settingText = false;
    bool modified = false; // by the user, since the last commit
    bool multiple = false;
};

} // namespace qwx
