#pragma once

#include <wx/richtext/richtextbuffer.h>

#include "widgets/frames/dialog.h"
#include "widgets/graphics/icon.h"

class wxBoxSizer;
class wxGauge;

namespace qwx {

class Button;
class Label;
class LabelDivider;
class RichTextEdit;

/// Shows the progress of a long operation, and lets the user abort it. At the end, call `accept` to close the
/// dialog, or `finish` to let the user close it.
class ProgressDialog : public Dialog {
  public:
    enum Options {
        Plain = 0,
        WithLog = 1,        ///< each message becomes a line of a log; otherwise it replaces the last one
        WithExtraArea = 2,  ///< creates `extraSizer`
        WithoutHeading = 4, ///< leaves out the heading "Progress"
    };

    ProgressDialog(wxWindow* parent, const quor::String& caption, int options = Plain, const Icon& icon = {});

    /// Emitted when the user aborts the operation. The dialog is then cancelled.
    const quor::Signal<> aborted;

    /// Sets the progress from 0 to 1. Pass a negative number if the end isn't known.
    void setProgress(double fraction);
    /// Sets the progress from 0 to 100.
    void setValue(int value);
    void setMessage(const quor::String& text);
    void appendLog(const quor::String& text, const wxRichTextAttr& style);
    void setStatus(const quor::String& text);

    /// Lets the user close the dialog when he has read it. Call when the operation has ended.
    virtual void finish();
    virtual void abort();
    void cancel() override;

    // The styles for lines of the log.
    wxRichTextAttr normalStyle;
    wxRichTextAttr errorStyle;
    wxRichTextAttr warningStyle;

    // Room for the owner's windows, above and below the messages.
    wxBoxSizer* const extraSizer;
    wxBoxSizer* const contentSizer;

  private:
    void arrange();
    void setStyles();
    void onButton();

    LabelDivider* const heading; // may be null
    RichTextEdit* const log;     // either `log` or `message` is null
    Label* const message;
    Label* const status;
    wxGauge* const bar;
    Button* const button; // first "Abort", then "OK"
    int lastValue = 0;    // -1 while the end isn't known
    bool finished = false;
};

} // namespace qwx
