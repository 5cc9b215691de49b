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

/// The base of all dialogs. `wxID_OK` accepts the dialog; `wxID_CANCEL`, Escape and closing cancel it. Enter
/// presses the default button, unless the focused control uses Enter. A control in which Enter means
/// something else must not let `wxEVT_TEXT_ENTER` propagate.
///
/// A modal dialog may be a local variable, and any window may be its parent. The parent may be gone when
/// `ShowModal` returns: check it with a `quor::Guard`.
class Dialog : public wxDialog, public quor::GuardedObject, public ICancel {
  public:
    using Settings = std::vector<std::shared_ptr<quor::SettingsProperty>>;

    Dialog(wxWindow* parent, const quor::String& title, long style = wxDEFAULT_DIALOG_STYLE,
           const quor::String& name = "dialog");
    ~Dialog() override;

    /// Completes the dialog: adds the content, sets the size, and centres the dialog over its parent.
    /// `wxDefaultSize` is the smallest size that shows the whole content. With a key, also calls `remember`.
    /// Must be the last step of making a dialog.
    void setContent(SizerChain& content, wxSize size, const quor::String& geometryKey = {},
                    Settings more = {});
    /// Loads the dialog's place and size, and more settings such as columns' widths. Saves them when the
    /// dialog ends.
    void remember(const quor::String& geometryKey, Settings more = {});

    /// Emitted when the dialog has ended with `wxID_OK`. `cancelled` is emitted for any other code.
    const quor::Signal<> accepted;
    const quor::Signal<> cancelled;

    /// Ends the dialog with `wxID_OK` if its content is valid and could be taken over.
    virtual void accept();
    void cancel() override;
    void endDialog(int code);
    bool hasEnded() const override { return ended; }

    /// Makes one Enter both take the typed text and press the default button. In other dialogs the first
    /// Enter only takes the text. Meant for small forms.
    void setConfirmedByFields() { confirmedByFields = true; }

    /// Makes a dialog that isn't modal destroy itself when it ends.
    void setDestroyWhenEnded(bool destroys) { destroysWhenEnded = destroys; }

    /// A dialog may be shown again after its end.
    bool Show(bool show = true) override;
    int ShowModal() override;
    /// Works like `Frame::Destroy`.
    bool Destroy() override;

  protected:
    /// Centres the dialog over the parent's top window.
    void DoCentre(int direction) override;
    /// Cancels the dialog when the user closes its window. A derived dialog that refuses to close vetoes the
    /// event.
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

    Settings remembered; // the first one is the geometry
    bool ended = false;
    bool destroysWhenEnded = false;
    bool confirmedByFields = false;
};

/// Creates the button that accepts the dialog, and makes it the dialog's default button.
Button* createOkButton(wxWindow* parent, const quor::String& label = "&Ok");
Button* createCancelButton(wxWindow* parent, const quor::String& label = "&Cancel");

} // namespace qwx
