#pragma once

#include <wx/log.h>

/// Writes the toolkit's messages to the program's log.
class AppWxLog final : public wxLog {
  protected:
    void DoLogTextAtLevel(wxLogLevel level, const wxString& message) override;
};
