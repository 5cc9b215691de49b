#pragma once

#include <wx/dialog.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"

namespace qwx {

class Button;

/// The base of all dialogs. `wxID_OK` accepts, `wxID_CANCEL`, Escape and closing cancel; either ends the
/// dialog once, however often it is asked to.
class Dialog : public wxDialog, public quor::GuardedObject {
  public:
    Dialog(wxWindow* parent, const quor::String& title, long style = wxDEFAULT_DIALOG_STYLE,
           const quor::String& name = "dialog");

    /// The dialog has ended with `wxID_OK`, or with any other code.
    const quor::Signal<> accepted;
    const quor::Signal<> cancelled;

    /// Ends the dialog with `wxID_OK` once its content is valid and taken over.
    virtual void accept();
    virtual void cancel();
    /// The same once the running event is handled.
    void cancelLater();
    void endDialog(int code);
    bool hasEnded() const { return ended; }

    /// A dialog that isn't modal destroys itself when it ends.
    void setDestroyWhenEnded(bool destroys) { destroysWhenEnded = destroys; }

    /// A dialog may be shown again after its end.
    bool Show(bool show = true) override;
    int ShowModal() override;

  protected:
    /// The user closes the window: cancels. A dialog that refuses vetoes the event.
    virtual void onClose(wxCloseEvent& event);

  private:
    void onButton(wxCommandEvent& event);
    void onCharHook(wxKeyEvent& event);
    bool pressDefaultButton();
    bool pressMnemonic(wxWindow& parent, wxUniChar letter);

    bool ended = false;
    bool destroysWhenEnded = false;
};

/// "&Ok", with the id that accepts.
Button* createOkButton(wxWindow* parent, const quor::String& label = "&Ok");
/// "&Cancel", with the id that cancels; also for "Close" and its kin.
Button* createCancelButton(wxWindow* parent, const quor::String& label = "&Cancel");

} // namespace qwx
