#pragma once

#include <functional>
#include <vector>

class wxDialog;
class wxWindow;

/// The modal dialogs that are open, the desktop's among them. Whoever has opened one waits in `ShowModal`,
/// and goes on to use its own window: that must not go before the caller has returned.
namespace qwx {

/// A dialog with more to do than to close when its user cancels it.
class ICancel {
  public:
    virtual void cancel() = 0;
    virtual bool hasEnded() const = 0;

  protected:
    ~ICancel() = default;
};

/// The application calls it once, at its start.
void watchModalDialogs();

/// The newest last. Those of the desktop are among no window's children.
std::vector<wxDialog*> openModalDialogs();

/// Ends a modal dialog once those that its loop has opened have returned, at once without any. The toolkit
/// would leave it waiting for ever.
void endModalDialog(wxDialog& dialog, int code);

/// Cancels the modal dialogs that stand over a top window, and the window itself if it is one: the newest
/// first, and also those that their callers open next. Over the program's main window stand all. `then` runs
/// once the callers have returned, at once if no such dialog is open, and never if the window has gone.
void endModalDialogs(wxWindow& topWindow, std::function<void()> then);

/// Whether that is under way. Who asks again after a cancelled dialog must give up then.
bool areModalDialogsEnding();

} // namespace qwx
