#pragma once

#include <functional>
#include <vector>

class wxDialog;
class wxWindow;

/// Functions for open modal dialogs, including those of the desktop. Whoever has opened such a dialog waits
/// in `ShowModal`, and uses its own window afterwards. So that window must not be destroyed before the caller
/// has returned.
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

/// Cancels the modal dialogs over a top window, and the window itself if it is one. The newest is cancelled
/// first, and dialogs that callers open meanwhile are cancelled, too. For the program's main window, these
/// are all modal dialogs. Calls `then` once the callers have returned: at once if there is no such dialog,
/// and never if the window has been destroyed.
void endModalDialogs(wxWindow& topWindow, std::function<void()> then);

/// True while `endModalDialogs` cancels dialogs. A caller that shows its dialog again after a cancel has to
/// give up then.
bool areModalDialogsEnding();

} // namespace qwx
