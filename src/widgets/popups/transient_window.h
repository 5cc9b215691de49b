#pragma once

#include <wx/popupwin.h>

#include "framework/base/signal.h"
#include "widgets/popups/transient_filter.h"

namespace qwx {

/// A pop-up that belongs to its parent, such as a list below a field. It closes by the rules of
/// TransientFilter, but the parent can handle Escape itself. It never takes the focus, so keys go to the
/// parent. `placePopup` can place it.
class TransientWindow : public wxPopupWindow, public quor::GuardedObject {
  public:
    explicit TransientWindow(wxWindow* parent, long style = wxBORDER_SIMPLE);

    /// Emitted when the pop-up has closed, for whatever reason.
    const quor::Signal<> dismissed;

    void popup() { Show(); }
    /// Hides the pop-up, which may be shown again.
    void dismiss() { Hide(); }
    /// Makes the pop-up destroy itself when it closes.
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
