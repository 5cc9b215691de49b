#pragma once

#include "widgets/popups/transient_window.h"

namespace qwx {

/// A pop-up that reacts to the mouse and to keys without having the focus, such as a menu. Its handlers get
/// the events of all windows first, and return the result of an `App::EventFilter`.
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
