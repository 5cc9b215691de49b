#pragma once

#include "widgets/windows/panel.h"

namespace qwx {

/// Shows a text in a thin frame, such as the parameters of the function that is being typed. It is the
/// content of a pop-up.
class CallTipPanel final : public Panel {
  public:
    CallTipPanel(wxWindow* parent, const quor::String& text);
};

} // namespace qwx
