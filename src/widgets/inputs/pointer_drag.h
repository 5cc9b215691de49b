#pragma once

#include <wx/cursor.h>
#include <wx/gdicmn.h>

class wxWindow;

namespace qwx {

/// A drag that isn't limited by the edges of the screen: the pointer is hidden, and always moved back to
/// where the drag has begun. If the desktop doesn't allow that, the hidden pointer moves freely.
///
/// The owner handles the mouse events of the window and calls these functions. He must end the drag when the
/// window loses the capture or is destroyed.
class PointerDrag {
  public:
    /// `cursor` is the window's usual cursor.
    PointerDrag(wxWindow& window, const wxCursor& cursor);

    bool isRunning() const { return running; }
    /// Starts the drag at a position in the window.
    void begin(wxPoint position);
    /// Returns by how many pixels the pointer has moved up since the last call, or since the drag began.
    int takeRise();
    /// Ends the drag, and shows the pointer where it was before.
    void end();

  private:
    void returnPointer();

    wxWindow& window;
    const wxCursor cursor;
    bool running = false;
    wxPoint start; // `start` and `last` are positions on the screen
    wxPoint last;
};

} // namespace qwx
