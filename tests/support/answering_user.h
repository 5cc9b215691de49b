#pragma once

#include <functional>

#include <wx/dialog.h>
#include <wx/timer.h>
#include <wx/toplevel.h>

/// While it lives, does the same in every modal dialog, whoever opens it and whenever. The act ends the
/// dialog.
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
