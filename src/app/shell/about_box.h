#pragma once

#include "widgets/frames/dialog.h"

/// Shows the program's name and the versions of its parts, and opens the licences of its libraries.
class AboutBox final : public qwx::Dialog {
  public:
    explicit AboutBox(wxWindow* parent);
};
