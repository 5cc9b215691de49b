#pragma once

namespace platform {

/// Whether windows can open: a display is named by the environment, and answers.
bool hasDisplay();

} // namespace platform
