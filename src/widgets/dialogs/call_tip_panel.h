#pragma once

#include "widgets/windows/panel.h"

namespace qwx {

/// Shows a call tip, such as the parameters of the function that is being typed.
class CallTipPanel final : public Panel {
  public:
    CallTipPanel(wxWindow* parent, const quor::String& text);
};

} // namespace qwx
