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

/// Shows how far a long operation is, and lets the user abort it. The operation runs on a worker; its owner
/// asks it for its state now and then, and tells the dialog. A finished one is ended by `accept`, or, after
/// `finish`, by the user.
class ProgressDialog : public Dialog {
  public:
    enum Options {
        Plain = 0,
        WithLog = 1,        ///< messages become the lines of a log, instead of replacing one another
        WithExtraArea = 2,  ///< `extraSizer` exists
        WithoutHeading = 4, ///< "Progress" isn't shown
    };

    ProgressDialog(wxWindow* parent, const quor::String& caption, int options = Plain, const Icon& icon = {});

    /// The user wants the operation to end: by the button, Escape or closing the window. The dialog is
    /// cancelled after this.
    const quor::Signal<> aborted;

    /// From 0 to 1; a negative one stands for an operation whose end isn't known, and moves with every call.
    void setProgress(double fraction);
    /// From 0 to 100.
    void setValue(int value);
    /// A log scrolls to its new lines while the user reads its end.
    void setMessage(const quor::String& text);
    void appendLog(const quor::String& text, const wxRichTextAttr& style);
    void setStatus(const quor::String& text);

    /// The operation has ended, and the user may read on.
    virtual void finish();
    virtual void abort();
    void cancel() override;

    // For lines of the log.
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
    RichTextEdit* const log;     // either this or the message is null
    Label* const message;
    Label* const status;
    wxGauge* const bar;
    Button* const button; // "Abort", then "OK"
    int lastValue = 0;    // -1 while the end isn't known
    bool finished = false;
};

} // namespace qwx
