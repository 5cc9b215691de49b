#pragma once

#include <functional>

namespace platform {

/// True if windows can be opened: the environment names a display, and it responds.
bool hasDisplay();

/// Sets what to do before the program ends because it has lost its display. Windows can't be shown then. Call
/// this when the toolkit has opened the display.
void setDisplayLostHandler(std::function<void()> lastWork);

} // namespace platform
