#pragma once

#include <wx/popupwin.h>

#include "framework/base/signal.h"
#include "widgets/popups/transient_filter.h"

namespace qwx {

/// A pop-up that belongs to its parent, such as a list below a field. It closes by the rules of
/// TransientFilter, and never takes the focus.
class TransientWindow : public wxPopupWindow, public quor::GuardedObject {
  public:
    explicit TransientWindow(wxWindow* parent, long style = wxBORDER_SIMPLE);

    /// Emitted whenever the pop-up has closed.
    const quor::Signal<> dismissed;

    void popup() { Show(); }
    void dismiss() { Hide(); }
    void setDestroyOnClose() { destroysOnClose = true; }

    bool Show(bool show = true) override;
    bool Destroy() override;

  protected:
    /// Handles the events that the filter passes on, and returns the result of an `App::EventFilter`. By
    /// default, Escape is offered to the parent.
    virtual int filterInput(wxEvent& event);

  private:
    TransientFilter filter;
    bool destroysOnClose = false;
};

} // namespace qwx
