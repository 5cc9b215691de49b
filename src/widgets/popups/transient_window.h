#pragma once

#include <wx/popupwin.h>

#include "framework/base/signal.h"
#include "widgets/popups/transient_filter.h"

namespace qwx {

/// A pop-up that belongs to its parent, such as a list below a field, and closes by the rule of
/// TransientFilter, unless the parent handles Escape itself. It never takes the keyboard: keys go on to the
/// parent. `placePopup` gives it its place.
class TransientWindow : public wxPopupWindow, public quor::GuardedObject {
  public:
    explicit TransientWindow(wxWindow* parent, long style = wxBORDER_SIMPLE);

    /// The pop-up has closed, whoever closed it.
    const quor::Signal<> dismissed;

    void popup() { Show(); }
    /// Hides the pop-up, which may be shown again.
    void dismiss() { Hide(); }
    /// Closing destroys the pop-up.
    void setDestroyOnClose() { destroysOnClose = true; }

    bool Show(bool show = true) override;
    bool Destroy() override;

  protected:
    /// What the pop-up does with the input that its filter offers.
    virtual int filterInput(wxEvent& event);

  private:
    TransientFilter filter;
    bool destroysOnClose = false;
};

} // namespace qwx
