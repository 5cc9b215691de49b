#pragma once

#include <memory>
#include <vector>

#include <wx/dialog.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/windows/modal_dialogs.h"

namespace quor {
class SettingsProperty;
}

namespace qwx {

class Button;
class SizerChain;

/// The base of all dialogs. `wxID_OK` accepts, `wxID_CANCEL`, Escape and closing cancel; either ends the
/// dialog once, however often it is asked to. Enter presses the default button, unless the focused control
/// uses Enter. A control in which Enter means something else keeps
/// `wxEVT_TEXT_ENTER` from going up.
///
/// A modal dialog may stand on the stack and name any window as its parent: `ShowModal` hangs it under that
/// window's top window, and it ends as cancelled before that one goes. The window that it named may be gone
/// when `ShowModal` returns: ask a `quor::Guard`.
class Dialog : public wxDialog, public quor::GuardedObject, public ICancel {
  public:
    using Settings = std::vector<std::shared_ptr<quor::SettingsProperty>>;

    Dialog(wxWindow* parent, const quor::String& title, long style = wxDEFAULT_DIALOG_STYLE,
           const quor::String& name = "dialog");
    ~Dialog() override;

    /// The last step in making a dialog: puts the usual border around the content, takes the size (or the
    /// least one, for `wxDefaultSize`), stands in the middle of its parent, and with a key calls `remember`.
    void setContent(SizerChain& content, wxSize size, const quor::String& geometryKey = {},
                    Settings more = {});
    /// Loads place and size from the program's settings, and more, such as columns' widths. All is saved when
    /// the dialog ends, or is destroyed while it is open.
    void remember(const quor::String& geometryKey, Settings more = {});

    /// The dialog has ended with `wxID_OK`, or with any other code.
    const quor::Signal<> accepted;
    const quor::Signal<> cancelled;

    /// Ends the dialog with `wxID_OK` once its content is valid and taken over.
    virtual void accept();
    void cancel() override;
    void endDialog(int code);
    bool hasEnded() const override { return ended; }

    /// For small forms that write nothing before their end: one Enter takes what is typed and presses the
    /// default button. In other dialogs the first Enter only takes the text.
    void setConfirmedByFields() { confirmedByFields = true; }

    /// A dialog that isn't modal destroys itself when it ends.
    void setDestroyWhenEnded(bool destroys) { destroysWhenEnded = destroys; }

    /// A dialog may be shown again after its end.
    bool Show(bool show = true) override;
    int ShowModal() override;
    /// As `Frame::Destroy`.
    bool Destroy() override;

  protected:
    /// Over the middle of the parent's whole window.
    void DoCentre(int direction) override;
    /// The user closes the window: cancels. A dialog that refuses vetoes the event.
    virtual void onClose(wxCloseEvent& event);

  private:
    void onButton(wxCommandEvent& event);
    void onCharHook(wxKeyEvent& event);
    bool onEnter(const wxKeyEvent& key);
    void onTextEnter(wxCommandEvent& event);
    bool pressDefaultButton();
    void hangUnder(wxWindow* parent);
    void onParentDestroyed(wxWindowDestroyEvent& event);
    void onDestroyed(wxWindowDestroyEvent& event);
    void saveRemembered() const;

    Settings remembered; // the geometry first
    bool ended = false;
    bool destroysWhenEnded = false;
    bool confirmedByFields = false;
};

/// "&Ok", with the id that accepts: the dialog's default button, unless another one is made so later.
Button* createOkButton(wxWindow* parent, const quor::String& label = "&Ok");
/// "&Cancel", with the id that cancels; also for "Close" and its kin.
Button* createCancelButton(wxWindow* parent, const quor::String& label = "&Cancel");

} // namespace qwx
