#pragma once

#include <wx/cursor.h>
#include <wx/gdicmn.h>

class wxWindow;

namespace qwx {

/// A drag that no edge of the screen ends: the pointer is hidden, and held where the drag has begun. Where
/// the desktop doesn't let the pointer be moved, it wanders unseen.
///
/// Whoever has it tells it of the window's mouse, and ends the drag when the window loses the capture or
/// goes.
class PointerDrag {
  public:
    /// The cursor is the window's own.
    PointerDrag(wxWindow& window, const wxCursor& cursor);

    bool isRunning() const { return running; }
    /// At a position in the window.
    void begin(wxPoint position);
    /// How many units the pointer has moved up since the drag began, or since this was asked last.
    int takeRise();
    /// The pointer is seen again where it was.
    void end();

  private:
    void returnPointer();

    wxWindow& window;
    const wxCursor cursor;
    bool running = false;
    wxPoint start; // both on the screen
    wxPoint last;
};

} // namespace qwx
