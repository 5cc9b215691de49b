#pragma once

#include "framework/base/signal.h"
#include "widgets/windows/panel.h"

struct DisplayTypeInfo;

/// The buttons of a simulated display, in as many rows as they need. The strip is hidden if the display has
/// none.
class DisplayButtonStrip final : public qwx::Panel {
  public:
    explicit DisplayButtonStrip(wxWindow* parent);

    /// Emitted with a button's index when it is pressed (true) or released (false). A pressed button stays
    /// pressed even if the mouse leaves it.
    const quor::Signal<unsigned, bool> buttonChanged;

    /// Shows the buttons of a display; null for none.
    void setDisplay(const DisplayTypeInfo* display);

  private:
    void addButton(size_t index, const quor::String& name);
};
