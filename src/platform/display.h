#pragma once

#include <functional>

namespace platform {

/// Whether windows can open: a display is named by the environment, and answers.
bool hasDisplay();

/// The display may go before the program, as at the end of many sessions. Nothing can be shown then, and the
/// program ends once the last work is done. Call it when the toolkit has opened the display.
void setDisplayLostHandler(std::function<void()> lastWork);

} // namespace platform
