#pragma once

#include "framework/base/signal.h"
#include "framework/models/model.h"
#include "widgets/popups/transient_frame.h"

namespace qwx {

class PopupList;

/// The list that opens below the address bar. It closes when the user has chosen a row.
class FileAddressBarDropWindow final : public TransientFrame {
  public:
    /// The model must outlive the window.
    FileAddressBarDropWindow(wxWindow* parent, quor::Model& folders);

    const quor::Signal<const quor::ModelIndex&> activated;

    /// Opens the list beside an area of the screen. If it is open, adapts its height to the rows.
    void popup(const wxRect& anchor);
    int preferredHeight() const;

  private:
    int onKeyDown(wxKeyEvent& event) override;
    void acceptSelection();

    PopupList* const list;
};

} // namespace qwx
