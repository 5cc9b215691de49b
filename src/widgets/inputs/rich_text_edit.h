#pragma once

#include <wx/richtext/richtextctrl.h>

#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/inputs/committing_edit.h"

namespace qwx {

/// A text box for several lines. Parts of the text may have styles.
class RichTextEdit : public CommittingEdit<wxRichTextCtrl> {
  public:
    explicit RichTextEdit(wxWindow* parent, const quor::String& text = {}, long style = wxRE_MULTILINE);

    /// Emitted whenever the user changes the text.
    const quor::Signal<const quor::String&> edited;
    /// Emitted when the user has finished, if the text has changed.
    const quor::Signal<const quor::String&> committed;

    quor::String text() const { return GetValue(); }
    void setText(const quor::String& text);
    void SetValue(const wxString& text) override { setText(text); }
    /// Shows "{Multiple}" in grey until there is a text. Call it if the selected objects have different
    /// texts.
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
    bool modified = false; // true if the user has changed the text since the last commit
    bool multiple = false;
};

} // namespace qwx
