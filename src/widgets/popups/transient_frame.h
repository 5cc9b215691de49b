#pragma once

#include "widgets/popups/transient_window.h"

namespace qwx {

/// A pop-up that is worked with mouse and keys although the keyboard's focus is elsewhere, such as a menu.
/// Its handlers see the events of all windows first, and answer as an `App::EventFilter`.
class TransientFrame : public TransientWindow {
  public:
    explicit TransientFrame(wxWindow* parent, long style = wxBORDER_NONE) : TransientWindow(parent, style) {}

  protected:
    virtual int onMouseEvent(wxMouseEvent&) { return App::Event_Skip; }
    virtual int onKeyDown(wxKeyEvent&) { return App::Event_Skip; }
    virtual int onKeyUp(wxKeyEvent&) { return App::Event_Skip; }

  private:
    int filterInput(wxEvent& event) final;
};

} // namespace qwx
