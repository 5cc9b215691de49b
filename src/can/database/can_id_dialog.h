#pragma once

#include "framework/base/can_id.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class CanIdEdit;
}

/// Asks the user for a CAN identifier.
class CanIdDialog final : public qwx::Dialog {
  public:
    CanIdDialog(wxWindow* parent, const quor::String& prompt);

    quor::CanId canId() const;

  private:
    qwx::CanIdEdit* const edit;
};
