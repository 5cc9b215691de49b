#pragma once

#include <functional>

#include <wx/dialog.h>
#include <wx/timer.h>
#include <wx/toplevel.h>

/// As long as this object exists, calls `act` for every modal dialog that opens. `act` has to end the dialog.
class AnsweringUser {
  public:
    explicit AnsweringUser(std::function<void(wxDialog& dialog)> act) {
        watch.Bind(wxEVT_TIMER, [act = std::move(act)](wxTimerEvent&) {
            auto* const dialog = dynamic_cast<wxDialog*>(wxTopLevelWindows.GetLast()->GetData());
            if (dialog && dialog->IsModal() && dialog->IsActive()) act(*dialog);
        });
        watch.Start(20);
    }

  private:
    wxTimer watch;
};
