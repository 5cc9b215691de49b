#pragma once

#include "widgets/core/app.h"

/// The program while it runs: its main window, and what ends with it.
class App : public qwx::App {
  public:
    bool OnInit() override;
    int OnExit() override;
};
