#pragma once

#include <wx/app.h>

/// The program while it runs: its main window, and what ends with it.
class App : public wxApp {
  public:
    bool OnInit() override;
};
