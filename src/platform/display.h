#pragma once

#include <functional>

namespace platform {

/// True if windows can be opened: the environment names a display, and it responds.
bool hasDisplay();

/// Sets what to do when the program loses its display, as at the end of many sessions. Windows can't be shown
/// then, and the program ends after `lastWork`. Call this when the toolkit has opened the display.
void setDisplayLostHandler(std::function<void()> lastWork);

} // namespace platform
