#pragma once

#include "widgets/windows/panel.h"

namespace qwx {

/// A text in a thin frame, such as the parameters of the function that is being typed. A pop-up holds it.
class CallTipPanel final : public Panel {
  public:
    CallTipPanel(wxWindow* parent, const quor::String& text);
};

} // namespace qwx
