#pragma once

#include <functional>
#include <vector>

class wxDialog;
class wxWindow;

/// Functions for open modal dialogs, including those of the desktop. A window whose code has called
/// `ShowModal` must not be destroyed before that code has returned.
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

/// Returns the open modal dialogs, the newest last. Includes dialogs of the desktop, which are no window's
/// children.
std::vector<wxDialog*> openModalDialogs();

/// Ends a modal dialog, after the newer ones that are still open. The toolkit alone would never return from a
/// dialog that is ended before newer ones.
void endModalDialog(wxDialog& dialog, int code);

/// Cancels the modal dialogs over a top window, the newest first, and the window itself if it is modal. For
/// the program's main window, cancels all modal dialogs. Dialogs that open meanwhile are cancelled, too.
/// Calls `then` once the callers of `ShowModal` have returned: at once if there is no such dialog, and never
/// if the window has been destroyed.
void endModalDialogs(wxWindow& topWindow, std::function<void()> then);

/// True while `endModalDialogs` cancels dialogs. A caller that shows its dialog again after a cancel has to
/// give up then.
bool areModalDialogsEnding();

} // namespace qwx
