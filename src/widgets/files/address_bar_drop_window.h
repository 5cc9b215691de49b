#pragma once

#include "framework/base/signal.h"
#include "framework/models/model.h"
#include "widgets/popups/transient_frame.h"

namespace qwx {

class PopupList;

/// The list that opens below the address bar. It is worked with mouse and keys, and closes when the user has
/// chosen a row.
class FileAddressBarDropWindow final : public TransientFrame {
  public:
    /// The model belongs to somebody else, and lives longer.
    FileAddressBarDropWindow(wxWindow* parent, quor::Model& folders);

    const quor::Signal<const quor::ModelIndex&> activated;

    /// Opens beside an area of the screen, or takes the room there that the rows need now.
    void popup(const wxRect& anchor);
    int preferredHeight() const;

  private:
    int onKeyDown(wxKeyEvent& event) override;
    void acceptSelection();

    PopupList* const list;
};

} // namespace qwx
