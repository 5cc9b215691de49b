/*
 * Shows the progress of an operation with a bar, a status line and either a log or a single
 * message. The caller feeds it through setProgress(), setMessage() and setStatus(), and calls
 * finish() at the end. The finished flag decides what the button and closing do: before, they emit
 * the aborted signal and cancel the dialog; afterwards, they just close it.
 */
#include "widgets/dialogs/progress_dialog.h"

#include <algorithm>

#include <wx/gauge.h>
#include <wx/wupdlock.h>

#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/message_colours.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/destroy_later.h"

namespace qwx {

using quor::translate;

namespace {

// The bar counts in whole percent.
constexpr int range = 100;

RichTextEdit* createLog(wxWindow* parent) {
    auto* log = new RichTextEdit(parent, {}, wxRE_MULTILINE | wxRE_READONLY);
    log->SetMinSize({200, 64});
    return log;
}

} // namespace

// The options decide which parts exist; the others stay null. The log and the message label
// exclude each other, and the choice of the label reads the log pointer, so the log has to be
// initialised first.
ProgressDialog::ProgressDialog(wxWindow* parent, const quor::String& caption, int options, const Icon& icon)
    : Dialog(parent, caption, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      extraSizer(options & WithExtraArea ? new wxBoxSizer(wxVERTICAL) : nullptr),
      contentSizer(new wxBoxSizer(wxVERTICAL)),
      heading(options & WithoutHeading ? nullptr : new LabelDivider(this, translate("Progress"))),
      log(options & WithLog ? createLog(this) : nullptr),
      message(log ? nullptr : new Label(this)),
      status(new Label(this)),
      bar(new wxGauge(this, wxID_ANY, range)),
      button(new Button(this, icon, translate("&Abort"))) {
    button->clicked.connect(this, &ProgressDialog::onButton);
    // Ignores Enter and Space while the operation runs, as the user may still type in the window below.
    button->Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        const bool isPress = event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER ||
                             event.GetKeyCode() == WXK_SPACE;
        event.Skip(finished || !isPress);
    });
    contentSizer->Add(0, 0); // the toolkit gives no remaining room to an empty sizer
    arrange();
    setStyles();
}

void ProgressDialog::arrange() {
    constexpr int gap = defaultBorder();
    const int flags = wxEXPAND | wxALL;
    auto* progress = SizerChain::vertical(0)
                         .add(heading, 0, flags, gap)
                         .add(log, 1, flags, gap)
                         .add(message, 0, flags, gap)
                         .add(status, 0, flags, gap)
                         .add(bar, 0, flags, gap)
                         .build();
    auto* buttons =
        SizerChain::horizontal().addSpacer(gap).addSpacer(0, 1).add(button).addSpacer(gap).build();
    auto* column = SizerChain::vertical()
                       .add(extraSizer, 0, wxEXPAND)
                       .add(progress, log ? 1 : 0, wxEXPAND)
                       .add(contentSizer, log ? 0 : 1, wxEXPAND)
                       .add(new LabelDivider(this), 0, wxEXPAND)
                       .add(buttons, 0, wxEXPAND)
                       .addSpacer(gap)
                       .build();
    SetSizer(SizerChain::vertical(0).add(column, 1, flags, gap).build());
    Fit();
    wxSize size = GetSize();
    // The fitted size is raised to the minimum in each direction: 350 x 220 becomes 400 x 220. The
    // user can't make the dialog smaller than that.
    size.IncTo({400, 180});
    SetMinSize(size);
    SetSize(size);
    CentreOnParent();
}

void ProgressDialog::setStyles() {
    errorStyle.SetTextColour(errorTextColour());
    warningStyle.SetTextColour(warningTextColour());
}

void ProgressDialog::setProgress(double fraction) {
    if (fraction < 0) {
        // No real value is -1, so the next setValue() isn't skipped and takes the bar out of its
        // pulsing state.
        lastValue = -1;
        bar->Pulse();
    } else {
        // Fractions above 1 count as 1, and the rest is cut off: 0.379 gives 37.
        setValue(static_cast<int>(range * std::min(fraction, 1.0)));
    }
}

void ProgressDialog::setValue(int value) {
    // Spares the bar needless updates, as when 0.371 and 0.379 follow each other.
    if (value == lastValue) return;
    lastValue = value;
    bar->SetValue(value);
}

void ProgressDialog::setMessage(const quor::String& text) {
    appendLog(text, normalStyle);
}

void ProgressDialog::appendLog(const quor::String& text, const wxRichTextAttr& style) {
    if (!log) {
        message->SetLabelText(text);
        // Paints at once, as the operation may not return to the event loop soon.
        message->Update();
        return;
    }
    // Must be asked before the text is added, which moves the end. A user who has scrolled up
    // keeps the position.
    const bool follows = log->isEndVisible();
    {
        const wxWindowUpdateLocker frozen(log);
        // The old end marks where the new text begins, so the style leaves earlier lines alone.
        const long start = log->GetLastPosition();
        log->AppendText(text + "\n");
        log->SetStyle(start, log->GetLastPosition(), style);
    }
    if (follows) log->scrollToEnd();
    log->Update();
}

void ProgressDialog::setStatus(const quor::String& text) {
    status->SetLabelText(text);
}

void ProgressDialog::finish() {
    // From here on, the button and the keys close the dialog and don't abort.
    finished = true;
    button->SetLabel(translate("&OK"));
    setProgress(1);
}

void ProgressDialog::abort() {
    // A handler of the signal may destroy the dialog, and then no member may be touched.
    const quor::Guard self(this);
    aborted.emit();
    if (self.isAlive()) Dialog::cancel();
}

// Aborts the operation first, as it would otherwise go on without its dialog.
void ProgressDialog::cancel() {
    if (finished) {
        Dialog::cancel();
    } else {
        abort();
    }
}

void ProgressDialog::onButton() {
    if (!finished) {
        abort();
    } else if (IsModal()) {
        accept();
    } else {
        Hide();
        // The button's own handler is still running, so the dialog can't be deleted right here.
        destroyLater(this);
    }
}

} // namespace qwx
