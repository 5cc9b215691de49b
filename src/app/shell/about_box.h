#pragma once

#include "widgets/frames/dialog.h"

/// Tells which program this is, and leads to the licences of its libraries.
class AboutBox final : public qwx::Dialog {
  public:
    explicit AboutBox(wxWindow* parent);
};
