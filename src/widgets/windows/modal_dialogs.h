#pragma once

#include <functional>
#include <vector>

class wxDialog;
class wxWindow;

/// Functions for open modal dialogs, including those of the desktop. A window whose code calls `ShowModal`
/// must not be destroyed before the call returns.
namespace qwx {

/// Implemented by dialogs that do more than close when they are cancelled.
class ICancel {
  public:
    virtual void cancel() = 0;
    virtual bool hasEnded() const = 0;

  protected:
    ~ICancel() = default;
};

/// Starts to observe modal dialogs. The application calls it once, at its start.
void watchModalDialogs();

/// Returns the open modal dialogs, the newest last.
std::vector<wxDialog*> openModalDialogs();

/// Ends a modal dialog after all newer ones. If `EndModal` is called too early, `ShowModal` never returns.
void endModalDialog(wxDialog& dialog, int code);

/// Cancels the modal dialogs over a top window, and the window itself if it is modal. For the program's main
/// window, cancels all modal dialogs. Calls `then` afterwards, unless the window has been destroyed.
void endModalDialogs(wxWindow& topWindow, std::function<void()> then);

/// True while `endModalDialogs` cancels dialogs. Don't show a cancelled dialog again then.
bool areModalDialogsEnding();

} // namespace qwx
