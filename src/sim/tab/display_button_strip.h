#pragma once

#include "framework/base/signal.h"
#include "widgets/windows/panel.h"

struct DisplayTypeInfo;

/// The buttons of a simulated display, in as many rows as they need. It is hidden for a display that has
/// none.
class DisplayButtonStrip final : public qwx::Panel {
  public:
    explicit DisplayButtonStrip(wxWindow* parent);

    /// By its index: on for as long as it is held, wherever the mouse goes.
    const quor::Signal<unsigned, bool> buttonChanged;

    /// Null for no display.
    void setDisplay(const DisplayTypeInfo* display);

  private:
    void addButton(size_t index, const quor::String& name);
};
